/*
 * Turns one line of text into a coverage plane with an optional outline plane, places it in a box
 * and blends it over an RGBA image. RenderTextToRgba lets GlyphLine look up the glyphs, asks
 * FitFontHeight for a size and draws the fill. Only then does it grow the outline and work out the
 * position, since both depend on where the ink ended up. The TextRaster carries planes, place,
 * colours and opacity to BlendTextCoverage. Measuring and drawing advance the pen by the same
 * method, so the plane's width follows the path that the pen takes.
 */
#include "rules/pictures/text_raster.h"

#include <stb_truetype.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "text/utf8.h"

namespace halvo {
namespace {

// At one byte a pixel this bounds the number of pixels too. Fill and outline are separate planes,
// so a raster can hold twice as much.
constexpr double kMostBytesOfAPlane = 512.0 * 1024 * 1024;

// A line of glyphs, measured in units of the font until it gets a scale.
class GlyphLine {
 public:
  // Nothing without a readable font or without characters.
  static std::optional<GlyphLine> Make(std::string_view text, FontBytes font) {
    GlyphLine line;
    const int offset = font.empty() ? -1 : stbtt_GetFontOffsetForIndex(font.data(), 0);
    if (offset < 0 || !stbtt_InitFont(&line.font_, font.data(), offset)) return {};
    // The loop has no step of its own and relies on ReadCharacter to move `at`. A character that
    // the font lacks gives glyph 0, which stays in the line.
    for (std::size_t at = 0; at < text.size();) {
      const char32_t character = quern::ReadCharacter(text, at);
      if (character == quern::kNoCharacter) continue;
      line.glyphs_.push_back(stbtt_FindGlyphIndex(&line.font_, static_cast<int>(character)));
    }
    if (line.glyphs_.empty()) return {};
    int line_gap = 0;
    stbtt_GetFontVMetrics(&line.font_, &line.ascent_, &line.descent_, &line_gap);
    return line;
  }

  int Ascent() const { return ascent_; }
  // The descent lies below the baseline and is normally negative: 1900 and -500 give 2400 units.
  int Height() const { return ascent_ - descent_; }

  // From the lowest to the highest ink.
  int InkHeight() const {
    // The limits start crossed, so a line of nothing but spaces ends with top below bottom and
    // gives 0. Font units count upwards, hence the largest y1 is the top.
    int top = std::numeric_limits<int>::min();
    int bottom = std::numeric_limits<int>::max();
    for (const int glyph : glyphs_) {
      int x0 = 0;
      int y0 = 0;
      int x1 = 0;
      int y1 = 0;
      if (!stbtt_GetGlyphBox(&font_, glyph, &x0, &y0, &x1, &y1) || y0 >= y1) continue;
      top = std::max(top, y1);
      bottom = std::min(bottom, y0);
    }
    return top > bottom ? top - bottom : 0;
  }

  // Pixels per font unit, chosen so that Height() becomes the given height: 48 pixels for 2400
  // units give 0.02.
  float ScaleFor(double pixel_height) const {
    return stbtt_ScaleForPixelHeight(&font_, static_cast<float>(pixel_height));
  }

  double MeasureTextAdvance(float scale) const {
    double advance = 0;
    for (std::size_t i = 0; i < glyphs_.size(); ++i) advance += AdvanceAfter(i, scale);
    return advance;
  }

  // Draws from the given pen position on; what reaches beyond the raster is cut.
  void Draw(TextRaster& raster, float scale, double x, int baseline) const {
    std::vector<std::uint8_t> coverage;
    for (std::size_t i = 0; i < glyphs_.size(); ++i) {
      // The whole part of the pen position picks the column, the rest shifts the glyph's shape: at
      // 10.75 it is column 10 and a shift of 0.75. Rounding instead would make the gaps between
      // letters uneven.
      const double column = std::floor(x);
      const auto shift = static_cast<float>(x - column);
      int x0 = 0;
      int y0 = 0;
      int x1 = 0;
      int y1 = 0;
      stbtt_GetGlyphBitmapBoxSubpixel(&font_, glyphs_[i], scale, scale, shift, 0, &x0, &y0, &x1, &y1);
      // A space has an empty box and just moves the pen. Merge divides by the glyph's width, which
      // therefore must not be 0.
      if (x1 > x0 && y1 > y0) {
        const int width = x1 - x0;
        const int height = y1 - y0;
        coverage.assign(static_cast<std::size_t>(width) * height, 0);
        stbtt_MakeGlyphBitmapSubpixel(&font_, coverage.data(), width, height, width, scale, scale, shift, 0,
                                      glyphs_[i]);
        Merge(raster, coverage, width, static_cast<std::int64_t>(column) + x0, baseline + y0);
      }
      x += AdvanceAfter(i, scale);
    }
  }

