/*
 * Gathers what a card needs before any pixel is drawn: its parameters, its flags, the placed texts
 * and the placed pictures. Texts are rasterised through a cache that all calls share, while
 * pictures come from the caller's function. A text or picture that is missing still gets its
 * entry, so positions in both lists match the layers and slots they came from.
 */
#include "rules/test_card/card_preparation.h"

#include "rules/pictures/shared_cache.h"
#include "text/numbers.h"

namespace halvo {
namespace {

// The card's size belongs to the key because a raster is made for one size of card.
std::string KeyOf(const TextStyle& style, std::int32_t card_width, std::int32_t card_height) {
  std::string key = style.text + "|" + std::to_string(card_width) + "|" + std::to_string(card_height);
  for (const double number : {style.size_fraction, style.align_x, style.align_y, style.outline_pixels,
                              style.ink_fraction, style.outline_fraction}) {
    key += "|" + quern::GeneralText(number, 6);
  }
  return key;
}

std::shared_ptr<const TextRaster> CachedText(const TextStyle& style, std::int32_t card_width,
                                             std::int32_t card_height, FontBytes font) {
  // Created once, by the first call, and kept for later ones. A raster is weighed by its fill and
  // outline together.
  static SharedCache<TextRaster> cache(std::size_t{192} << 20);
  return cache.FindOrMake(
      KeyOf(style, card_width, card_height),
      [&] { return RenderTextToRgba(style, card_width, card_height, font); },
      [](const TextRaster& raster) { return raster.fill.size() + raster.outline.size(); });
}

}  // namespace

TestPatternCanvas PrepareCanvas(const TestPatternSettings& settings, bool linear_pictures, FontBytes font,
                                const PictureOfSlot& picture_of_slot) {
  TestPatternCanvas canvas;
  canvas.params = DeriveCardParams(settings);
  canvas.monochrome = settings.monochrome;
  canvas.invert = settings.invert;
  canvas.linear_pictures = linear_pictures;
  const auto width = static_cast<std::int32_t>(canvas.params.width);
  const auto height = static_cast<std::int32_t>(canvas.params.height);

  for (const TestPatternTextLayer& layer : BuildTextLayers(settings)) {
    std::shared_ptr<const TextRaster> raster;
    // Without a raster the entry is still added below, since picture_position counts entries of
    // this list.
    if (layer.enabled && !font.empty()) raster = CachedText(layer.style, width, height, font);
    canvas.text_images.push_back(PlaceTextImage(layer, std::move(raster)));
  }
  for (std::size_t slot = 0; slot < settings.images.size(); ++slot) {
    std::shared_ptr<const TestPatternPicture> picture;
    const std::int32_t target_width = PictureTargetWidth(settings.images[slot], width);
    // Calling an empty std::function would throw, hence the second test. A target width of 0 means
    // that the slot needs no picture.
    if (target_width > 0 && picture_of_slot) picture = picture_of_slot(slot, target_width);
    canvas.image_layers.push_back(PlaceImageLayer(settings.images[slot], width, height, std::move(picture)));
  }
  return canvas;
}

}  // namespace halvo
