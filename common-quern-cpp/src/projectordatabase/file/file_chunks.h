// Reads a whole file in pieces.
#pragma once

#include <cstdint>
#include <istream>
#include <span>
#include <vector>

namespace quern {

// False when the file could not be read to its end, or when the taker refused a piece.
template <class Taker>
bool ReadInChunks(std::istream& file, Taker take) {
  std::vector<std::uint8_t> buffer(64 << 10);
  while (file) {
    file.read(reinterpret_cast<char*>(buffer.data()), static_cast<std::streamsize>(buffer.size()));
    const auto count = static_cast<std::size_t>(file.gcount());
    if (count > 0 && !take(std::span(buffer.data(), count))) return false;
  }
  return !file.bad();
}

}  // namespace quern
