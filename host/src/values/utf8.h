// Where characters begin and end in a UTF-8 text. The host is replaced as a whole, so it has its own.
#pragma once

#include <string_view>

namespace host {

constexpr bool ContinuesCharacter(char byte) {
  return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}

// Where the character after the one at a place begins, or the text ends.
constexpr size_t NextCharacter(std::string_view text, size_t at) {
  if (at < text.size()) ++at;
  while (at < text.size() && ContinuesCharacter(text[at])) ++at;
  return at;
}
// Where the character before a place begins.
constexpr size_t PreviousCharacter(std::string_view text, size_t at) {
  if (at > 0) --at;
  while (at > 0 && ContinuesCharacter(text[at])) --at;
  return at;
}

}  // namespace host
