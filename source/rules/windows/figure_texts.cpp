/*
 * Turns figures into texts, where an empty text stands for an unknown value and zero is a known
 * measure but not a known count.
 */
#include "rules/windows/figure_texts.h"

#include "text/numbers.h"

namespace halvo {

std::string FormatNonNegative(const Unit& unit, double value) {
  return value < 0 ? "" : quern::FixedText(value, unit.decimals) + unit.suffix;
}

std::string FormatPositiveCount(std::int32_t count, const char* suffix) {
  return count <= 0 ? "" : std::to_string(count) + suffix;
}

std::string JoinFigures(std::initializer_list<std::string> texts) {
  std::string joined;
  bool known = false;
  for (const std::string& text : texts) {
    if (!joined.empty()) joined += " / ";
    joined += text.empty() ? "N.C" : text;
    // "" and "5" give "N.C / 5".
    known |= !text.empty();
  }
  return known ? joined : "";
}

}  // namespace halvo
