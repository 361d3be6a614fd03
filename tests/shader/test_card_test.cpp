/*
 * Checks the test card from colour conversion up to whole rendered pictures. Card parameters give
 * the colour of a point with its lines and arrows, the compositor lays pictures and texts over
 * that, and the renderer turns a window of such points into bytes. The lower steps are compared
 * with known colours. The renderer is also compared with the compositor itself, so that test shows
 * only differences between the two.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <cmath>

#include "rules/pictures/font.h"
#include "rules/test_card/canvas_compositor.h"
#include "rules/test_card/card_preparation.h"
#include "rules/test_card/card_render.h"

namespace halvo {
namespace {

using Params = TestPatternCardParams;

constexpr Colour kRed{1, 0, 0};
constexpr Colour kGreen{0, 1, 0};
constexpr Colour kBlue{0, 0, 1};
constexpr Colour kWhite{1, 1, 1};
constexpr Colour kMagenta{1, 0, 1};
constexpr Colour kBack{0.25, 0.25, 0.25};

// The default card of 1920 x 1080, of which only some elements are shown.
Params CardWith(std::initializer_list<Params::Element> elements) {
  Params params = DeriveCardParams({});
  // The sizes are derived before the elements are switched off, so what is shown lies where it
  // would on the full card.
  params.shows = {};
  for (const Params::Element element : elements) params.shows[element] = true;
  return params;
}

TEST(Colours, TablesFollowTheFormula) {
  // The table has 1024 steps: 0.5 * 1023 = 511.5 goes to entry 512, so the expected value uses 512
  // / 1023 and not 0.5.
  EXPECT_DOUBLE_EQ(SRGBToLinear(0.5), std::pow((512 / 1023.0 + 0.055) / 1.055, 2.4));
  // Values outside 0..1 are limited to that range, and NaN counts as 0.
  EXPECT_EQ(SRGBToLinear(-1), 0);
  EXPECT_EQ(SRGBToLinear(2), 1);
  EXPECT_EQ(SRGBToLinear(std::nan("")), 0);
  for (const int byte : {0, 3, 64, 128, 254, 255})
    EXPECT_EQ(LinearToSRGBByte(SRGBToLinearExact(byte / 255.0)), byte);
}

TEST(CardPattern, DrawsEachElementWhereItBelongs) {
  // The centre is (960, 540) and the grid step is 100. The circles have radii of 200, 400, 600 and
  // 800, where the fourth starts the colours again with red, and a radius of 100 is skipped. The
  // corner arrow's point lies on the diagonal, since 32 * 1080 / 1920 = 18.
  const struct {
    const char* what;
    Params::Element element;
    double x;
    double y;
    Colour colour;
  } cases[] = {
      {"grid line through the centre", Params::kGrid, 960.5, 300, kWhite},
      {"next grid line", Params::kGrid, 1060.5, 300, kWhite},
      {"beside it", Params::kGrid, 1062, 300, kBack},
      {"first circle", Params::kCircles, 1160, 540, kRed},
      {"second circle", Params::kCircles, 960, 140, kGreen},
      {"third circle", Params::kCircles, 360, 540, kBlue},
      {"fourth circle", Params::kCircles, 160, 540, kRed},
      {"a skipped circle", Params::kCircles, 1060, 540, kBack},
      {"the centre is no circle", Params::kCircles, 960, 540, kBack},
      {"diagonal", Params::kDiagonals, 480, 270, kBlue},
      {"other diagonal", Params::kDiagonals, 480, 810, kBlue},
      {"axis", Params::kAxes, 100, 540.5, kMagenta},
      {"grid arrow at the top", Params::kGridArrows, 1060.5, 15, kMagenta},
      {"grid arrow at the right", Params::kGridArrows, 1905, 640.5, kMagenta},
      {"grid arrows are half as high", Params::kGridArrows, 1060.5, 40, kBack},
      {"axis arrow at the bottom", Params::kAxisArrows, 960.5, 1040, kBlue},
      {"axis arrow at the left", Params::kAxisArrows, 40, 540.5, kBlue},
      {"its border", Params::kAxisArrows, 960.5, 60.5, kWhite},
      {"corner arrow", Params::kDiagonalArrows, 1920 - 32, 18, kBlue},
  };
  for (const auto& c : cases) {
    const Colour colour = CardBaseColour(CardWith({c.element}), c.x, c.y, 0.75);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(colour[i], c.colour[i], 1e-9) << c.what;
    // Without elements the same point shows the background, which proves that the colour above
    // came from the element.
    EXPECT_EQ(CardBaseColour(CardWith({}), c.x, c.y, 0.75), kBack) << c.what;
  }
}

TEST(CardPattern, LinesCoverWholePixels) {
  for (const int width : {1, 2, 3}) {
    Params params = CardWith({Params::kGrid});
    params.line_width = width;
    int white = 0;
    // These 100 pixels span one grid step and hold one vertical line, near 1060, so the white
    // pixels add up to its width. Row 300.5 is clear of the horizontal lines.
    for (int x = 1010; x < 1110; ++x) {
      const Colour colour = CardBaseColour(params, x + 0.5, 300.5, 1);
      EXPECT_TRUE(colour == kWhite || colour == kBack) << x;
      white += colour == kWhite;
    }
    EXPECT_EQ(white, width);
  }
}

TEST(CardPattern, TriangleDistanceIsNegativeInside) {
  const Point2 a{0, 0};
  const Point2 b{4, 0};
  const Point2 c{0, 4};
  // The point is 1 from both short sides and about 1.41 from the long one; the nearest counts,
  // negative because it is inside.
  EXPECT_DOUBLE_EQ(TriangleDistance(a, b, c, {1, 1}), -1);
  // The order of the corners must not change the sign.
  EXPECT_DOUBLE_EQ(TriangleDistance(a, c, b, {1, 1}), -1);
  // Outside, the nearest part is the corner a, at the distance of a 3-4-5 triangle.
  EXPECT_DOUBLE_EQ(TriangleDistance(a, b, c, {-3, -4}), 5);
}

TEST(SampleCoverage, IsBilinearAndEmptyOutside) {
  // Two opaque texels on a diagonal, with texel centres at 0.5 and 1.5. At (1, 1) all four weigh
  // the same: (1 + 0 + 0 + 1) / 4 = 0.5. Beyond the edge coverage is 0, so the corner (0, 0) keeps
  // a quarter. The huge coordinate has to be found outside before it becomes an integer, which it
  // would overflow.
  const std::vector<std::uint8_t> plane = {255, 0, 0, 255};
  const std::tuple<double, double, double> cases[] = {{0.5, 0.5, 1}, {1, 1, 0.5},  {1, 0.5, 0.5},
                                                      {0, 0.5, 0.5}, {0, 0, 0.25}, {2, 2, 0.25},
                                                      {-9, 1, 0},    {1e300, 1, 0}};
  for (const auto& [x, y, coverage] : cases) EXPECT_DOUBLE_EQ(SampleCoverage(plane, 2, 2, x, y), coverage);
}

// A card with one text and one picture, each a single texel at (10, 10) and (20, 10).
TestPatternCanvas SmallCanvas() {
  TestPatternCanvas canvas;
  canvas.params = CardWith({});
  TextRaster raster;
  raster.ok = true;
  raster.x = 10;
  raster.y = 10;
  raster.width = raster.height = 1;
  raster.fill = {255};
  TestPatternTextLayer layer;
  layer.enabled = true;
  layer.fill_colour = kRed;
  canvas.text_images.push_back(PlaceTextImage(layer, std::make_shared<TextRaster>(raster)));
  // The colour is already multiplied by its alpha, so the green of 128 is added as it is.
  const TestPatternPicture picture{1, 1, {0, 128, 0, 128}};
  canvas.image_layers.push_back({true, 20, 10, 1, 1, std::make_shared<TestPatternPicture>(picture), 1});
  return canvas;
}

TEST(Compositor, DrawsTextsAndPicturesOverTheLines) {
  TestPatternCanvas canvas = SmallCanvas();
  const auto at = [&](double x, double y) { return CompositeCanvasLayers(canvas, canvas.params, x, y, 1); };
  EXPECT_EQ(at(10.5, 10.5), kRed);
  EXPECT_EQ(at(15, 10.5), kBack);
  const Colour half = at(20.5, 10.5);
  // An alpha of 128 leaves 127 / 255 of the background's 0.25.
  EXPECT_NEAR(half[0], 0.25 * (127.0 / 255), 1e-12);
  EXPECT_NEAR(half[1], 0.25 * (127.0 / 255) + 128.0 / 255, 1e-12);

  canvas.params.shows[Params::kFrame] = true;
  EXPECT_EQ(at(0.25, 500), kMagenta);
  canvas.invert = true;
  EXPECT_EQ(at(10.5, 10.5), (Colour{0, 1, 1}));
  canvas.monochrome = true;
  const Colour grey = at(10.5, 10.5);
  // Inversion is still on. Red has a luminance of 0.2126, so its grey turns into 0.7874 in all
  // channels.
  EXPECT_NEAR(grey[0], 1 - 0.2126, 1e-12);
  EXPECT_EQ(grey[0], grey[2]);
}

TEST(Compositor, PicturesLieBelowTheFreeTexts) {
  for (const bool free_text : {false, true}) {
    TestPatternCanvas canvas = SmallCanvas();
    canvas.image_layers[0].left = 10;
    canvas.image_layers[0].picture =
        std::make_shared<TestPatternPicture>(TestPatternPicture{1, 1, {0, 255, 0, 255}});
    // The place in the list decides the order: the text at index 0 is covered by the picture. Five
    // empty entries in front, which draw nothing, move it to index 5, and there it lies on top.
    if (free_text) canvas.text_images.insert(canvas.text_images.begin(), 5, {});
    EXPECT_EQ(CompositeCanvasLayers(canvas, canvas.params, 10.5, 10.5, 1), free_text ? kRed : kGreen);
  }
}

TEST(Compositor, WideFootprintsAverage) {
  TestPatternCanvas canvas;
  canvas.params = CardWith({Params::kGrid});
  canvas.params.grid_step = 4;
  canvas.params.line_width = 2;
  // Lines of 2 on a grid of 4 leave a quarter of the background.
  const Colour mean = SupersampleCanvas(canvas, 500, 500, 32);
  EXPECT_GT(mean[0], 0.5);
  EXPECT_LT(mean[0], 1);
  EXPECT_EQ(mean[0], mean[1]);
}

TEST(RenderCard, AWindowBeyondTheCardIsBlack) {
  TestPatternCanvas canvas;
  canvas.params = CardWith({});
  // Four pixels share a window one card wide that starts half a card too far left. The first two
  // are beyond the edge, black but opaque; the others show the background, 0.25 * 255 rounded to
  // 64.
  const CardRenderRequest request{.width = 4, .height = 2, .window = {-0.5, 0, 0.5, 1}, .channels = 4};
  const std::vector<std::uint8_t> row = {0, 0, 0, 255, 0, 0, 0, 255, 64, 64, 64, 255, 64, 64, 64, 255};
  std::vector<std::uint8_t> both = row;
  both.insert(both.end(), row.begin(), row.end());
  EXPECT_EQ(RenderCard(canvas, request), both);
  CardRenderRequest encoded = request;
  encoded.encode = true;
  // Byte 8 is the red of the third pixel, the first one on the card. Linear 0.25 is about 0.537 in
  // sRGB, which gives 137.
  EXPECT_EQ(RenderCard(canvas, encoded)->at(8), 137);
  // A request without a size succeeds with an empty picture, which differs from the empty optional
  // of a cancelled one.
  EXPECT_EQ(RenderCard(canvas, {}), std::vector<std::uint8_t>());
}

TEST(RenderCard, EveryPixelIsThePointOfTheCard) {
  TestPatternSettings settings;
  settings.disp_w = 320;
  settings.disp_h = 200;
  settings.grid_step = 30;
  settings.arrow_height = 20;
  const TestPatternCanvas canvas = PrepareCanvas(settings, false, TestFont());
  for (const bool bake : {false, true}) {
    const CardRenderRequest request{.width = 160, .height = 100, .bake = bake, .window = {}};
    const auto picture = *RenderCard(canvas, request);
    // A step of 7 doesn't divide the row length of 160, so the samples wander over the columns.
    for (int i = 0; i < 160 * 100; i += 7) {
      const Params base = bake ? BakeCardParams(canvas.params) : canvas.params;
      // The picture is half as large as the card, so the centre of pixel 0 is at (0 + 0.5) * 2 = 1
      // on the card.
      const Colour colour =
          CompositeCanvasLayers(canvas, base, (i % 160 + 0.5) * 2, (i / 160 + 0.5) * 2, bake ? 2.5 : 2);
      // Rounding to a byte is off by up to 0.5, and the rest allows for floating-point error.
      for (int c = 0; c < 3; ++c) ASSERT_NEAR(picture[i * 3 + c], colour[c] * 255, 0.51) << i;
    }
  }
}

TEST(RenderCard, StopsWhenCancelled) {
  TestPatternCanvas canvas;
  canvas.params = CardWith({});
  const CardRenderRequest request{.width = 8, .height = 2000, .window = {}};
  // Atomic because the renderer may ask from several threads. The fourth question cancels, and
  // those under way may still add a few, far fewer than the 2000 rows.
  std::atomic<int> asked = 0;
  EXPECT_FALSE(RenderCard(canvas, request, [&] { return ++asked > 3; }));
  EXPECT_LT(asked, 40);
  EXPECT_TRUE(RenderCard(canvas, request, [] { return false; }));
}

TEST(PrepareCanvas, SharesTextsAndAsksForThePicturesThatShow) {
  TestPatternSettings settings;
  settings.images[1].show = false;
  std::vector<std::size_t> slots;
  const auto picture = std::make_shared<TestPatternPicture>(TestPatternPicture{1, 1, {1, 2, 3, 4}});
  const TestPatternCanvas canvas =
      PrepareCanvas(settings, false, TestFont(), [&](std::size_t slot, int width) {
        EXPECT_EQ(width, 231);
        slots.push_back(slot);
        return picture;
      });
  EXPECT_EQ(slots, (std::vector<std::size_t>{0, 2}));
  // The hidden picture is never asked for, but its layer keeps its place, so slot and layer
  // numbers stay the same.
  ASSERT_EQ(canvas.image_layers.size(), 3u);
  EXPECT_TRUE(canvas.image_layers[2].enabled);
  EXPECT_FALSE(canvas.image_layers[1].enabled);

  const TestPatternCanvas again = PrepareCanvas(settings, false, TestFont());
  ASSERT_TRUE(again.text_images[1].enabled);
  // Equal pointers show that the same text is drawn once and shared. The changed name below has to
  // give a new raster.
  EXPECT_EQ(again.text_images[1].raster, canvas.text_images[1].raster);
  settings.name += "!";
  EXPECT_NE(PrepareCanvas(settings, false, TestFont()).text_images[1].raster, canvas.text_images[1].raster);
  // Without font bytes the texts are switched off and the rest of the preparation goes on.
  for (const auto& text : PrepareCanvas(settings, false, {}).text_images) EXPECT_FALSE(text.enabled);
}

}  // namespace
}  // namespace halvo
