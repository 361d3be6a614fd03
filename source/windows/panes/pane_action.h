#pragma once

#include <cstdint>

#include "host/container.h"

namespace halvo {

// What a pane tells its dialog about a click.
struct PaneAction {
  int32_t action = 0;
  int32_t value = 0;
  int32_t second_value = 0;
  int32_t third_value = 0;
  bool double_click = false;
  bool right_button = false;
};

// Under which keys that travels. The search window has its own.
struct PaneActionKeys {
  int32_t action, value, second_value, third_value, double_click, right_button;
};

constexpr int32_t FourCharacters(const char (&code)[5]) {
  return code[0] << 24 | code[1] << 16 | code[2] << 8 | code[3];
}
inline constexpr PaneActionKeys kListActionKeys{FourCharacters("psac"), FourCharacters("psvl"),
                                                FourCharacters("psv2"), FourCharacters("psv3"),
                                                FourCharacters("psdb"), FourCharacters("psrg")};
inline constexpr PaneActionKeys kSearchActionKeys{FourCharacters("sact"), FourCharacters("sval"),
                                                  FourCharacters("sva2"), FourCharacters("sva3"),
                                                  FourCharacters("sdbl"), FourCharacters("srgt")};

host::Container ToContainer(const PaneAction& action, const PaneActionKeys& keys = kListActionKeys);
// Zeros for what isn't there.
PaneAction ReadPaneAction(const host::Container& container, const PaneActionKeys& keys = kListActionKeys);

}  // namespace halvo
