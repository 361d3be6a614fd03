// Keys that tell whether anything changed since the last look. A key is only ever compared with its own
// earlier value.
#pragma once

#include <bit>
#include <cstdint>

#include "host/math.h"

namespace halvo {

class ChangeKey {
 public:
  constexpr ChangeKey& Add(std::uint64_t value) {
    key_ = (key_ ^ value) * 0x9E3779B97F4A7C15 + 1;
    key_ ^= key_ >> 32;  // a product carries nothing down, and most numbers differ in their high bits
    return *this;
  }
  ChangeKey& Add(double value) { return Add(std::bit_cast<std::uint64_t>(value)); }
  ChangeKey& Add(const host::Vector& v) { return Add(v.x).Add(v.y).Add(v.z); }
  ChangeKey& Add(const host::Matrix& m) { return Add(m.off).Add(m.v1).Add(m.v2).Add(m.v3); }

  constexpr std::uint64_t Value() const { return key_; }

 private:
  std::uint64_t key_ = 0x14650FB0739D0383;
};

}  // namespace halvo
