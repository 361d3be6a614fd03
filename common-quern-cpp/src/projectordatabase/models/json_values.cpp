#include "projectordatabase/models/json_values.h"

#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

#include "text/numbers.h"

namespace quern {
namespace {

template <class Integer>
Integer Truncated(double value) {
  // Both bounds are exact as doubles: the lowest integer, and one beyond the highest.
  constexpr double kLowest = static_cast<double>(std::numeric_limits<Integer>::min());
  const double whole = std::trunc(value);
  return whole >= kLowest && whole < -kLowest ? static_cast<Integer>(whole)
                                              : std::numeric_limits<Integer>::min();
}

}  // namespace

const nlohmann::json* JsonMember(const nlohmann::json* value, const char* key) {
  if (!value || !value->is_object()) return nullptr;
  const auto found = value->find(key);
  return found == value->end() ? nullptr : &*found;
}

double JsonToDouble(const nlohmann::json* value, double fallback) {
  if (!value || value->is_null()) return fallback;
  if (value->is_number()) return value->get<double>();
  if (value->is_boolean()) return value->get<bool>() ? 1 : 0;
  if (!value->is_string()) return 0;
  const auto number = ReadLeadingNumber(value->get_ref<const std::string&>());
  return number ? number->value : 0;
}

std::int32_t JsonToInt(const nlohmann::json* value, std::int32_t fallback) {
  return Truncated<std::int32_t>(JsonToDouble(value, fallback));
}

std::string JsonToText(const nlohmann::json* value, const std::string& fallback) {
  if (!value) return fallback;
  if (value->is_string()) return value->get<std::string>();
  if (value->is_number_unsigned()) return std::to_string(value->get<std::uint64_t>());
  if (value->is_number_integer()) return std::to_string(value->get<std::int64_t>());
  if (value->is_number_float()) return std::to_string(Truncated<std::int64_t>(value->get<double>()));
  return fallback;
}

}  // namespace quern
