// Whether a calculation gave what a case expects.
#pragma once

#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

namespace halvo::parity {

// Of numbers; everything else must be equal.
struct Tolerance {
  double absolute = 1e-6;
  double relative = 0;  // to the expected number
};

struct Comparison {
  double max_error = 0;            // of all numbers that were compared, passed or not
  std::vector<std::string> diffs;  // each begins with the place in the document, as in "rect.corners[2].x"
};

// Only looks at what is expected: further members of an object don't matter. The path is where the two values
// stand, and empty for whole documents.
void CompareParityJson(const nlohmann::json& got, const nlohmann::json& expected, const std::string& path,
                       const Tolerance& tolerance, Comparison& comparison);

}  // namespace halvo::parity
