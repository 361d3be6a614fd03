/*
 * Loads PNG icons from the module's folders and keeps those of the projector's handles. The first
 * request with a valid index loads all five at once, and they are never freed; one that fails to
 * load stays null and isn't tried again.
 */
#include "drawing/handle_icons.h"

#include <array>

#include "shell/plugin_root.h"

namespace halvo {
namespace {

using Icons = std::array<std::shared_ptr<const host::Bitmap>, 5>;

const Icons& LoadedIcons() {
  // The order is that of the indices in handle_icon.
  static const auto& icons =
      *new Icons{LoadUiIcon("screen-width.png"), LoadUiIcon("lens-shift.png"), LoadUiIcon("banking.png"),
                 LoadUiIcon("projector.png"), LoadUiIcon("axis-centre.png")};
  return icons;
}

}  // namespace

std::shared_ptr<const host::Bitmap> ProjectorUiIcon(std::size_t index) {
  return index < std::tuple_size_v<Icons> ? LoadedIcons()[index] : nullptr;
}

std::unique_ptr<host::Bitmap> LoadUiIcon(const std::string& file_name) {
  for (const char* folder : {"res/icons", "modules/icons"}) {
    const std::filesystem::path icons = FindModuleFile(folder);
    if (icons.empty()) continue;
    // A failed load goes on to the next folder.
    if (auto icon = host::Bitmap::Load(icons / file_name)) return icon;
  }
  return nullptr;
}

}  // namespace halvo
