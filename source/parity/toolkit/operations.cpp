/*
 * Finds calculations by name in a lot's table and reads whole numbers with a check of their range.
 */
#include "parity/toolkit/operations.h"

#include <cmath>
#include <stdexcept>

namespace halvo::parity {

json RunOperation(std::span<const Operation> operations, const std::string& name, const json& input,
                  std::string_view unknown_text) {
  for (const Operation& operation : operations) {
    if (operation.name == name) return operation.run(input);
  }
  RefuseOperation(unknown_text, name);
}

void RefuseOperation(std::string_view unknown_text, const std::string& name) {
  throw std::runtime_error(std::string(unknown_text) + name);
}

std::int32_t ToInteger(const json& value) {
  const double number = value.is_number() ? value.get<double>() : 0;
  // Accepts -2147483648 but refuses 2147483648. What isn't a number counts as 0 here and is left
  // to the conversion below, which takes truth values and throws for texts.
  if (std::abs(number) >= 2147483648.0 && number != -2147483648.0) {
    throw std::runtime_error("a whole number has to fit into 32 bits: " + value.dump());
  }
  return value.get<std::int32_t>();
}

std::vector<std::int32_t> ToIntegers(const json& values) {
  std::vector<std::int32_t> integers;
  // The conversion to a vector throws for anything but an array.
  for (const json& value : values.get<std::vector<json>>()) integers.push_back(ToInteger(value));
  return integers;
}

}  // namespace halvo::parity