 private:
  // The way of the pen from one glyph to the next, kerning included.
  double AdvanceAfter(std::size_t i, float scale) const {
    int advance = 0;
    int bearing = 0;
    stbtt_GetGlyphHMetrics(&font_, glyphs_[i], &advance, &bearing);
    double pixels = static_cast<double>(advance) * scale;
    // The last glyph has no neighbour to be kerned with.
    if (i + 1 < glyphs_.size()) {
      pixels += static_cast<double>(stbtt_GetGlyphKernAdvance(&font_, glyphs_[i], glyphs_[i + 1])) * scale;
    }
    return pixels;
  }

  // Limits the loops to the part inside the raster: with `left` at -2 the columns start at 2. The
  // larger coverage wins, so the blank part of one glyph's bitmap can't erase a neighbour that it
  // overlaps.
  static void Merge(TextRaster& raster, std::span<const std::uint8_t> glyph, int glyph_width,
                    std::int64_t left, std::int64_t top) {
    const auto glyph_height = static_cast<std::int64_t>(glyph.size()) / glyph_width;
    const std::int64_t first_row = std::max<std::int64_t>(-top, 0);
    const std::int64_t end_row = std::min(glyph_height, raster.height - top);
    const std::int64_t first_column = std::max<std::int64_t>(-left, 0);
    const std::int64_t end_column = std::min<std::int64_t>(glyph_width, raster.width - left);
    for (std::int64_t row = first_row; row < end_row; ++row) {
      std::uint8_t* const target = raster.fill.data() + (top + row) * raster.width + left;
      const std::uint8_t* const source = glyph.data() + row * glyph_width;
      for (std::int64_t column = first_column; column < end_column; ++column) {
        target[column] = std::max(target[column], source[column]);
      }
    }
  }

