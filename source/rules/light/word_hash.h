// Change detection of the luma map: FNV-1a over whole 64-bit words.
#pragma once

#include <bit>
#include <cstdint>

namespace halvo {

class WordHash {
 public:
  static constexpr std::uint64_t kBasis = 0xcbf29ce484222325;
  static constexpr std::uint64_t kPrime = 0x100000001b3;

  constexpr explicit WordHash(std::uint64_t seed = kBasis) : value_(seed) {}

  constexpr void Add(std::uint64_t word) { value_ = (value_ ^ word) * kPrime; }
  // By its bits: 0 and -0 differ.
  constexpr void AddReal(double number) { Add(std::bit_cast<std::uint64_t>(number)); }
  constexpr std::uint64_t Value() const { return value_; }

 private:
  std::uint64_t value_;
};

}  // namespace halvo
