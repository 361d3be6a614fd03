/*
 * Loads the pictures of the projector's handles once and serves them by number, and loads single
 * icons by file name from the module's folders.
 */
#include "ui/projector_ui_icons.h"

#include <array>

#include "shell/plugin_root.h"

namespace halvo {
namespace {

// The position in this list is the number that callers pass, so reordering it changes their
// pictures.
constexpr std::array<const char*, 5> kFileNames = {"screen-width.png", "lens-shift.png", "banking.png",
                                                   "projector.png", "axis-centre.png"};
using Icons = std::array<std::unique_ptr<host::Bitmap>, kFileNames.size()>;

Icons LoadAll() {
  Icons icons;
  for (std::size_t i = 0; i < icons.size(); ++i) icons[i] = LoadUiIcon(kFileNames[i]);
  return icons;
}

}  // namespace

const host::Bitmap* ProjectorUiIcon(int index) {
  // The array is never deleted, so its bitmaps aren't destroyed during static cleanup at exit.
  static const Icons& icons = *new Icons(LoadAll());
  return index >= 0 && index < static_cast<int>(icons.size()) ? icons[index].get() : nullptr;
}

std::unique_ptr<host::Bitmap> LoadUiIcon(const std::string& file_name) {
  for (const char* folder : {"res/icons", "modules/icons"}) {
    const std::filesystem::path file = FindModuleFile(std::filesystem::path(folder) / file_name);
    // A file that is absent or fails to load makes the search go on to the next folder.
    if (auto icon = file.empty() ? nullptr : host::Bitmap::Load(file)) return icon;
  }
  return nullptr;
}

}  // namespace halvo
