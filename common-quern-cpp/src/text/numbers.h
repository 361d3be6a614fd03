// Numbers in texts, always with a decimal point, whatever the locale of the process.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace quern {

struct LeadingNumber {
  double value = 0;
  std::size_t length = 0;  // of the characters that were read, blanks in front included
};

// The decimal number that a text begins with, after blanks and an optional sign; nothing when there is none.
// A number beyond the range of a double reads as infinity, one too small as 0.
std::optional<LeadingNumber> ReadLeadingNumber(std::string_view text);

// Takes the whole number that a text begins with, after blanks and an optional sign, off the text. Nothing,
// with the text as it was, when there is none or when it doesn't fit.
std::optional<std::int32_t> TakeInteger(std::string_view& text);

// As printf's "%.*f".
std::string FixedText(double value, int decimals);

// As printf's "%.*g".
std::string GeneralText(double value, int digits);

}  // namespace quern
