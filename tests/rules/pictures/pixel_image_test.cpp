/*
 * Covers the small images made for textures: opacity ramps, text labels, icons from masks and grey
 * pictures turned to colour. Expected bytes are worked out by hand where the arithmetic is simple,
 * while text is judged by where its ink lies, since glyph shapes come from the font. Input that
 * can't be drawn is expected to give an empty image, or a plain tile when the font is missing.
 */
#include "rules/pictures/pixel_image.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "rules/pictures/font.h"

namespace halvo {
namespace {

using Bytes = std::vector<std::uint8_t>;

TEST(PixelImage, RoundsPercentsAndTextureSizes) {
  // Halves round up, so 0.005 becomes 1 percent, and results are held between 0 and 100.
  const std::pair<double, int> percents[] = {{-0.2, 0}, {0.004, 0}, {0.005, 1}, {0.995, 100}, {1.7, 100}};
  for (const auto& [fraction, percent] : percents) EXPECT_EQ(AlphaPercent(fraction), percent) << fraction;
  const std::pair<int, int> sizes[] = {{-5, 8}, {0, 8}, {8, 8}, {9, 16}, {4096, 4096}, {5000, 4096}};
  for (const auto& [n, size] : sizes) EXPECT_EQ(NextTextureSize(n), size) << n;
}

TEST(PixelImage, FadeRampHasARowForEachValue) {
  const PixelImage ramp = FadeRampImage({0, 0.5, 1}, 0.5);
  ASSERT_EQ(ramp.height, 3);
  ASSERT_EQ(ramp.pixels.size(), 48u);
  // A row takes 48 / 3 = 16 bytes, so these are the last pixel of the first row and the first of
  // the second. Its alpha is 0.5 * 0.5 * 255 = 63.75, rounded to 64.
  EXPECT_EQ(Bytes(ramp.pixels.begin() + 12, ramp.pixels.begin() + 20),
            (Bytes{255, 255, 255, 0, 255, 255, 255, 64}));
  EXPECT_EQ(ramp.pixels.back(), 128);
  EXPECT_EQ(FadeRampImage({}, 1), PixelImage());
}

TEST(PixelImage, ConvertsFromSrgb) {
  EXPECT_EQ(SRGBToLinearExact(-1), 0);
  EXPECT_EQ(SRGBToLinearExact(2), 1);
  // 0.04 lies on the straight part of the sRGB curve, and 0.5 below on the power part.
  EXPECT_DOUBLE_EQ(SRGBToLinearExact(0.04), 0.04 / 12.92);
  EXPECT_NEAR(SRGBToLinearExact(0.5), 0.2140411, 1e-7);
}

// The columns of an image that differ from its left upper pixel.
std::pair<int, int> InkedColumns(const PixelImage& image) {
  // Without ink the result stays at {width, -1}, whose first column is greater than its last.
  std::pair<int, int> columns{image.width, -1};
  for (std::size_t i = 0; i < image.pixels.size(); ++i) {
    // Compares a byte with the same channel of the first pixel, which therefore has to be
    // background.
    if (image.pixels[i] == image.pixels[i % image.channels]) continue;
    const int column = static_cast<int>(i / image.channels) % image.width;
    columns = {std::min(columns.first, column), std::max(columns.second, column)};
  }
  return columns;
}

TEST(LabelImage, WritesBetweenTheMargins) {
  const auto label = [](const std::string& text, int width, int height, int margin, int channels) {
    return MakeLabelImage(text, width, height, margin, TestFont(), channels, {38, 39, 47});
  };
  EXPECT_EQ(label("A", 7, 20, 0, 3), PixelImage());
  EXPECT_EQ(label("A", 20, 5, 0, 3), PixelImage());
  for (const int channels : {3, 4}) {
    const PixelImage image = label("Projector 01", 200, 30, 12, channels);
    EXPECT_EQ(image.pixels.size(), 200u * 30 * channels);
    const auto [first, last] = InkedColumns(image);
    EXPECT_EQ(first, 12);
    EXPECT_GT(last, 100);
    EXPECT_LT(last, 188);
  }
  // The margin of 25 would leave nothing of 40 columns, so the text gets columns 25 to 32.
  const auto [first, last] = InkedColumns(label("I", 40, 20, 25, 3));
  EXPECT_GE(first, 25) << "a margin beyond the middle still leaves 8 pixels";
  EXPECT_LE(last, 32);
  EXPECT_EQ(MakeLabelImage("A", 8, 8, 0, {}, 3, {38, 39, 47}), SolidTileImage(3));
}

TEST(LabelImage, ShortensANameAtItsEnd) {
  const auto shortened = [](const std::string& text, int width) {
    return ShortenLabelText(text, width, 25, 4, TestFont());
  };
  EXPECT_EQ(shortened("Studio 30", 129), "Studio 30");
  const std::string name = "Études 30 – Helio long zoom", cut = shortened(name, 129);
  ASSERT_TRUE(cut.ends_with("…")) << cut;
  // Sizes are in bytes, and the ellipsis takes three of them in UTF-8.
  const std::string kept = cut.substr(0, cut.size() - std::string("…").size());
  EXPECT_TRUE(name.starts_with(kept));
  EXPECT_GE(kept.size(), std::string("Études 30").size());
  // A shortened name that is shortened again must not lose more letters.
  EXPECT_EQ(shortened(cut, 129), cut);
  EXPECT_EQ(shortened(name, 10), "É…") << "never nothing";
}

TEST(LabelImage, KeepsANameOfLowLetters) {
  const auto ink = [](const std::string& text) {
    const TextRaster raster = FitLabelText(text, 121, 25, TestFont());
    return InkBox(raster.fill, raster.width, raster.height).right;
  };
  // Five letters must reach more than three times as far as one, which a word cut down to its
  // ending would not do.
  EXPECT_GT(ink("sonne"), 3 * ink("n"));
}

TEST(LabelImage, LosesTheBeginningBeforeItGetsTooSmall) {
  const TextRaster raster = FitLabelText("A very long name of projector 27", 100, 20, TestFont());
  ASSERT_TRUE(raster.ok);
  bool is_an_ending = false;
  const std::string text = "A very long name of projector 27";
  // Starts at 1 so that the full text doesn't count as its own ending. Cutting by bytes is fine
  // because the text is plain ASCII.
  for (std::size_t cut = 1; cut < text.size(); ++cut) {
    is_an_ending |= FitLabelText(text.substr(cut), 100, 20, TestFont()).fill == raster.fill;
  }
  EXPECT_TRUE(is_an_ending);
  const PixelBox ink = InkBox(raster.fill, raster.width, raster.height);
  EXPECT_GE(ink.bottom - ink.top + 1, 10);
  EXPECT_GT(ink.right - ink.left, 50);
}

TEST(MaskIcon, AveragesAndScalesToFullOpacity) {
  const auto alphas = [](const Bytes& mask, int width, int height, int size) {
    Bytes result;
    const PixelImage icon = MaskIconImage(mask, width, height, size);
    for (std::size_t i = 3; i < icon.pixels.size(); i += 4) result.push_back(icon.pixels[i]);
    return result;
  };
  // The 2 by 2 blocks average 20, 0, 100 and 5.25. The last is cut to 5, and with 100 scaled to
  // 255 it becomes 12.75, cut to 12.
  EXPECT_EQ(alphas({10, 30, 0, 0, 10, 30, 0, 0, 100, 100, 5, 5, 100, 100, 5, 6}, 4, 4, 2),
            (Bytes{51, 0, 255, 12}));
  EXPECT_EQ(alphas({50, 100}, 2, 1, 4),
            (Bytes{127, 127, 255, 255, 127, 127, 255, 255, 127, 127, 255, 255, 127, 127, 255, 255}));
  // An empty mask has no largest value to scale by, and the next one has fewer bytes than its size
  // claims.
  EXPECT_TRUE(alphas({0, 0}, 2, 1, 4).empty());
  EXPECT_TRUE(alphas({9, 9}, 2, 2, 4).empty());
}

TEST(GreyImage, BecomesColourUprightOrFlipped) {
  const GreyImage grey{1, 2, {7, 9}};
  EXPECT_EQ(GreyToRgbImage(grey, 3, false).pixels, (Bytes{7, 7, 7, 9, 9, 9}));
  // Asking for one channel still gives four bytes per pixel, with full alpha, and flipping swaps
  // the rows.
  EXPECT_EQ(GreyToRgbImage(grey, 1, true).pixels, (Bytes{9, 9, 9, 255, 7, 7, 7, 255}));
  EXPECT_EQ(GreyToRgbImage({2, 2, {1, 2, 3}}, 3, false), PixelImage());
}

}  // namespace
}  // namespace halvo
