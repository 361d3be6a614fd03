#include "scene/change_key.h"

#include <gtest/gtest.h>

#include <unordered_map>

namespace halvo {
namespace {

// Round numbers differ in their highest bits alone, and a changed sign is the very highest.
TEST(ChangeKey, TellsRoundNumbersApart) {
  const double numbers[] = {0, 0.25, -0.25, 0.5, -0.5, 1, -1, 2, -2, 4, -4, 100, -100};
  std::unordered_map<std::uint64_t, host::Vector> seen;
  for (const double x : numbers) {
    for (const double y : numbers) {
      for (const double z : numbers) {
        const host::Vector v(x, y, z);
        const auto [former, is_new] = seen.emplace(ChangeKey().Add(v).Value(), v);
        EXPECT_TRUE(is_new) << x << ' ' << y << ' ' << z << " is like " << former->second.x << ' '
                            << former->second.y << ' ' << former->second.z;
      }
    }
  }
}

}  // namespace
}  // namespace halvo
