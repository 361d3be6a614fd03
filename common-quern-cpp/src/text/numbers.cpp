#include "text/numbers.h"

#include <array>
#include <charconv>
#include <limits>

namespace quern {
namespace {

std::string Print(double value, std::chars_format format, int precision) {
  std::array<char, 1100> buffer;  // the largest double has 309 digits before the point
  const auto end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), value, format, precision);
  return {buffer.data(), end.ptr};
}

// from_chars takes neither; after a plus it would take a minus. The end of the text when nothing can follow.
const char* SkipBlanksAndPlus(std::string_view text) {
  const char* const end = text.data() + text.size();
  const std::size_t blanks = text.find_first_not_of(" \t\n\v\f\r");
  if (blanks == std::string_view::npos) return end;
  const char* begin = text.data() + blanks;
  if (*begin == '+' && ++begin != end && *begin == '-') return end;
  return begin;
}

}  // namespace

std::optional<LeadingNumber> ReadLeadingNumber(std::string_view text) {
  const char* const begin = SkipBlanksAndPlus(text);
  const char* const end = text.data() + text.size();

  double value = 0;
  const auto result = std::from_chars(begin, end, value);
  if (result.ec == std::errc::invalid_argument) return std::nullopt;
  if (result.ec == std::errc::result_out_of_range) {
    // from_chars doesn't say which end of the range was left. With a mantissa of ordinary length the
    // sign of the exponent tells.
    const std::string_view digits(begin, result.ptr);
    const std::size_t exponent = digits.find_first_of("eE");
    const bool tiny = exponent != std::string_view::npos ? digits[exponent + 1] == '-'
                                                         : digits.find_first_not_of("-0.") > digits.find('.');
    value = tiny ? 0.0 : std::numeric_limits<double>::infinity();
    if (*begin == '-') value = -value;
  }
  return LeadingNumber{value, static_cast<std::size_t>(result.ptr - text.data())};
}

std::optional<std::int32_t> TakeInteger(std::string_view& text) {
  const char* const begin = SkipBlanksAndPlus(text);
  const char* const end = text.data() + text.size();
  std::int32_t value = 0;
  const auto result = std::from_chars(begin, end, value);
  if (result.ec != std::errc()) return std::nullopt;
  text.remove_prefix(static_cast<std::size_t>(result.ptr - text.data()));
  return value;
}

std::string FixedText(double value, int decimals) {
  return Print(value, std::chars_format::fixed, decimals);
}

std::string GeneralText(double value, int digits) {
  return Print(value, std::chars_format::general, digits);
}

}  // namespace quern
