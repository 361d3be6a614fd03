// Figures as users read them.
#pragma once

#include <cstdint>
#include <string>

namespace halvo {

namespace number_style {
constexpr std::int32_t kTick = 0;     // 2 decimals below 10, 1 below 100, then none
constexpr std::int32_t kCompact = 1;  // the same below 1 and 10
constexpr std::int32_t kField = 2;    // always 3
constexpr std::int32_t kFixed = 3;    // the given precision
}  // namespace number_style

// Trimmed, the given precision loses the zeros at its end but for the first.
std::string FormatAdaptiveDecimals(std::int32_t style, std::int32_t precision, bool trim_zeros, double value);

// Without decimals, digits in threes: "1 250 000".
std::string FormatGroupedNumber(double value);

// "12.3 klux", "250 lux", "99.9 lux".
std::string FormatLuxText(double lux);

}  // namespace halvo
