/*
 * Turns an icon id or a wanted size into a bitmap. A command icon is looked for as a PNG first and
 * is drawn from shapes when that yields nothing; the caller owns the result. Themed icons sit in a
 * cache of two themes by five sizes that is never freed, so callers get plain pointers they must
 * not delete.
 */
#include "drawing/command_icons.h"

#include <array>
#include <cstdlib>
#include <string>

#include "drawing/drawn_icons.h"
#include "drawing/handle_icons.h"

namespace halvo {
namespace {

// Indexed by CommandIconId, so the order must stay that of the enumerators.
constexpr std::array<const char*, 13> kFileNames = {
    "ic_catalog",        "ic_search",       "ic_db_update", "ic_configure", "ic_manager",
    "ic_viewport_setup", "ic_report",       "ic_generator", "ic_stack",     "ic_sonde",
    "ic_lux_meter",      "ic_test_pattern", "ic_db_texture"};

constexpr std::array<std::uint32_t, 5> kThemedSizes = {16, 24, 32, 48, 64};

// Of two that are equally near, the smaller.
std::size_t NearestThemedSize(std::uint32_t size) {
  // Signed 64-bit arithmetic, because 16 - 24 in unsigned numbers would wrap to a huge distance.
  const auto distance = [size](std::size_t i) { return std::abs(std::int64_t{kThemedSizes[i]} - size); };
  std::size_t nearest = 0;
  for (std::size_t i = 1; i < kThemedSizes.size(); ++i) {
    // For 20, both 16 and 24 are 4 away; the strict comparison stays with 16.
    if (distance(i) < distance(nearest)) nearest = i;
  }
  return nearest;
}

struct ThemedIcon {
  bool tried = false;
  std::unique_ptr<host::Bitmap> bitmap;
};

}  // namespace

std::unique_ptr<host::Bitmap> LoadCommandIcon(CommandIconId icon) {
  const auto index = static_cast<std::size_t>(icon);
  if (index >= kFileNames.size()) return nullptr;
  auto loaded = LoadUiIcon(std::string(kFileNames[index]) + ".png");
  return loaded ? std::move(loaded) : DrawCommandIcon(icon);
}

const host::Bitmap* LoadThemedIcon(bool dark, std::uint32_t size) {
  static auto& icons = *new std::array<std::array<ThemedIcon, kThemedSizes.size()>, 2>;
  const std::size_t nearest = NearestThemedSize(size);
  ThemedIcon& icon = icons[dark][nearest];
  if (!icon.tried) {
    // Set before the load, so that a failed one isn't repeated at every call.
    icon.tried = true;
    const std::string theme = dark ? "sombre" : "clair";
    icon.bitmap = LoadUiIcon("halvo-icone-" + theme + "-" + std::to_string(kThemedSizes[nearest]) + ".png");
  }
  return icon.bitmap.get();
}

}  // namespace halvo
