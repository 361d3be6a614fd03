#include "rules/manager/light_budget.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

TEST(LightBudgetTest, GoesToThoseSelectedLast) {
  const std::vector<LightClaim> claims{{5, 2}, {4, 2}, {3, 1}, {0, 1}};
  const std::pair<int, std::vector<bool>> cases[] = {
      {3, {true, false, true, false}},  // the second doesn't fit into what the first leaves
      {2, {true, false, false, false}},  {9, {true, true, true, false}},  // never selected
      {0, {false, false, false, false}}, {-1, {false, false, false, false}},
  };
  for (const auto& [budget, keeps] : cases) EXPECT_EQ(KeepLightsWithin(claims, budget), keeps) << budget;
}

}  // namespace
}  // namespace halvo
