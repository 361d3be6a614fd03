// Which projectors keep a light of their own. The others show their slide through a camera, which costs a
// renderer less.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace halvo {

struct LightClaim {
  std::int32_t selection_stamp = 0;  // the one selected last has the highest; 0: never selected, no light
  int machines = 1;
};

// The budget counts machines. A stack that doesn't fit into what is left is passed over for the next one.
std::vector<bool> KeepLightsWithin(std::span<const LightClaim> claims, int budget);

}  // namespace halvo
