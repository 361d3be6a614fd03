#include "parity/toolkit/operations.h"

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

}  // namespace halvo::parity
