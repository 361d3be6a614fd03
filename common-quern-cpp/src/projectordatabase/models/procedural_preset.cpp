#include "projectordatabase/models/procedural_preset.h"

#include "projectordatabase/models/preset_json.h"

namespace quern {
namespace {

ProceduralBodyPreset ReadPreset(std::string_view text) {
  const nlohmann::json document = ParsePresetObject(text);
  const nlohmann::json* format = PresetMember(document, "format");
  if (!format || *format != kProceduralPresetFormat) {
    throw PresetRefused{"\"format\" must be \"" + std::string(kProceduralPresetFormat) + "\""};
  }
  CheckPresetFrame(document);

  ProceduralBodyPreset preset;
  const nlohmann::json* name = PresetMember(document, "name");
  if (name && name->is_string()) preset.name = name->get<std::string>();

  const auto section = [&](const char* key) {
    const nlohmann::json* object = PresetMember(document, key);
    return object && object->is_object() ? object : nullptr;
  };
  constexpr const char* kNotANumber = " must be a number";
  const nlohmann::json* kind = PresetMember(document, "kind");
  if (kind && *kind == "projector") {
    const nlohmann::json* body = section("body");
    if (!body) throw PresetRefused{"a projector preset needs a \"body\" object"};
    ReadPresetBody({*body, "body", kNotANumber}, preset);
    if (const nlohmann::json* mount = section("lensMount")) {
      ReadPresetLensMount({*mount, "lensMount", kNotANumber}, preset);
    }
  } else if (kind && *kind == "lens") {
    preset.kind = 1;
    const nlohmann::json* lens = section("lens");
    if (!lens) throw PresetRefused{"a lens preset needs a \"lens\" object"};
    ReadPresetLens({*lens, "lens", kNotANumber}, preset);
  } else {
    throw PresetRefused{"\"kind\" must be \"projector\" or \"lens\""};
  }
  return preset;
}

}  // namespace

bool ParseProceduralBodyPreset(std::string_view text, ProceduralBodyPreset& preset, std::string* error) {
  return ParsePreset(ReadPreset, text, preset, error);
}

std::string WriteProceduralBodyPreset(const ProceduralBodyPreset& preset) {
  const bool is_lens = preset.kind == 1;
  nlohmann::ordered_json document = {{"format", kProceduralPresetFormat},
                                     {"version", 1},
                                     {"kind", is_lens ? "lens" : "projector"},
                                     {"name", preset.name},
                                     {"units", "m"}};
  if (is_lens) {
    document["lens"] = PresetLensJson(preset);
  } else {
    document["body"] = PresetBodyJson(preset);
    document["lensMount"] = PresetLensMountJson(preset);
  }
  return document.dump(2);
}

}  // namespace quern
