/*
 * Converts between sRGB and linear light, either by the formula or from tables that are filled on
 * first use and then just read; C++ makes other threads wait while one fills them.
 */
#include "rules/pictures/colour.h"

#include <algorithm>
#include <cmath>

namespace halvo {
namespace {

template <class Table>
typename Table::value_type Nearest(const Table& table, double value) {
  const double limited = value > 0 ? std::min(value, 1.0) : 0;  // also when it is no number
  // Adding 0.5 rounds to the nearest entry: in a table of 1024, 0.5 gives 511.5 + 0.5, entry 512,
  // and 1 gives the last one, 1023.
  return table[static_cast<std::size_t>(limited * (table.size() - 1) + 0.5)];
}

}  // namespace

double SRGBToLinearExact(double value) {
  if (value <= 0) return 0;
  if (value >= 1) return 1;
  return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
}

double SRGBToLinear(double value) {
  static const auto table = [] {
    std::array<double, 1024> linear;
    for (std::size_t i = 0; i < linear.size(); ++i) linear[i] = SRGBToLinearExact(i / 1023.0);
    return linear;
  }();
  return Nearest(table, value);
}

std::uint8_t LinearToSRGBByte(double value) {
  static const auto table = [] {
    std::array<std::uint8_t, 4096> bytes;
    for (std::size_t i = 0; i < bytes.size(); ++i) {
      const double e = i / 4095.0;
      const double encoded = e <= 0.0031308 ? e * 12.92 : 1.055 * std::pow(e, 1 / 2.4) - 0.055;
      // Rounded, not cut: an encoded 0.5 gives 128.
      bytes[i] = static_cast<std::uint8_t>(std::clamp(encoded, 0.0, 1.0) * 255 + 0.5);
    }
    return bytes;
  }();
  return Nearest(table, value);
}

}  // namespace halvo
