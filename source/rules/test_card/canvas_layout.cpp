/*
 * Turns the settings of a test card into layers ready to be painted. For texts, BuildTextLayers
 * settles style, colours and opacity, and PlaceTextImage joins such a layer with its raster. For a
 * picture, PictureTargetWidth tells how wide it will appear, ShrinkPicture reduces it towards that
 * width, and PlaceImageLayer fits it on the card. What would not be visible comes back as a
 * default object instead of an error.
 */
#include "rules/test_card/canvas_layout.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/texts/image_ratio.h"

namespace halvo {
namespace {

// What all texts of a card share.
struct TextLook {
  Colour fill;
  Colour outline;
  double fill_factor;
  double outline_factor;
  double outline_pixels;
  double outline_fraction;
};

TextLook LookOf(const TestPatternSettings& settings) {
  TextLook look;
  look.outline_pixels = PixelScale(settings) * settings.text_border;
  // Without a border the share that grows with the text has to be 0 as well, or large texts would
  // still get an outline.
  look.outline_fraction = look.outline_pixels > 0 ? 0.03 : 0;
  // The tinted look ignores the chosen colours and is weaker: a text_alpha of 0.8 gives 0.52 for
  // the fill and 0.36 for the outline.
  if (settings.tint) {
    look.fill = {0, 0, 0};
    look.outline = {1, 1, 1};
    look.fill_factor = 0.65 * settings.text_alpha;
    look.outline_factor = 0.45 * settings.text_alpha;
  } else {
    look.fill = settings.text_color;
    look.outline = settings.text_border_color;
    look.fill_factor = settings.text_alpha;
    look.outline_factor = settings.text_alpha;
  }
  return look;
}

// What is a text's own.
struct TextPlace {
  double size = 0;
  double x = 0;
  double y = 0;
  double alpha = 1;
  double ink_fraction = 0;
};

TestPatternTextLayer MakeTextLayer(const TextLook& look, double outline_fraction, const std::string& text,
                                   const TextPlace& place) {
  const double alpha = std::clamp(place.alpha, 0.0, 1.0);
  TestPatternTextLayer layer;
  // Testing the fill is enough, as LookOf derives both factors from the same text_alpha.
  if (text.empty() || !(alpha * look.fill_factor > 0)) return layer;
  layer.enabled = true;
  layer.style.text = text;
  layer.style.size_fraction = place.size;
  layer.style.align_x = place.x;
  layer.style.align_y = place.y;
  layer.style.outline_pixels = std::max(look.outline_pixels, 0.0);
  layer.style.ink_fraction = std::max(place.ink_fraction, 0.0);
  layer.style.outline_fraction = outline_fraction;
  layer.fill_colour = look.fill;
  layer.outline_colour = look.outline;
  layer.fill_opacity = std::min(alpha * look.fill_factor, 1.0);
  layer.outline_opacity = std::min(alpha * look.outline_factor, 1.0);
  return layer;
}

// NaN fails the comparison and becomes 0, whereas std::max(value, 0.0) would hand it on.
double Positive(double value) {
  return value > 0 ? value : 0;
}

}  // namespace

// Hidden texts get a disabled layer instead of none, so a text's place in the list does not depend
// on which others are shown.
std::vector<TestPatternTextLayer> BuildTextLayers(const TestPatternSettings& s) {
  const TextLook look = LookOf(s);
  const std::int32_t width = std::max(s.disp_w, 1);
  const std::int32_t height = std::max(s.disp_h, 1);
  // A text_scale of 0.7 leaves the height as set, and 0.35 halves it.
  const double name_height = std::min(std::clamp(s.text_scale, 0.05, 1.0) / 0.7 * s.name_height, 1.0);

  std::vector<TestPatternTextLayer> layers;
  const auto add = [&](double outline_fraction, bool show, const std::string& text, const TextPlace& place) {
    layers.push_back(MakeTextLayer(look, outline_fraction, show ? text : "", place));
  };
  // The outline of large texts grows with them; that of small ones only in the legible look.
  const double large = look.outline_fraction;
  const double small = s.tint ? look.outline_fraction : 0;
  add(large, s.show_model, s.model, {s.model_size, s.model_x, s.model_y, s.model_alpha});
  // The name is the only text here that asks for a height of its ink.
  add(large, s.show_name, s.name, {0.05, s.name_x, s.name_y, s.name_alpha, name_height});
  add(small, s.show_lens, s.lens, {s.lens_size, s.lens_x, s.lens_y, s.lens_alpha});
  add(small, s.show_res, FormatResolutionText(width, height), {s.res_size, s.res_x, s.res_y});
  add(small, s.show_ratio, CardRatioText(s.ratio_w, s.ratio_h, width, height),
      {s.ratio_size, s.ratio_x, s.ratio_y});
  for (const CustomTextSlot& slot : s.custom_texts) {
    add(small, slot.show, slot.text, {slot.size, slot.x, slot.y, slot.alpha});
  }
  return layers;
}

TestPatternTextImage PlaceTextImage(const TestPatternTextLayer& layer,
                                    std::shared_ptr<const TextRaster> raster) {
  if (!layer.enabled || !raster || !raster->ok || raster->width <= 0) return {};
  // PaintText uses one box for fill and outline, so it is measured on the outline where there is
  // one.
  const std::vector<std::uint8_t>& plane = raster->outline.empty() ? raster->fill : raster->outline;
  // Counts the whole rows in the plane; dividing avoids a product that could overflow. A negative
  // height is raised to 0 first, since as an unsigned number it would be huge.
  if (plane.size() / raster->width < static_cast<std::size_t>(std::max(raster->height, 0))) return {};
  const PixelBox ink = InkBox(plane, raster->width, raster->height);
  // A box turned inside out means that the plane holds no ink.
  if (ink.right < ink.left) return {};
  return {true,
          std::move(raster),
          ink,
          layer.fill_colour,
          layer.outline_colour,
          layer.fill_opacity,
          layer.outline_opacity};
}

std::int32_t PictureTargetWidth(const ImageSlot& slot, std::int32_t card_width) {
  if (!slot.show || !(slot.alpha > 0)) return 0;
  const double width = std::max(card_width, 1) * std::min(Positive(slot.size), 1.0);
  // Rounded up, so that the target is not narrower than the picture will appear: 639.4 asks for
  // 640. Below one pixel the picture is not shown.
  return width < 1 ? 0 : static_cast<std::int32_t>(std::ceil(width));
}

TestPatternPicture ShrinkPicture(std::span<const std::uint8_t> rgba, std::int32_t width, std::int32_t height,
                                 std::int32_t target_width) {
  if (width <= 0 || height <= 0 || rgba.size() / 4 / width < static_cast<std::size_t>(height)) return {};
  // The whole factor is rounded down, so the result is no narrower than the target: 4000 for a
  // target of 1500 gives 2, hence 2000. A target of 0 leaves the size as it is.
  const std::int32_t factor = target_width > 0 ? std::max(width / target_width, 1) : 1;
  // What does not fill a block at the right or lower edge is dropped: 1001 columns at factor 2
  // give 500.
  TestPatternPicture picture{std::max(width / factor, 1), std::max(height / factor, 1), {}};
  picture.pixels.reserve(static_cast<std::size_t>(picture.width) * picture.height * 4);
  // A picture that is flatter than the factor still gives one row.
  const std::int32_t block_height = std::min(factor, height);
  const double count = static_cast<double>(factor) * block_height;
  for (std::int32_t row = 0; row < picture.height; ++row) {
    for (std::int32_t column = 0; column < picture.width; ++column) {
      std::array<std::uint64_t, 3> sum{};
      std::uint64_t alpha_sum = 0;
      for (std::int32_t i = 0; i < block_height; ++i) {
        const std::size_t first =
            (static_cast<std::size_t>(row) * factor + i) * width + static_cast<std::size_t>(column) * factor;
        for (const std::uint8_t* p = &rgba[first * 4]; p != &rgba[first * 4] + factor * std::ptrdiff_t{4};
             p += 4) {
          // Weighted by alpha, so the hidden colour of clear pixels does not bleed in. The result
          // stays multiplied by alpha, as PaintPicture expects: an opaque 200 beside a clear pixel
          // gives 100 with alpha 128.
          for (int c = 0; c < 3; ++c) sum[c] += std::uint64_t{p[3]} * p[c];
          alpha_sum += p[3];
        }
      }
      const auto byte = [count](double total) {
        return static_cast<std::uint8_t>(std::min(total / count + 0.5, 255.0));
      };
      for (const std::uint64_t total : sum) picture.pixels.push_back(byte(static_cast<double>(total) / 255));
      picture.pixels.push_back(byte(static_cast<double>(alpha_sum)));
    }
  }
  return picture;
}

TestPatternImageLayer PlaceImageLayer(const ImageSlot& slot, std::int32_t card_width,
                                      std::int32_t card_height,
                                      std::shared_ptr<const TestPatternPicture> picture) {
  const double card_w = std::max(card_width, 1);
  const double card_h = std::max(card_height, 1);
  const auto limited = [](double value) { return std::min(Positive(value), 1.0); };
  double width = limited(slot.size) * card_w;
  if (!slot.show || !(slot.alpha > 0) || width < 1) return {};
  if (!picture || picture->width <= 0 || picture->height <= 0) return {};

  double height = picture->height * width / picture->width;
  if (height > card_h) {
    // Uses the old height, so it must come before the next line. A square picture at full size on
    // a card of 1000 by 500 goes from 1000 by 1000 to 500 by 500.
    width = card_h / height * width;
    height = card_h;
  }
  // The position shares out the free space: 0 is flush left or top, 1 flush right or bottom, and
  // 0.5 centred, so the picture stays on the card.
  return {true,
          (card_w - width) * limited(slot.x),
          (card_h - height) * limited(slot.y),
          width,
          height,
          std::move(picture),
          limited(slot.alpha)};
}

std::string FormatResolutionText(std::int32_t width, std::int32_t height) {
  return std::to_string(width) + " x " + std::to_string(height);
}

std::string CardRatioText(std::int32_t ratio_w, std::int32_t ratio_h, std::int32_t disp_w,
                          std::int32_t disp_h) {
  return ImageRatioText(disp_w, disp_h, false, ratio_w, ratio_h);
}

// Upper and lower case count as different. An empty text is found in any reference and stays
// empty.
std::string TextUnlessContained(std::string_view reference, std::string_view text) {
  return std::string(reference.find(text) == std::string_view::npos ? text : "");
}

}  // namespace halvo
