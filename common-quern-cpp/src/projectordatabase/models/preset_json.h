// What the JSON formats of presets share: their frame, their number rules and the sections of a body and its
// lens. A reader throws PresetRefused at the first fault; ParsePreset catches it.
#pragma once

#include <array>
#include <nlohmann/json.hpp>
#include <string>
#include <string_view>

#include "projectordatabase/models/angles.h"

namespace quern {

struct PresetRefused {
  std::string message;
};

// The preset stays as it is when the reader refuses the text.
template <class Preset>
bool ParsePreset(Preset (*read)(std::string_view), std::string_view text, Preset& preset,
                 std::string* error) {
  try {
    preset = read(text);
    return true;
  } catch (const PresetRefused& refused) {
    if (error) *error = refused.message;
    return false;
  }
}

// The document as an object of one of the preset formats.
nlohmann::json ParsePresetObject(std::string_view text);

// A key whose value is null counts as absent.
const nlohmann::json* PresetMember(const nlohmann::json& object, const char* key);

// Refuses a newer version, and other units than metres.
void CheckPresetFrame(const nlohmann::json& document);

// The numbers of one section. A key that is absent leaves the number as it is.
struct PresetSection {
  const nlohmann::json& object;
  std::string name;
  const char* not_a_number = " must be a finite number";  // the words for a size that isn't a number

  void ReadPositive(const char* key, double& number) const;
  void ReadNonNegative(const char* key, double& number) const;
  void ReadFinite(const char* key, double& number) const;
};

inline constexpr std::array<const char*, 3> kPresetLensTypes = {"straight", "bent90", "bent180"};
std::int32_t ReadPresetLensType(const nlohmann::json& lens, std::int32_t absent);

// The records of the formats name these fields alike.
template <class Preset>
void ReadPresetBody(const PresetSection& body, Preset& preset) {
  body.ReadPositive("width", preset.body.width);
  body.ReadPositive("height", preset.body.height);
  body.ReadPositive("depth", preset.body.depth);
}

template <class Preset>
void ReadPresetLensMount(const PresetSection& mount, Preset& preset) {
  mount.ReadFinite("offsetX", preset.body.lens_offset_x);
  mount.ReadFinite("offsetY", preset.body.lens_offset_y);
}

template <class Preset>
void ReadPresetLens(const PresetSection& lens, Preset& preset) {
  preset.lens.type = ReadPresetLensType(lens.object, preset.lens.type);
  lens.ReadPositive("diameter", preset.lens.diameter);
  lens.ReadNonNegative("l1", preset.lens.l1);
  lens.ReadNonNegative("l2", preset.lens.l2);
  lens.ReadNonNegative("l3", preset.lens.l3);
  lens.ReadFinite("rotationDeg", preset.lens.rotation_deg);
  preset.lens.rotation_deg = FullTurnDegrees(preset.lens.rotation_deg);
}

template <class Preset>
nlohmann::ordered_json PresetBodyJson(const Preset& preset) {
  return {{"width", preset.body.width}, {"height", preset.body.height}, {"depth", preset.body.depth}};
}

template <class Preset>
nlohmann::ordered_json PresetLensMountJson(const Preset& preset) {
  return {{"offsetX", preset.body.lens_offset_x}, {"offsetY", preset.body.lens_offset_y}};
}

template <class Preset>
nlohmann::ordered_json PresetLensJson(const Preset& preset) {
  const bool bent = preset.lens.type == 1 || preset.lens.type == 2;
  return {{"type", kPresetLensTypes[bent ? preset.lens.type : 0]},
          {"diameter", preset.lens.diameter},
          {"l1", preset.lens.l1},
          {"l2", preset.lens.l2},
          {"l3", preset.lens.l3},
          {"rotationDeg", preset.lens.rotation_deg}};
}

}  // namespace quern
