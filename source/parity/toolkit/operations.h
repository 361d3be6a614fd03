// The form in which calculations are replayed: by name, from JSON to JSON.
#pragma once

#include <cstdint>
#include <nlohmann/json.hpp>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/texts/json_forms.h"

namespace halvo::parity {

using nlohmann::json;

// One area of the module's calculations. Every failure is an exception whose text the replay reports; an
// operation that the lot doesn't know is one.
using CalcParityLot = json (*)(const std::string& operation, const json& input);

struct Operation {
  std::string_view name;
  json (*run)(const json& input);
};

// Throws the text with the name behind it when there is no such operation.
json RunOperation(std::span<const Operation> operations, const std::string& name, const json& input,
                  std::string_view unknown_text);

[[noreturn]] void RefuseOperation(std::string_view unknown_text, const std::string& name);

// Refuses what doesn't fit: the calculations count in 32 bits, and a larger number would be cut to another
// one. A truth value is no number, but it can stand for a whole one.
std::int32_t ToInteger(const json& value);
std::vector<std::int32_t> ToIntegers(const json& values);

// Values of keys that must be there.
inline double Number(const json& input, const char* key) {
  return input.at(key).get<double>();
}
inline std::int32_t Integer(const json& input, const char* key) {
  return ToInteger(input.at(key));
}
inline std::int32_t IntegerOr(const json& input, const char* key, std::int32_t otherwise) {
  return ToInteger(input.value(key, json(otherwise)));
}
inline bool Flag(const json& input, const char* key) {
  return input.at(key).get<bool>();
}
inline std::string Text(const json& input, const char* key) {
  return input.at(key).get<std::string>();
}
inline Vector3D Vector(const json& input, const char* key) {
  return JsonToVector(input.at(key));
}

}  // namespace halvo::parity
