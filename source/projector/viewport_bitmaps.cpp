/*
 * Copies computed images pixel by pixel into host bitmaps with an alpha channel. The screen tile
 * is made on the first call. The ramps sit in a table with one entry per percent, guarded by a
 * mutex and renewed when the change count of the preferences differs.
 */
#include "projector/viewport_bitmaps.h"

#include <array>
#include <mutex>
#include <vector>

#include "shader/rules/pixel_image.h"
#include "ui/prefs_gradient.h"
#include "ui/projector_prefs.h"

namespace halvo {
namespace {

// The image needs four channels, as the fourth byte of each pixel becomes its alpha.
std::shared_ptr<const host::Bitmap> BitmapOf(const PixelImage& image) {
  std::shared_ptr<host::Bitmap> bitmap = host::Bitmap::Create(image.width, image.height);
  if (!bitmap || !bitmap->AddAlpha()) return nullptr;
  const std::uint8_t* pixel = image.pixels.data();
  for (int y = 0; y < image.height; ++y) {
    for (int x = 0; x < image.width; ++x, pixel += image.channels) {
      bitmap->SetPixel(x, y, {pixel[0], pixel[1], pixel[2]});
      bitmap->SetAlpha(x, y, pixel[3]);
    }
  }
  return bitmap;
}

}  // namespace

std::shared_ptr<const host::Bitmap> ScreenFillTile() {
  static const std::shared_ptr<const host::Bitmap> tile = BitmapOf(ScreenFillTileImage());
  return tile;
}

std::shared_ptr<const host::Bitmap> BeamFadeRamp(const host::Document& document, double slide_intensity) {
  struct Ramp {
    std::shared_ptr<const host::Bitmap> bitmap;
    std::int32_t prefs_change = -1;
  };
  static std::mutex mutex;
  static std::array<Ramp, 101> ramps;  // one for each percent
  const std::lock_guard lock(mutex);

  Ramp& ramp = ramps[AlphaPercent(slide_intensity)];
  const std::int32_t prefs_change = PrefsChangeCount();
  if (ramp.bitmap && ramp.prefs_change == prefs_change) return ramp.bitmap;
  std::vector<double> brightness(256);
  // Without a gradient the entry stays as it was, and its old change count makes the next call try
  // again.
  if (!SampleGradient(&document, brightness)) return ramp.bitmap;
  if (auto fresh = BitmapOf(FadeRampImage(brightness, slide_intensity))) {
    ramp = {std::move(fresh), prefs_change};
  }
  return ramp.bitmap;
}

}  // namespace halvo
