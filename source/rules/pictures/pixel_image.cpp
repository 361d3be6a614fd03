/*
 * Makes small pictures in memory: plain tiles, fade ramps, text labels and icons. They start as an
 * image filled with one colour, over which the functions then write alpha, text or grey values.
 * Labels depend on a legibility test that renders the text and measures its inked rows; one
 * function shortens text from the front until it passes, another looks for the longest beginning
 * that does. Input that can't give a picture returns an empty image, which callers have to expect.
 */
#include "rules/pictures/pixel_image.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <vector>

#include "text/utf8.h"

namespace halvo {
namespace {

// Whatever isn't 3 becomes 4, so later code can rely on three colour bytes in each pixel.
std::int32_t Channels(std::int32_t wanted) {
  return wanted == 3 ? 3 : 4;
}

PixelImage PlainImage(std::int32_t width, std::int32_t height, std::int32_t channels,
                      const std::array<std::uint8_t, 4>& colour) {
  PixelImage image{width, height, channels, {}};
  image.pixels.resize(static_cast<std::size_t>(width) * height * channels);
  // With three channels the modulo leaves out the fourth value, the alpha.
  for (std::size_t i = 0; i < image.pixels.size(); ++i) image.pixels[i] = colour[i % channels];
  return image;
}

// The part of a label's width that its text has.
std::int32_t RoomForText(std::int32_t width, std::int32_t margin) {
  // At least 8 pixels, even where the margins leave less: a width of 20 with margins of 8 leaves 4
  // and gives 8.
  return std::max(width - 2 * std::clamp(margin, 0, width), 8);
}

TextRaster RenderLabelText(std::string_view text, std::int32_t box_width, std::int32_t box_height,
                           FontBytes font) {
  TextStyle style;
  style.text = text;
  // Three quarters of the box height, as a share of its width: 0.15 for a box of 200 by 40.
  style.size_fraction = 0.75 * box_height / box_width;
  style.align_y = 0.5;
  return RenderTextToRgba(style, box_width, box_height, font);
}

bool IsLegible(const TextRaster& raster, std::int32_t box_width, std::int32_t box_height, FontBytes font) {
  std::int32_t first = -1;
  std::int32_t last = -1;
  for (std::int32_t row = 0; row < raster.height; ++row) {
    const auto line =
        std::span(raster.fill).subspan(static_cast<std::size_t>(row) * raster.width, raster.width);
    // Faint coverage of 16 or less doesn't count as ink, so soft edges don't make the text seem
    // taller.
    if (std::ranges::none_of(line, [](std::uint8_t c) { return c > 16; })) continue;
    if (first < 0) first = row;
    last = row;
  }
  // The inked rows must span 52 percent of the box, and at least 9: 20 rows for a height of 40,
  // but 9 for a height of 10.
  if (first >= 0 && last - first + 1 >= std::max(box_height * 52 / 100, 9)) return true;
  // "sonne" is low at any size: it can be read when it didn't have to shrink.
  const TextRaster letter = RenderLabelText("H", box_width, box_height, font);
  return letter.ok && raster.height >= letter.height;
}

}  // namespace

PixelImage ScreenFillTileImage() {
  return PlainImage(4, 4, 4, {255, 255, 255, 77});
}

PixelImage SolidTileImage(std::int32_t channels) {
  return PlainImage(8, 8, Channels(channels), {38, 39, 47, 255});
}

std::int32_t AlphaPercent(double fraction) {
  return fraction > 0 ? static_cast<std::int32_t>(std::min(fraction, 1.0) * 100 + 0.5) : 0;
}

PixelImage FadeRampImage(const std::vector<double>& values, double fraction) {
  if (values.empty()) return {};
  PixelImage image = PlainImage(4, static_cast<std::int32_t>(values.size()), 4, {255, 255, 255, 0});
  // Goes through whole percents, so fractions that round to the same percent give the same
  // picture.
  const double p = AlphaPercent(fraction) / 100.0;
  for (std::size_t i = 0; i < image.pixels.size() / 4; ++i) {
    // Four pixels make a row, so i / 4 picks its value. A value of 0.5 at 50 percent gives 63.75 +
    // 0.5, stored as 64.
    image.pixels[i * 4 + 3] =
        static_cast<std::uint8_t>(std::clamp(values[i / 4] * p * 255 + 0.5, 0.0, 255.0));
  }
  return image;
}

// The first power of two from 8 up that holds n, but no more than 4096: 100 gives 128, 5000 gives
// 4096.
std::int32_t NextTextureSize(std::int32_t n) {
  std::int32_t size = 8;
  while (size < std::min(n, 4096)) size *= 2;
  return size;
}

PixelImage MakeLabelImage(std::string_view text, std::int32_t width, std::int32_t height, std::int32_t margin,
                          FontBytes font, std::int32_t channels,
                          const std::array<std::uint8_t, 3>& background) {
  if (width < 8 || height < 6) return {};
  const std::array<std::uint8_t, 4> colour{background[0], background[1], background[2], 255};
  PixelImage image = PlainImage(width, height, Channels(channels), colour);
  if (font.empty()) return image;

  const std::int32_t left = std::clamp(margin, 0, width);
  const std::int32_t label_width = RoomForText(width, margin);
  // The text is blended on a four-channel picture of its own with the same background, so the
  // result may have three channels.
  PixelImage label = PlainImage(label_width, height, 4, colour);
  BlendTextCoverage(FitLabelText(text, label_width, height, font), label.pixels, label_width, height);
  // The minimum room can reach past the right edge: a width of 20 with a margin of 18 has a label
  // of 8, of which 2 columns are copied.
  const std::int32_t copied = std::min(label_width, width - left);
  for (std::int32_t row = 0; row < height; ++row) {
    for (std::int32_t column = 0; column < copied; ++column) {
      const auto* from = &label.pixels[(static_cast<std::size_t>(row) * label_width + column) * 4];
      std::copy_n(from, 3,
                  &image.pixels[(static_cast<std::size_t>(row) * width + left + column) * image.channels]);
    }
  }
  return image;
}

// Drops characters from the front, so the end of the text survives. After 128 attempts, or with
// less than two bytes left, the last rendering is returned even if it isn't legible.
TextRaster FitLabelText(std::string_view text, std::int32_t box_width, std::int32_t box_height,
                        FontBytes font) {
  TextRaster raster;
  for (int attempt = 0; attempt < 128; ++attempt) {
    raster = RenderLabelText(text, box_width, box_height, font);
    if (!raster.ok || IsLegible(raster, box_width, box_height, font) || text.size() < 2) break;
    // Steps over the continuation bytes of UTF-8 so that a whole character goes.
    std::size_t cut = 1;
    while (cut < text.size() && quern::ContinuesCharacter(text[cut])) ++cut;
    text.remove_prefix(cut);
  }
  return raster;
}

std::string ShortenLabelText(const std::string& text, std::int32_t width, std::int32_t height,
                             std::int32_t margin, FontBytes font) {
  if (width < 8 || height < 6) return text;
  const std::int32_t room = RoomForText(width, margin);
  const auto fits = [&](const std::string& candidate) {
    const TextRaster raster = RenderLabelText(candidate, room, height, font);
    // A failed rendering counts as fitting, since shorter text wouldn't help; the text then comes
    // back unchanged.
    return !raster.ok || IsLegible(raster, room, height, font);
  };
  if (fits(text)) return text;

  std::vector<std::string> beginnings;  // the shortest first
  for (std::size_t end = 1; end < text.size(); ++end) {
    // No cut inside a character, and none after a space, which would leave a gap before the
    // ellipsis.
    if (quern::ContinuesCharacter(text[end]) || text[end - 1] == ' ') continue;
    beginnings.push_back(text.substr(0, end) + "\u2026");
  }
  if (beginnings.empty()) return text;
  // A binary search, to render few candidates. It relies on longer beginnings not fitting once a
  // shorter one doesn't.
  const auto too_long = std::ranges::partition_point(beginnings, fits);
  // If not even the shortest fits, it is returned all the same.
  return too_long == beginnings.begin() ? beginnings.front() : *std::prev(too_long);
}

PixelImage MaskIconImage(std::span<const std::uint8_t> mask, std::int32_t mask_width,
                         std::int32_t mask_height, std::int32_t icon_size) {
  constexpr std::int32_t kLargestIcon = 4096;
  if (mask_width <= 0 || mask_height <= 0 || icon_size <= 0 || icon_size > kLargestIcon) return {};
  // Dividing the size avoids a product of width and height that could overflow.
  if (mask.size() / mask_width < static_cast<std::size_t>(mask_height)) return {};

  // The part of the mask that a row or column of icon cells stands for: at least one pixel.
  struct Part {
    std::int64_t first;
    std::int64_t end;
  };
  const auto part = [icon_size](std::int64_t mask_edge, std::int64_t cell) {
    const std::int64_t first = mask_edge * cell / icon_size;
    // A mask edge of 10 over 4 cells gives 0-2, 2-5, 5-7 and 7-10. With a mask smaller than the
    // icon, cells share pixels instead of being empty, which also keeps the average from dividing
    // by 0.
    return Part{first, std::min(std::max(mask_edge * (cell + 1) / icon_size, first + 1), mask_edge)};
  };
  std::vector<std::int64_t> averages;
  for (std::int32_t i = 0; i < icon_size; ++i) {
    const Part rows = part(mask_height, i);
    for (std::int32_t j = 0; j < icon_size; ++j) {
      const Part columns = part(mask_width, j);
      std::int64_t sum = 0;
      for (std::int64_t row = rows.first; row < rows.end; ++row) {
        for (std::int64_t column = columns.first; column < columns.end; ++column) {
          sum += mask[row * mask_width + column];
        }
      }
      averages.push_back(sum / ((rows.end - rows.first) * (columns.end - columns.first)));
    }
  }
  const std::int64_t largest = std::ranges::max(averages);
  // A blank mask has nothing to show, and the scaling below would divide by 0.
  if (largest == 0) return {};
  PixelImage icon = PlainImage(icon_size, icon_size, 4, {255, 255, 255, 0});
  for (std::size_t i = 0; i < averages.size(); ++i) {
    // Scaled so that the strongest cell is opaque: an average of 60 with a largest of 120 gives
    // 127.
    icon.pixels[i * 4 + 3] = static_cast<std::uint8_t>(averages[i] * 255 / largest);
  }
  return icon;
}

PixelImage GreyToRgbImage(const GreyImage& grey, std::int32_t channels, bool flip) {
  if (grey.width <= 0 || grey.height <= 0) return {};
  if (grey.pixels.size() / grey.width < static_cast<std::size_t>(grey.height)) return {};
  PixelImage image = PlainImage(grey.width, grey.height, Channels(channels), {255, 255, 255, 255});
  auto* pixel = image.pixels.data();
  for (std::int32_t row = 0; row < grey.height; ++row) {
    // The target is written from the top down either way; flipping just reads the source from its
    // last row.
    const std::size_t source = flip ? grey.height - 1 - row : row;
    for (std::int32_t column = 0; column < grey.width; ++column, pixel += image.channels) {
      // Three bytes even with four channels, so the alpha stays at 255.
      std::fill_n(pixel, 3, grey.pixels[source * grey.width + column]);
    }
  }
  return image;
}

}  // namespace halvo
