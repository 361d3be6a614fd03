// The calculations of the attribute gadgets by name, from JSON to JSON. A missing key or a value of the wrong
// type raises the error of the JSON library, an unknown name a std::runtime_error.
#pragma once

#include <nlohmann/json_fwd.hpp>
#include <string>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo::parity {

// The throw-ratio scale.
nlohmann::json GadgetsLotL8(const std::string& operation, const nlohmann::json& input);

// The info sheet. The catalogue may be missing.
nlohmann::json GadgetsLotL12(const std::string& operation, const nlohmann::json& input,
                             const quern::ProjectorDatabase* catalogue);

// The calculation block.
nlohmann::json GadgetsLotL13(const std::string& operation, const nlohmann::json& input);

}  // namespace halvo::parity
