// Lenient reading of JSON values: a number may stand as text, a text as a number.
#pragma once

#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <string>

namespace quern {

// The value of a key; null when there is none, or when the value isn't an object.
const nlohmann::json* JsonMember(const nlohmann::json* value, const char* key);

// The fallback stands for a value that is absent or null only; a text without a number in front is 0.
double JsonToDouble(const nlohmann::json* value, double fallback);

// A number read as above and cut to a whole one; the most negative integer when it doesn't fit.
std::int32_t JsonToInt(const nlohmann::json* value, std::int32_t fallback);

// Texts and numbers (cut to whole ones); the fallback for everything else.
std::string JsonToText(const nlohmann::json* value, const std::string& fallback);

}  // namespace quern
