/*
 * Settings of a test card are turned into what is drawn: limited and scaled parameters, text
 * layers, text images with the bounds of their ink, and pictures shrunk and placed on the canvas.
 * The tests feed values beyond the limits and check the exact numbers that come out. Text and
 * picture layers can also end up disabled, when they have nothing to show.
 */
#include "rules/test_card/canvas_layout.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

TEST(TestPatternSettings, DefaultsAreThoseOfANewCard) {
  const TestPatternSettings settings;
  EXPECT_EQ(settings.name, "Projector 01");
  // Written as a sum because the comparison is exact, and a sum of doubles need not equal the
  // double nearest to 0.84.
  EXPECT_EQ(settings.custom_texts[1].y, 0.78 + 0.06);
  EXPECT_EQ(settings.custom_texts[2].y, 0.9);
  EXPECT_EQ(settings.images[0].x, 0.04);
  EXPECT_EQ(settings.images[2].x, 0.96);
  EXPECT_EQ(settings.images[2].y, 0.82);
}

TEST(CardParams, ApplyLimitsAndScale) {
  TestPatternSettings settings;
  settings.disp_w = 0;
  settings.pixel_scale = 3;
  settings.grid_step = 2;
  settings.arrow_height = 0;
  settings.line_width = 0.1;
  settings.arrow_border = -1;
  settings.circle_skip = -4;
  const TestPatternCardParams params = DeriveCardParams(settings);
  EXPECT_EQ(params.width, 1);
  // Limits come before scaling: the step of 2 is raised to 4 and then multiplied by the pixel
  // scale of 3.
  EXPECT_EQ(params.grid_step, 12);
  EXPECT_EQ(params.arrow_height, 12);
  EXPECT_EQ(params.line_width, 0.75);
  EXPECT_EQ(params.arrow_border, 0);
  EXPECT_EQ(params.circle_skip, 0);
  // Baking doesn't keep the fraction: a line of 0.75 becomes 1.
  EXPECT_EQ(BakeCardParams(params).line_width, 1);
  // The pixel scale itself is held between 1 and 4, so the smallest step of 4 gives 16 here and 4
  // for a negative scale.
  settings.pixel_scale = 9;
  EXPECT_EQ(DeriveCardParams(settings).grid_step, 16);
  settings.pixel_scale = -1;
  EXPECT_EQ(DeriveCardParams(settings).grid_step, 4);
}

TEST(TextLayers, SayWhatTheSettingsSay) {
  TestPatternSettings settings;
  settings.model = "M";
  settings.lens = "L";
  settings.show_lens = false;
  settings.custom_texts[2].text = "third";
  const auto layers = BuildTextLayers(settings);
  // The order of the layers is fixed: model, name, lens, resolution, ratio, then the three custom
  // texts. The lens has a text but is switched off, so its layer stays in place and is empty.
  const std::vector<std::string> texts = {"M", "Projector 01", "", "1920 x 1080", "16:9", "", "", "third"};
  ASSERT_EQ(layers.size(), texts.size());
  for (std::size_t i = 0; i < texts.size(); ++i) {
    EXPECT_EQ(layers[i].style.text, texts[i]);
    EXPECT_EQ(layers[i].enabled, !texts[i].empty());
  }
  EXPECT_DOUBLE_EQ(layers[0].fill_opacity, 0.5 * 0.65);
  EXPECT_DOUBLE_EQ(layers[0].outline_opacity, 0.5 * 0.45);
  EXPECT_DOUBLE_EQ(layers[1].style.ink_fraction, 0.7);

  settings.ratio_w = 4;
  settings.ratio_h = 3;
  settings.text_scale = 5;
  settings.name_alpha = 0;
  settings.text_alpha = 9;
  const auto changed = BuildTextLayers(settings);
  EXPECT_EQ(changed[4].style.text, "4:3");
  EXPECT_EQ(changed[4].fill_opacity, 1);
  // A layer with text is disabled too when its opacity is 0.
  EXPECT_FALSE(changed[1].enabled);
  settings.name_alpha = 1;
  // The large text scale would take the name's share beyond the whole, so it stops at 1.
  EXPECT_EQ(BuildTextLayers(settings)[1].style.ink_fraction, 1);
}

TEST(TextLayers, OutlinesFollowTheLook) {
  // Without tint only the name gets an outline fraction; with it the other texts do too. The pixel
  // width is the border times the pixel scale, 2 x 2 = 4, and a negative border counts as none.
  const struct {
    bool tint;
    double border;
    double name_fraction;
    double other_fraction;
    double pixels;
  } cases[] = {{true, 2, 0.03, 0.03, 4}, {true, 0, 0, 0, 0}, {false, 2, 0.03, 0, 4}, {false, -1, 0, 0, 0}};
  for (const auto& c : cases) {
    TestPatternSettings settings;
    settings.pixel_scale = 2;
    settings.tint = c.tint;
    settings.text_border = c.border;
    const auto layers = BuildTextLayers(settings);
    EXPECT_EQ(layers[1].style.outline_fraction, c.name_fraction);
    EXPECT_EQ(layers[3].style.outline_fraction, c.other_fraction);
    EXPECT_EQ(layers[3].style.outline_pixels, c.pixels);
    EXPECT_EQ(layers[3].fill_colour, c.tint ? Colour({0, 0, 0}) : settings.text_color);
  }
}

