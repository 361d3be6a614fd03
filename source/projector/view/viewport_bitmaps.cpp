/*
 * Makes each picture as an image in memory first and then turns it into a host bitmap. The tiles
 * are built on the first call and shared from then on. Beam ramps are kept per percent of
 * intensity behind a mutex and rebuilt once the preferences have changed. A name band is built
 * anew on each call.
 */
#include "projector/view/viewport_bitmaps.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <vector>

#include "drawing/image_bitmap.h"
#include "shell/module_font.h"
#include "shell/prefs_gradient.h"
#include "shell/projector_prefs.h"

namespace halvo {
std::shared_ptr<const host::Bitmap> ScreenFillTile() {
  static const std::shared_ptr<const host::Bitmap> tile = BitmapOfImage(ScreenFillTileImage());
  return tile;
}

std::shared_ptr<const host::Bitmap> ButtonTile() {
  static const std::shared_ptr<const host::Bitmap> tile = BitmapOfImage(SolidTileImage(4));
  return tile;
}

NameBand MakeNameBand(const std::string& name, std::int32_t width, std::int32_t height, std::int32_t inset) {
  constexpr std::array<std::uint8_t, 3> kBackground{38, 39, 47};
  NameBand band{name, width, height, inset};
  if (width < 8 || height < 6) return band;
  // The label starts at the first pixel of a texture that may be larger, and u and v tell what
  // share of it counts: a band 96 pixels wide in a texture of 128 gives u = 0.75.
  PixelImage texture{NextTextureSize(width), NextTextureSize(height), 3, {}};
  for (std::size_t i = 0; i < std::size_t{1} * texture.width * texture.height; ++i) {
    texture.pixels.insert(texture.pixels.end(), kBackground.begin(), kBackground.end());
  }
  const PixelImage label = MakeLabelImage(name, width, height, inset, ModuleFont(), 3, kBackground);
  const std::size_t used = std::size_t{3} * std::min(label.width, texture.width);
  for (std::int32_t y = 0; y < std::min(label.height, texture.height); ++y) {
    std::copy_n(label.pixels.begin() + std::ptrdiff_t{3} * y * label.width, used,
                texture.pixels.begin() + std::ptrdiff_t{3} * y * texture.width);
  }
  band.texture = BitmapOfImage(texture);
  band.u = static_cast<double>(width) / texture.width;
  band.v = static_cast<double>(height) / texture.height;
  return band;
}

std::shared_ptr<const host::Bitmap> BeamFadeRamp(const host::Document& document, double slide_intensity) {
  struct Ramp {
    std::shared_ptr<const host::Bitmap> bitmap;
    std::int32_t prefs_change = -1;
  };
  static std::mutex mutex;
  static std::array<Ramp, 101> ramps;  // one for each percent
  const std::lock_guard lock(mutex);

  // The index must lie in 0 to 100.
  Ramp& ramp = ramps[AlphaPercent(slide_intensity)];
  const std::int32_t prefs_change = PrefsChangeCount();
  if (ramp.bitmap && ramp.prefs_change == prefs_change) return ramp.bitmap;
  std::vector<double> brightness(256);
  // When sampling fails, the older ramp is returned, or null if there is none. Its change count
  // stays behind, so the next call tries again.
  if (!SampleGradient(&document, brightness)) return ramp.bitmap;
  if (auto fresh = BitmapOfImage(FadeRampImage(brightness, slide_intensity))) {
    ramp = {std::move(fresh), prefs_change};
  }
  return ramp.bitmap;
}

}  // namespace halvo
