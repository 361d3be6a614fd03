/*
 * Turns the parameters of a shader into a canvas that can be drawn. The settings are read first,
 * then the canvas is prepared with a callback that finds and loads the picture of a slot at the
 * width asked for. Loaded pictures go through a cache shared by all calls, keyed by file, width
 * and time of change.
 */
#include "shader/test_card.h"

#include <filesystem>
#include <system_error>

#include "drawing/image_bitmap.h"
#include "host/bitmap.h"
#include "rules/pictures/shared_cache.h"
#include "rules/test_card/card_preparation.h"
#include "shader/test_pattern_parameters.h"
#include "shell/module_font.h"

namespace halvo {
namespace {

namespace fs = std::filesystem;

// The overload with an error code doesn't throw, so a path that can't be examined counts as
// missing.
bool IsThere(const fs::path& path) {
  std::error_code error;
  return fs::exists(path, error);
}

// The file itself, or one of its name beside the scene: the path may be that of another machine.
fs::path FindPicture(const std::string& name, const host::Document* document) {
  // An empty name comes back as an empty path, which the caller takes as "no picture".
  if (name.empty() || IsThere(name)) return name;
  if (!document || document->path.empty()) return {};
  const fs::path folder = document->path.parent_path();
  // Splits at both kinds of separator, whatever system is running: "C:\shots\wall.png" gives
  // "wall.png". Without a separator, npos + 1 wraps to 0 and the whole name remains.
  const std::string last = name.substr(name.find_last_of("/\\") + 1);
  for (const fs::path& path : {folder / name, folder / "tex" / name, folder / last, folder / "tex" / last}) {
    if (IsThere(path)) return path;
  }
  return {};
}

TestPatternPicture LoadPicture(const fs::path& path, std::int32_t target_width) {
  const auto bitmap = host::Bitmap::Load(path);
  if (!bitmap) return {};
  return ShrinkPicture(ImageOfBitmap(*bitmap, 4).pixels, bitmap->Width(), bitmap->Height(), target_width);
}

std::shared_ptr<const TestPatternPicture> CachedPicture(const fs::path& path, std::int32_t target_width) {
  static SharedCache<TestPatternPicture> cache(std::size_t{96} << 20);
  std::error_code error;
  const fs::file_time_type changed = fs::last_write_time(path, error);
  // The time of change makes an edited file load anew, and the width separates the shrunken
  // versions. If the time can't be read, 0 stands in for it.
  const std::string key = path.string() + "|" + std::to_string(target_width) + "|" +
                          std::to_string(error ? 0 : changed.time_since_epoch().count());
  return cache.FindOrMake(
      key, [&] { return LoadPicture(path, target_width); },
      [](const TestPatternPicture& picture) { return picture.pixels.size(); });
}

}  // namespace

TestPatternCanvas PrepareTestPattern(const host::Container& shader, const host::Document* document,
                                     bool linear_pictures) {
  // Called with the width the picture is needed at, so large files are shrunk before they are
  // kept.
  const auto picture_of_slot = [&](std::size_t slot, std::int32_t target_width) {
    const std::string name = shader.GetFileName(CardSlot(kFirstCardPicture, slot) + card_slot::kContent);
    const fs::path path = FindPicture(name, document);
    return path.empty() ? nullptr : CachedPicture(path, target_width);
  };
  return PrepareCanvas(ReadTestPatternParameters(shader), linear_pictures, ModuleFont(), picture_of_slot);
}

}  // namespace halvo
