#include "projectordatabase/models/preset_json.h"

#include "projectordatabase/models/json_values.h"

namespace quern {
namespace {

// The parser refuses numbers beyond the range of a double, so every number is finite.
bool ReadNumber(const PresetSection& section, const char* key, const char* otherwise, double& number) {
  const nlohmann::json* value = PresetMember(section.object, key);
  if (!value) return false;
  if (!value->is_number()) throw PresetRefused{section.name + "." + key + otherwise};
  number = value->get<double>();
  return true;
}

}  // namespace

nlohmann::json ParsePresetObject(std::string_view text) {
  nlohmann::json document = nlohmann::json::parse(text, nullptr, false);
  if (!document.is_object()) throw PresetRefused{"not a JSON object"};
  return document;
}

const nlohmann::json* PresetMember(const nlohmann::json& object, const char* key) {
  const nlohmann::json* value = JsonMember(&object, key);
  return value && !value->is_null() ? value : nullptr;
}

void CheckPresetFrame(const nlohmann::json& document) {
  constexpr std::uint64_t kNewestVersion = 1;
  if (const nlohmann::json* version = PresetMember(document, "version")) {
    if (!version->is_number_integer()) throw PresetRefused{"\"version\" must be an integer"};
    if (version->is_number_unsigned() && version->get<std::uint64_t>() > kNewestVersion) {
      throw PresetRefused{"preset version " + version->dump() + " is newer than this build understands (" +
                          std::to_string(kNewestVersion) + ")"};
    }
  }
  const nlohmann::json* units = PresetMember(document, "units");
  if (units && *units != "m") throw PresetRefused{"\"units\" must be \"m\" (lengths are metres)"};
}

void PresetSection::ReadPositive(const char* key, double& number) const {
  if (ReadNumber(*this, key, not_a_number, number) && !(number > 0)) {
    throw PresetRefused{name + "." + key + " must be > 0.000000"};
  }
}

void PresetSection::ReadNonNegative(const char* key, double& number) const {
  if (ReadNumber(*this, key, not_a_number, number) && number < 0) {
    throw PresetRefused{name + "." + key + " must be >= 0.000000"};
  }
}

void PresetSection::ReadFinite(const char* key, double& number) const {
  ReadNumber(*this, key, " must be a finite number", number);
}

std::int32_t ReadPresetLensType(const nlohmann::json& lens, std::int32_t absent) {
  const nlohmann::json* type = PresetMember(lens, "type");
  if (!type) return absent;
  for (std::size_t i = 0; i < kPresetLensTypes.size(); ++i) {
    if (*type == kPresetLensTypes[i]) return static_cast<std::int32_t>(i);
  }
  throw PresetRefused{"lens.type must be \"straight\", \"bent90\" or \"bent180\""};
}

}  // namespace quern