TEST(TextImages, NeedInk) {
  TestPatternTextLayer layer;
  layer.enabled = true;
  TextRaster raster;
  raster.ok = true;
  raster.width = 4;
  raster.height = 3;
  // Three rows of four, with ink at positions 5 and 10, which are column 1 of row 1 and column 2
  // of row 2. The right and bottom bounds include the last inked pixel.
  raster.fill = {0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 9, 0};
  // Copies the raster at each call, so the changes made to it below take effect.
  const auto place = [&] { return PlaceTextImage(layer, std::make_shared<TextRaster>(raster)); };
  const TestPatternTextImage image = place();
  ASSERT_TRUE(image.enabled);
  EXPECT_EQ(image.ink.left, 1);
  EXPECT_EQ(image.ink.top, 1);
  EXPECT_EQ(image.ink.right, 2);
  EXPECT_EQ(image.ink.bottom, 2);
  raster.outline.resize(12);
  EXPECT_FALSE(place().enabled) << "the outline decides";
  // Five bytes can't cover 4 x 3 pixels, so the ink in them must not count.
  raster.outline.assign(5, 1);
  EXPECT_FALSE(place().enabled) << "a plane that is too short";
  EXPECT_FALSE(PlaceTextImage(layer, nullptr).enabled);
}

TEST(Pictures, ShrinkByAWholeFactorAndMultiplyByAlpha) {
  const std::vector<std::uint8_t> wide(std::size_t{4000} * 3 * 4, 255);
  // 4000 / 230 is cut down to the factor 17, which leaves 4000 / 17 = 235 pixels, a little more
  // than asked. Three rows are fewer than the factor but still give one.
  const TestPatternPicture shrunk = ShrinkPicture(wide, 4000, 3, 230);
  EXPECT_EQ(shrunk.width, 235);
  EXPECT_EQ(shrunk.height, 1);
  EXPECT_EQ(shrunk.pixels, std::vector<std::uint8_t>(std::size_t{235} * 4, 255)) << "flatter than the factor";

  // The second pixel is multiplied by its alpha, 100 x 51 / 255 = 20. A picture smaller than the
  // asked width isn't enlarged.
  const std::vector<std::uint8_t> two = {200, 100, 0, 255, 100, 100, 100, 51};
  EXPECT_EQ(ShrinkPicture(two, 2, 1, 5).pixels,
            (std::vector<std::uint8_t>{200, 100, 0, 255, 20, 20, 20, 51}));
  const std::vector<std::uint8_t> square = {200, 100, 0, 255, 0, 0, 0, 0, 100, 100, 100, 51, 9, 9, 9, 0};
  // Colours are multiplied by alpha before averaging, so transparent pixels add no colour: red is
  // (200 + 0 + 20 + 0) / 4 = 55. Alpha is 306 / 4 = 76.5, rounded to 77.
  EXPECT_EQ(ShrinkPicture(square, 2, 2, 1).pixels, (std::vector<std::uint8_t>{55, 30, 5, 77}));
  EXPECT_EQ(ShrinkPicture(square, 2, 3, 1).width, 0) << "fewer bytes than pixels";
}

TEST(Pictures, StandWhereTheirSlotSays) {
  const auto picture = [](int width, int height) {
    return std::make_shared<TestPatternPicture>(TestPatternPicture{width, height, {}});
  };
  ImageSlot slot{.x = 1, .y = 0.5, .size = 0.5};
  EXPECT_EQ(PictureTargetWidth(slot, 1921), 961);
  const TestPatternImageLayer wide = PlaceImageLayer(slot, 1920, 1080, picture(960, 480));
  // At x = 1 the picture still ends at the canvas edge, 1920 - 960 = 960. At y = 0.5 it is
  // centred, (1080 - 480) / 2 = 300.
  EXPECT_EQ(wide.left, 960);
  EXPECT_EQ(wide.top, 300);
  EXPECT_EQ(wide.width, 960);
  EXPECT_EQ(wide.height, 480);
  const TestPatternImageLayer tall = PlaceImageLayer(slot, 1920, 1080, picture(1000, 4000));
  // Half the canvas width would make it 3840 high, so the height is held at 1080 and the width
  // follows, 1080 / 4 = 270.
  EXPECT_DOUBLE_EQ(tall.width, 270);
  EXPECT_EQ(tall.height, 1080);

  EXPECT_FALSE(PlaceImageLayer(slot, 1920, 1080, nullptr).enabled);
  slot.alpha = 0;
  EXPECT_EQ(PictureTargetWidth(slot, 1920), 0);
  EXPECT_FALSE(PlaceImageLayer(slot, 1920, 1080, picture(9, 9)).enabled);
  // 0.0001 x 1920 is less than half a pixel, so no picture is wanted.
  EXPECT_EQ(PictureTargetWidth({.size = 0.0001}, 1920), 0);
}

TEST(TextUnlessContained, DropsWhatIsSaidAlready) {
  EXPECT_EQ(TextUnlessContained("Projector 12", "12"), "");
  EXPECT_EQ(TextUnlessContained("Projector 12", "13"), "13");
  EXPECT_EQ(TextUnlessContained("", ""), "");
}

}  // namespace
}  // namespace halvo
