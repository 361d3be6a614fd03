#pragma once

#include <string_view>

namespace host {

// The host's interface font, DejaVu Sans. `size` is the em in pixels. Widths aren't rounded: 11 pixels give
// a digit 6.998.
double TextWidth(std::string_view text, double size);
double LineHeight(double size);

inline constexpr double kInterfaceTextSize = 11;

}  // namespace host
