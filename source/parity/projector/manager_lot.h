// The projector manager's rules by name, from JSON to JSON. A missing key or a value of the wrong type raises
// the error of the JSON library, an unknown name a std::runtime_error.
#pragma once

#include <nlohmann/json_fwd.hpp>
#include <string>

namespace halvo::parity {

nlohmann::json RunManagerLotCase(const std::string& operation, const nlohmann::json& input);

}  // namespace halvo::parity
