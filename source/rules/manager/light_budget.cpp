/*
 * Shares out a budget of machines among the claims, the latest selected first.
 */
#include "rules/manager/light_budget.h"

#include <algorithm>

namespace halvo {

std::vector<bool> KeepLightsWithin(std::span<const LightClaim> claims, int budget) {
  std::vector<std::size_t> latest_first;
  for (std::size_t i = 0; i < claims.size(); ++i) {
    if (claims[i].selection_stamp >= 1) latest_first.push_back(i);
  }
  // Stable, so that of equal stamps the earlier claim goes first.
  std::ranges::stable_sort(latest_first, std::ranges::greater(),
                           [&](std::size_t i) { return claims[i].selection_stamp; });

  std::vector<bool> keeps(claims.size());
  int left = budget;
  for (const std::size_t i : latest_first) {
    if (left <= 0) break;
    // A claim too large is passed over, not the end: with 5 left, claims of 3, 4 and 2 keep the
    // first and last.
    if (claims[i].machines > left) continue;
    left -= claims[i].machines;
    keeps[i] = true;
  }
  return keeps;
}

}  // namespace halvo
