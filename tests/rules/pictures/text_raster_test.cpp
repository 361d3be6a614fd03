/*
 * Draws text with the module's font and checks the coverage planes, their place in the target box
 * and their blending into an image. A raster keeps its own small planes and an offset, so
 * positions are compared only after adding that offset. Glyph tests allow a pixel or two of
 * tolerance, while the outline and blending tests use hand-made planes and expect exact bytes.
 */
#include "rules/pictures/text_raster.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "rules/pictures/font.h"

namespace halvo {
namespace {

TextStyle Style(const std::string& text, double size_fraction = 0.1) {
  TextStyle style;
  style.text = text;
  style.size_fraction = size_fraction;
  return style;
}

TextRaster Render(const TextStyle& style, int width = 400, int height = 200) {
  return RenderTextToRgba(style, width, height, TestFont());
}

// Where the text with its outline lies in the box.
PixelBox Placed(const TextRaster& raster) {
  // The outline plane is the larger one when there is an outline, and without one it is empty.
  const auto& plane = raster.outline.empty() ? raster.fill : raster.outline;
  const PixelBox ink = InkBox(plane, raster.width, raster.height);
  return {raster.x + ink.left, raster.y + ink.top, raster.x + ink.right, raster.y + ink.bottom};
}

TEST(TextRaster, RefusesWhatHasNothingToDraw) {
  TextStyle transparent = Style("A");
  transparent.opacity = 0;
  EXPECT_TRUE(Render(Style("A")).ok);
  EXPECT_FALSE(Render(Style("")).ok);
  EXPECT_FALSE(Render(Style("   ")).ok);
  EXPECT_FALSE(Render(transparent).ok);
  EXPECT_FALSE(Render(Style("A"), 0).ok);
  EXPECT_FALSE(RenderTextToRgba(Style("A"), 400, 200, {}).ok);
  // These bytes are not a font at all, so parsing has to fail without drawing.
  EXPECT_FALSE(RenderTextToRgba(Style("A"), 400, 200, std::vector<std::uint8_t>(64, 'x')).ok);
}

TEST(TextRaster, DecodesUtf8) {
  // Broken sequences are dropped, but an ordinary byte after them is kept. That byte is written as
  // \x41 because a plain A after \xC3 would be read as another hex digit.
  const struct {
    const char* what;
    std::string text;
    std::string same_as;
  } cases[] = {
      {"a last character that is cut", "A\xC3", "A"},
      {"a longer one that is cut", "A\xE2\x82", "A"},
      {"a lead byte without continuation", "\xC3\x41", "A"},
      {"a lead byte within the text", "A\xE2\x41\x41", "AAA"},
  };
  for (const auto& c : cases) EXPECT_EQ(Render(Style(c.text)).fill, Render(Style(c.same_as)).fill) << c.what;
  const TextRaster accented = Render(Style("Caf\xC3\xA9"));
  EXPECT_NE(accented.fill, Render(Style("Caf")).fill);
  EXPECT_NE(accented.fill, Render(Style("Cafe")).fill);
}

TEST(TextRaster, InkFillsItsShareOfTheBox) {
  for (const char* text : {"HH", "gjpq", "A"}) {
    TextStyle style = Style(text);
    style.ink_fraction = 0.5;
    const PixelBox placed = Placed(Render(style));
    // Half of the box's 200 rows, whether the letters have descenders or not.
    EXPECT_NEAR(placed.bottom - placed.top + 1, 100, 2) << text;
  }
}

TEST(TextRaster, ShrinksToFitButStaysLegible) {
  TextStyle style = Style("A projector with a rather long name", 1);
  style.outline_fraction = 0.03;
  const PixelBox placed = Placed(Render(style));
  EXPECT_GE(placed.left, 0);
  EXPECT_LE(placed.right, 399);
  EXPECT_GT(placed.right - placed.left, 360);

  // 200 letters can't fit in 40 columns at a legible size, so the raster is allowed to be wider
  // than its box.
  const TextRaster tiny = Render(Style(std::string(200, 'M')), 40, 20);
  ASSERT_TRUE(tiny.ok);
  EXPECT_GT(tiny.width, 200);
}

TEST(TextRaster, AlignsInkAndOutlineInTheBox) {
  for (const double outline : {0.0, 7.0}) {
    TextStyle style = Style("Text");
    style.outline_pixels = outline;
    // Alignment runs from 0 to 1, and values outside it act like the nearer end: -1 is the left
    // edge and 2 the bottom.
    style.align_x = -1;
    style.align_y = 2;
    const PixelBox low = Placed(Render(style));
    EXPECT_NEAR(low.left, 0, 1);
    EXPECT_NEAR(low.bottom, 199, 1);
    style.align_x = 1;
    style.align_y = 0.5;
    const PixelBox high = Placed(Render(style));
    EXPECT_NEAR(high.right, 399, 1);
    // The first and last rows add up to 199 when the text is centred in 200 rows.
    EXPECT_NEAR(high.top + high.bottom, 199, 1);
  }
}

TEST(TextRaster, OutlineIsAnExactDistance) {
  constexpr int kWidth = 40;
  constexpr int kHeight = 30;
  constexpr double kRadius = 5.3;
  std::vector<std::uint8_t> fill(kWidth * kHeight);
  // The ink at column 31 would spread to column 36, one past the box, which shows that the outline
  // is cut off there.
  for (const int ink : {5 * kWidth + 8, 17 * kWidth + 20, 18 * kWidth + 31, 12 * kWidth + 22})
    fill[ink] = 200;
  fill[25 * kWidth + 3] = 100;  // too weak for ink
  const PixelBox box{2, 1, 35, 28};
  const auto outline = DilateTextOutline(fill, kWidth, kHeight, box, kRadius);
  for (int y = 0; y < kHeight; ++y) {
    for (int x = 0; x < kWidth; ++x) {
      // Finds the nearest ink by trying all pixels, which is slow but gives a reference
      // independent of the tested method.
      double nearest = 1e9;
      for (int i = 0; i < kWidth * kHeight; ++i) {
        if (fill[i] >= 128) nearest = std::min(nearest, std::hypot(i % kWidth - x, i / kWidth - y));
      }
      const bool inside = x >= box.left && x <= box.right && y >= box.top && y <= box.bottom;
      // Coverage fades over one pixel around the radius: at a distance of 5 it is 5.3 + 0.5 - 5 =
      // 0.8, or 204, and from 5.8 on it is 0.
      double expected = std::round(std::clamp(kRadius + 0.5 - nearest, 0.0, 1.0) * 255);
      // Inside the box the outline is at least as strong as the fill, so the weak pixel of 100
      // survives. Outside it is zero.
      expected = inside ? std::max<double>(expected, fill[y * kWidth + x]) : 0;
      ASSERT_EQ(outline[y * kWidth + x], expected) << x << ", " << y;
    }
  }
  EXPECT_EQ(DilateTextOutline(fill, kWidth, kHeight, {50, 0, 60, 9}, 3),
            std::vector<std::uint8_t>(fill.size()));
}

TEST(TextRaster, RefusesOutlinesBeyondTheMemoryLimit) {
  TextStyle style = Style("A");
  // The largest values don't fit in an int, so the limit has to be applied before any conversion
  // to whole pixels.
  for (const double outline : {12000.0, 100000.0, 1e12, 1e300}) {
    style.outline_pixels = outline;
    EXPECT_FALSE(Render(style).ok) << outline;
  }
  // The pixel outline is still 1e300 here, so success shows that the fraction takes precedence
  // over it.
  style.outline_fraction = 100;  // this one has a limit of 64 pixels
  const TextRaster raster = Render(style);
  ASSERT_TRUE(raster.ok);
  EXPECT_LT(raster.width, 200);
}

TEST(TextRaster, BlendsOutlineThenFillAndKeepsAlpha) {
  TextRaster raster;
  raster.ok = true;
  // The first column falls off the left side, so the second and third land on the first two pixels
  // and the last pixel stays unchanged.
  raster.x = -1;
  raster.width = 3;
  raster.height = 1;
  raster.fill = {255, 0, 255};
  raster.outline = {255, 255, 255};
  raster.fill_colour = {1, 0, 0};
  // The 2 is out of range on purpose and must act like 1.
  raster.outline_colour = {0, 1, 2};
  raster.opacity = 0.5;
  std::vector<std::uint8_t> image = {0, 0, 0, 9, 0, 0, 0, 9, 40, 50, 60, 9};
  BlendTextCoverage(raster, image, 3, 1);
  // The second pixel first gets the outline, 0, 128, 128, and then half of the red fill over it,
  // 128, 64, 64.
  EXPECT_EQ(image, (std::vector<std::uint8_t>{0, 128, 128, 9, 128, 64, 64, 9, 40, 50, 60, 9}));

  // Three pixels need 12 bytes, so a buffer of 8 must be left alone.
  std::vector<std::uint8_t> small(8);
  BlendTextCoverage(raster, small, 3, 1);
  EXPECT_EQ(small, std::vector<std::uint8_t>(8));
}

}  // namespace
}  // namespace halvo
