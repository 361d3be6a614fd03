/*
 * Writes bytes as pairs of hexadecimal digits and reads such pairs back.
 */
#include "text/hex.h"

#include <charconv>
#include <utility>

namespace quern {

std::string HexText(std::span<const std::uint8_t> bytes) {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string hex;
  hex.reserve(2 * bytes.size());
  for (const std::uint8_t byte : bytes) {
    hex += kDigits[byte >> 4];
    hex += kDigits[byte & 15];
  }
  return hex;
}

std::optional<std::vector<std::uint8_t>> ParseHex(std::string_view text) {
  std::vector<std::uint8_t> bytes;
  bytes.reserve(text.size() / 2);
  for (; text.size() >= 2; text.remove_prefix(2)) {
    std::uint8_t byte = 0;
    // Both characters must be used up: "4g" stops after one, and a sign fails too. Upper case is
    // accepted.
    if (std::from_chars(text.data(), text.data() + 2, byte, 16).ptr != text.data() + 2) return std::nullopt;
    bytes.push_back(byte);
  }
  // An odd digit is left over here and gives nothing, while an empty text gives an empty list.
  return text.empty() ? std::optional(std::move(bytes)) : std::nullopt;
}

}  // namespace quern
