// How datasheets write the catalogue's figures, which are negative where it doesn't know them. What isn't
// known gives no text.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>

namespace halvo {

struct Unit {
  int decimals;
  const char* suffix = "";
};

std::string FormatNonNegative(const Unit& unit, double value);
std::string FormatPositiveCount(std::int32_t count, const char* suffix = "");

// Side by side, with "N.C" for the unknown ones; nothing when none of them is known.
std::string JoinFigures(std::initializer_list<std::string> texts);

}  // namespace halvo
