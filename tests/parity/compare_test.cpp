/*
 * Checks how a replayed JSON value is compared with the expected one: each departure becomes a
 * line that starts with its path, and extra members in the result are no departure. The same
 * Comparison can be handed to several calls and keeps the largest numeric error of them all.
 */
#include "parity/toolkit/compare.h"

#include <gtest/gtest.h>

#include <limits>
#include <nlohmann/json.hpp>

namespace halvo::parity {
namespace {

using nlohmann::json;

constexpr double kNan = std::numeric_limits<double>::quiet_NaN();

TEST(CompareParityJson, FindsEveryDifference) {
  struct Case {
    json got;
    json expected;
    std::vector<std::string> diffs;
    Tolerance tolerance{};
  };
  // The tolerance {0, 0.01} is relative: 1 % of 200 is 2, so -202 passes and -202.001 does not.
  // NaN is printed as null, yet differs from a real null.
  const Case cases[] = {
      {1, 1.0, {}},
      {"1", 1, {": number expected, got \"1\""}},
      {100.0000005, 100, {}},
      {100.00001, 100, {": 100.00001 instead of 100"}},
      {-202, -200, {}, {0, 0.01}},
      {-202.001, -200, {": -202.001 instead of -200"}, {0, 0.01}},
      {kNan, 1, {": null instead of 1"}},
      {kNan, nullptr, {": null instead of null"}},
      {nullptr, nullptr, {}},
      {{{"a", 1}, {"b", 2}}, {{"a", 1}}, {}},
      {{{"a", 1}}, {{"a", 1}, {"b", 2}}, {"b: missing"}},
      {json::array(), json::object(), {": object expected, got []"}},
      {{1, 2, 3}, {1, 2}, {": [1,2,3] instead of [1,2]"}},
      {1, true, {": 1 instead of true"}},
      {"x ", "x", {R"(: "x " instead of "x")"}},
      {json::parse(R"({"m": [[1, {"x": 2}], 3]})"),
       json::parse(R"({"m": [[1, {"x": 4, "y": 5}], 6]})"),
       {"m[0][1].x: 2 instead of 4", "m[0][1].y: missing", "m[1]: 3 instead of 6"}},
      {"\xff", "x", {": \"\xef\xbf\xbd\" instead of \"x\""}},
  };
  for (const Case& c : cases) {
    Comparison comparison;
    CompareParityJson(c.got, c.expected, "", c.tolerance, comparison);
    EXPECT_EQ(comparison.diffs, c.diffs);
  }
}

TEST(CompareParityJson, KeepsTheLargestErrorOfAllNumbers) {
  Comparison comparison;
  // The errors are 0.25, 0.5 and 0. They are recorded even though the tolerance of 1 accepts them,
  // and NaN counts as infinite.
  CompareParityJson({1.25, 3, 7}, {1, 3.5, 7}, "", {1, 0}, comparison);
  EXPECT_EQ(comparison.max_error, 0.5);
  CompareParityJson(kNan, 0, "", {}, comparison);
  EXPECT_EQ(comparison.max_error, std::numeric_limits<double>::infinity());
}

}  // namespace
}  // namespace halvo::parity
