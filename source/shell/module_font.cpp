/*
 * Reads the font file on the first call and hands out the same bytes afterwards.
 */
#include "shell/module_font.h"

#include "host/location.h"
#include "shell/plugin_root.h"

namespace halvo {

FontBytes ModuleFont() {
  static const std::vector<std::uint8_t> bytes =
      host::ReadFile(FindModuleFile("res/fonts/DejaVuSans.ttf")).value_or(std::vector<std::uint8_t>());
  return bytes;
}

}  // namespace halvo
