/*
 * Chooses decimals, grouping and units for figures, and leaves the digits themselves to
 * quern::FixedText.
 */
#include "engine/texts/number_texts.h"

#include <algorithm>
#include <cmath>

#include "text/numbers.h"

namespace halvo {
namespace {

constexpr int kMostDecimals = 63;

// The size is judged before rounding, so 9.999 still asks for 2 decimals under limits of 10 and
// 100.
int DecimalsBySize(double value, double two_below, double one_below) {
  return value < two_below ? 2 : value < one_below ? 1 : 0;
}

}  // namespace

std::string FormatAdaptiveDecimals(std::int32_t style, std::int32_t precision, bool trim_zeros,
                                   double value) {
  switch (style) {
    case 0:
      return quern::FixedText(value, DecimalsBySize(value, 10, 100));
    case 1:
      return quern::FixedText(value, DecimalsBySize(value, 1, 10));
    case 2:
      return quern::FixedText(value, 3);
    default:
      break;
  }
  std::string text = quern::FixedText(value, std::clamp(precision, 0, kMostDecimals));
  if (const std::size_t point = text.find('.'); trim_zeros && point != std::string::npos) {
    // The digit after the point is kept: 2.500 becomes 2.5, and 2.000 becomes 2.0.
    text.resize(std::max(text.find_last_not_of('0') + 1, point + 2));
  }
  return text;
}

std::string FormatGroupedNumber(double value) {
  // Without its sign the text holds digits alone, and -0.4 can end as 0 without a minus.
  std::string text = quern::FixedText(std::abs(value), 0);
  const bool negative = value < 0 && text != "0";
  // Working from the right keeps the places still to come valid.
  for (std::size_t at = text.size(); at > 3;) text.insert(at -= 3, " ");
  return negative ? '-' + text : text;
}

std::string FormatLuxText(double lux) {
  if (lux >= 10000) return quern::FixedText(lux / 1000, 1) + " klux";
  return quern::FixedText(lux, lux >= 100 ? 0 : 1) + " lux";
}

}  // namespace halvo