  // Keeps a pointer into the font's bytes, which have to outlive the line.
  stbtt_fontinfo font_{};
  std::vector<int> glyphs_;
  int ascent_ = 0;
  int descent_ = 0;
};

double OutlineWidth(const TextStyle& style, double font_height) {
  if (style.outline_fraction > 0) return std::min(style.outline_fraction * font_height, 64.0);
  return std::max(style.outline_pixels, 0.0);
}

// The height of the font in pixels at which the text fits the box.
double FitFontHeight(const TextStyle& style, const GlyphLine& line, double box_width, double box_height) {
  constexpr double kSmallest = 4;
  const int ink_height = style.ink_fraction > 0 ? line.InkHeight() : 0;
  const int text_height = ink_height > 0 ? ink_height : line.Height();
  // With 2400 units of height, 1200 of ink, a fraction of 0.5 and a box 100 high, the font gets
  // 100 pixels and its ink 50. Text without ink falls back to the size by width.
  double font_height = ink_height > 0 ? line.Height() * style.ink_fraction * box_height / ink_height
                                      : style.size_fraction * box_width;
  font_height = std::max(font_height, kSmallest);

  // Twice, since the outline shrinks with the font.
  for (int pass = 0; pass < 2; ++pass) {
    // Room for the outline on both sides and a pixel beyond each. In a box 200 wide, text of 396
    // pixels without an outline gets the factor 198 / 396 = 0.5.
    const double margin = 2 + 2 * OutlineWidth(style, font_height);
    const float scale = line.ScaleFor(font_height);
    const double width = line.MeasureTextAdvance(scale);
    const double height = static_cast<double>(text_height) * scale;
    double factor = 1;
    if (width > 0 && width > box_width - margin) factor = (box_width - margin) / width;
    if (height > box_height - margin) factor = std::min(factor, (box_height - margin) / height);
    if (factor >= 1) break;
    // The factor is negative when the margin alone exceeds the box; the lower limit catches that
    // too.
    font_height = std::max(font_height * factor, kSmallest);
  }
  return font_height;
}

void BlendPixel(std::uint8_t* rgb, std::uint8_t coverage, double opacity, const Colour& colour) {
  // Full coverage at an opacity of 0.5 gives a = 0.5, so black over a channel of 100 leaves 50.
  const double a = std::min(coverage / 255.0 * opacity, 1.0);
  if (!(a > 0)) return;
  for (int c = 0; c < 3; ++c) {
    const double mixed = rgb[c] / 255.0 * (1 - a) + std::clamp(colour[c], 0.0, 1.0) * a;
    rgb[c] = static_cast<std::uint8_t>(std::clamp(mixed, 0.0, 1.0) * 255 + 0.5);
  }
}

}  // namespace

TextRaster RenderTextToRgba(const TextStyle& style, std::int32_t box_width, std::int32_t box_height,
                            FontBytes font) {
  if (box_width <= 0 || box_height <= 0 || !(style.opacity > 0)) return {};
  const std::optional<GlyphLine> line = GlyphLine::Make(style.text, font);
  if (!line) return {};

  const double font_height = FitFontHeight(style, *line, box_width, box_height);
  const double outline = OutlineWidth(style, font_height);
  const float scale = line->ScaleFor(font_height);
  // Rounded up to whole pixels, while the outline itself keeps its fraction. An outline of 2.5 and
  // an advance of 100.2 make a plane of 6 + 101 + 2 = 109 columns.
  const double margin = std::ceil(outline);
  const double width = 2 * margin + std::ceil(line->MeasureTextAdvance(scale)) + 2;
  const double height = 2 * margin + std::ceil(static_cast<double>(line->Height()) * scale) + 2;
  // Tested as doubles, before the casts to 32 bits and the allocation. The negated comparison also
  // refuses NaN.
  if (!(width * height <= kMostBytesOfAPlane)) return {};

  TextRaster raster;
  raster.width = static_cast<std::int32_t>(width);
  raster.height = static_cast<std::int32_t>(height);
  raster.fill.resize(static_cast<std::size_t>(raster.width) * raster.height);
  const double baseline = std::floor(static_cast<double>(line->Ascent()) * scale + margin + 1);
  line->Draw(raster, scale, margin + 1, static_cast<int>(baseline));
  const PixelBox ink = InkBox(raster.fill, raster.width, raster.height);
  // Text of spaces alone ends here, as InkBox returns a box whose right is less than its left.
  if (ink.right < ink.left) return {};

  const auto p = static_cast<std::int32_t>(margin);
  if (p > 0) {
    // The outline fades out within half a pixel beyond its radius, so p + 1 pixels around the ink
    // hold all of it. DilateTextOutline cuts the box to the plane.
    const PixelBox grown{ink.left - p - 1, ink.top - p - 1, ink.right + p + 1, ink.bottom + p + 1};
    raster.outline = DilateTextOutline(raster.fill, raster.width, raster.height, grown, outline);
  }

  // The ink with its outline goes to its place in what the box leaves free.
  const auto place = [p](std::int64_t box, std::int32_t first, std::int32_t last, double alignment) {
    // For a box of 200, ink in columns 4 to 103 and p = 3, 94 pixels are free. Centred, the offset
    // is 47 and x is 3 + 47 - 4 = 46, which leaves 47 pixels on either side of the outline. Text
    // larger than the box has nothing free and starts at the left or top edge.
    const std::int64_t free = std::max<std::int64_t>(box - (last - first + 1) - 2 * p, 0);
    const double offset =
        std::round(static_cast<double>(free) * (alignment > 0 ? std::min(alignment, 1.0) : 0));
    return static_cast<std::int32_t>(p + offset - first);
  };
  raster.x = place(box_width, ink.left, ink.right, style.align_x);
  raster.y = place(box_height, ink.top, ink.bottom, style.align_y);
  raster.fill_colour = style.fill_colour;
  raster.outline_colour = style.outline_colour;
  raster.opacity = std::min(style.opacity, 1.0);
  raster.ok = true;
  return raster;
}

PixelBox InkBox(std::span<const std::uint8_t> coverage, std::int32_t width, std::int32_t height) {
  const auto inked = [](std::uint8_t c) { return c != 0; };
  // Starts inside out, so that the first inked row sets every side.
  PixelBox box{width, height, -1, -1};
  for (std::int32_t row = 0; row < height; ++row) {
    const auto line = coverage.subspan(static_cast<std::size_t>(row) * width, width);
    const auto first = std::ranges::find_if(line, inked);
    if (first == line.end()) continue;
    const auto last = std::find_if(line.rbegin(), line.rend(), inked);
    box.left = std::min(box.left, static_cast<std::int32_t>(first - line.begin()));
    // A reverse iterator counts from one here: ink ending in column 6 gives 7, hence the 1 taken
    // off.
    box.right = std::max(box.right, static_cast<std::int32_t>(line.rend() - last) - 1);
    box.top = std::min(box.top, row);
    box.bottom = row;
  }
  return box.right < 0 ? PixelBox{} : box;
}

void BlendTextCoverage(const TextRaster& raster, std::span<std::uint8_t> rgba, std::int32_t image_width,
                       std::int32_t image_height) {
  if (!raster.ok || image_width <= 0 || image_height <= 0) return;
  // Dividing the size avoids a product that could overflow. An image with too few bytes is left
  // untouched.
  if (rgba.size() / 4 / image_width < static_cast<std::size_t>(image_height)) return;
  const std::int64_t first_row = std::max<std::int64_t>(-std::int64_t{raster.y}, 0);
  const std::int64_t end_row = std::min<std::int64_t>(raster.height, std::int64_t{image_height} - raster.y);
  const std::int64_t first_column = std::max<std::int64_t>(-std::int64_t{raster.x}, 0);
  const std::int64_t end_column = std::min<std::int64_t>(raster.width, std::int64_t{image_width} - raster.x);
  for (std::int64_t row = first_row; row < end_row; ++row) {
    for (std::int64_t column = first_column; column < end_column; ++column) {
      const std::size_t from = row * raster.width + column;
      std::uint8_t* const pixel = &rgba[((raster.y + row) * image_width + raster.x + column) * 4];
      // The outline also covers the area under the fill, so it has to come first or it would hide
      // the letters.
      if (!raster.outline.empty())
        BlendPixel(pixel, raster.outline[from], raster.opacity, raster.outline_colour);
      BlendPixel(pixel, raster.fill[from], raster.opacity, raster.fill_colour);
    }
  }
}

}  // namespace halvo
