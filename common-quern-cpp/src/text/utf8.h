// Small helpers for UTF-8 texts that are cut, compared or changed.
#pragma once

#include <array>
#include <string>
#include <string_view>

namespace quern {

// Whether a byte goes on with the character that an earlier one began.
constexpr bool ContinuesCharacter(char byte) {
  return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}

// Where the character after the one at a place begins, or the text ends.
constexpr std::size_t NextCharacter(std::string_view text, std::size_t at) {
  if (at < text.size()) ++at;
  while (at < text.size() && ContinuesCharacter(text[at])) ++at;
  return at;
}
// Where the character before a place begins.
constexpr std::size_t PreviousCharacter(std::string_view text, std::size_t at) {
  if (at > 0) --at;
  while (at > 0 && ContinuesCharacter(text[at])) --at;
  return at;
}

inline constexpr char32_t kNoCharacter = 0xFFFFFFFF;

// Reads the character at a place and moves on. An invalid byte is kNoCharacter.
constexpr char32_t ReadCharacter(std::string_view text, std::size_t& at) {
  const auto byte = [&](std::size_t index) -> unsigned {
    return index < text.size() ? static_cast<unsigned char>(text[index]) : 0;
  };
  const unsigned lead = byte(at++);
  if (lead < 0x80) return lead;
  const int more = lead >= 0xF0 && lead < 0xF5   ? 3
                   : lead >= 0xE0 && lead < 0xF0 ? 2
                   : lead >= 0xC2 && lead < 0xE0 ? 1
                                                 : 0;
  if (more == 0) return kNoCharacter;
  char32_t character = lead & (0x3Fu >> more);
  for (int i = 0; i < more; ++i) {
    const unsigned next = byte(at + static_cast<std::size_t>(i));
    if ((next & 0xC0) != 0x80) return kNoCharacter;
    character = character << 6 | (next & 0x3F);
  }
  constexpr std::array<char32_t, 4> kSmallest = {0, 0x80, 0x800, 0x10000};
  const bool is_surrogate = character >= 0xD800 && character < 0xE000;
  if (character < kSmallest[static_cast<std::size_t>(more)] || character > 0x10FFFF || is_surrogate) {
    return kNoCharacter;
  }
  at += static_cast<std::size_t>(more);
  return character;
}

// The longest beginning of at most so many bytes that doesn't cut a character.
constexpr std::string_view Utf8Prefix(std::string_view text, std::size_t bytes) {
  if (text.size() <= bytes) return text;
  while (bytes > 0 && ContinuesCharacter(text[bytes])) --bytes;
  return text.substr(0, bytes);
}

// Lower case of the letters A to Z; everything else stays.
constexpr char AsciiLower(char c) {
  return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}
inline std::string AsciiLower(std::string_view text) {
  std::string lower(text);
  for (char& c : lower) c = AsciiLower(c);
  return lower;
}

// An empty pattern is nowhere in the text.
inline std::string ReplaceAll(std::string_view text, std::string_view pattern, std::string_view replacement) {
  std::string result;
  while (!pattern.empty()) {
    const std::size_t match = text.find(pattern);
    if (match == std::string_view::npos) break;
    result.append(text.substr(0, match)).append(replacement);
    text.remove_prefix(match + pattern.size());
  }
  return result.append(text);
}

// Without blanks, tabs and line ends at both ends.
constexpr std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view kBlanks = " \t\r\n\v\f";
  const std::size_t first = text.find_first_not_of(kBlanks);
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

}  // namespace quern
