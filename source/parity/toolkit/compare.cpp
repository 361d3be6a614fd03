/*
 * Walks the expected document and looks up the counterpart of each value in the result.
 * Differences are collected instead of ending the walk, so one run reports them together with the
 * largest numeric error.
 */
#include "parity/toolkit/compare.h"

#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

namespace halvo::parity {
namespace {

using nlohmann::json;

// A text that isn't valid UTF-8 must not end the whole run.
std::string Compact(const json& value) {
  return value.dump(-1, ' ', false, json::error_handler_t::replace);
}

std::string InsteadOf(const std::string& path, const json& got, const json& expected) {
  return path + ": " + Compact(got) + " instead of " + Compact(expected);
}

bool NumbersMatch(double got, double expected, const Tolerance& tolerance, double& max_error) {
  const double error = std::abs(got - expected);
  // A NaN would fail the comparison below and leave max_error unchanged, so it is recorded as an
  // infinite error. The final test is false for it too.
  if (std::isnan(error)) {
    max_error = std::numeric_limits<double>::infinity();
  } else if (error > max_error) {
    max_error = error;
  }
  // With 1e-6 absolute and 0.01 relative, an expected -200 allows an error of 2.000001.
  return tolerance.absolute + tolerance.relative * std::abs(expected) >= error;
}

}  // namespace

void CompareParityJson(const json& got, const json& expected, const std::string& path,
                       const Tolerance& tolerance, Comparison& comparison) {
  if (expected.is_number()) {
    if (!got.is_number()) {
      comparison.diffs.push_back(path + ": number expected, got " + Compact(got));
    } else if (!NumbersMatch(got.get<double>(), expected.get<double>(), tolerance, comparison.max_error)) {
      comparison.diffs.push_back(InsteadOf(path, got, expected));
    }
  } else if (expected.is_object()) {
    if (!got.is_object()) {
      comparison.diffs.push_back(path + ": object expected, got " + Compact(got));
      return;
    }
    for (const auto& [key, value] : expected.items()) {
      const std::string member_path = path.empty() ? key : path + "." + key;
      const auto member = got.find(key);
      // An expected null also needs its key in the result.
      if (member == got.end()) {
        comparison.diffs.push_back(member_path + ": missing");
      } else {
        CompareParityJson(*member, value, member_path, tolerance, comparison);
      }
    }
  } else if (expected.is_array() && got.is_array() && got.size() == expected.size()) {
    for (std::size_t i = 0; i < expected.size(); ++i) {
      CompareParityJson(got[i], expected[i], path + "[" + std::to_string(i) + "]", tolerance, comparison);
    }
  } else if (got != expected) {
    // Arrays of different kind or length end up here and give one difference with both values in
    // full, not one for each element.
    comparison.diffs.push_back(InsteadOf(path, got, expected));
  }
}

}  // namespace halvo::parity
