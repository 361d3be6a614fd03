// Bytes as hexadecimal digits.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quern {

// Two digits for each byte, lower case.
std::string HexText(std::span<const std::uint8_t> bytes);

// Nothing when the text has anything else than pairs of digits.
std::optional<std::vector<std::uint8_t>> ParseHex(std::string_view text);

}  // namespace quern
