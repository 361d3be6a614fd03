#pragma once

#include <cstdint>
#include <optional>

#include "host/bitmap.h"

namespace host {

// Colours of the user's theme, by the host's numbers.
namespace interface_colour {
inline constexpr int32_t kBackground = 1000;
inline constexpr int32_t kEditField = 1001;
inline constexpr int32_t kSelection = 1002;
inline constexpr int32_t kText = 1003;
inline constexpr int32_t kEditText = 1004;
inline constexpr int32_t kSelectedText = 1157;
}  // namespace interface_colour

// Nothing when the theme doesn't have it.
std::optional<Rgb8> InterfaceColour(int32_t id);

}  // namespace host
