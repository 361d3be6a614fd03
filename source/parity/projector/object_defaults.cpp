/*
 * Reports the defaults of newly made projectors, frames, lenses and test cards, and converts
 * custom projector settings between flat JSON fields and presets. An operation is picked by name
 * from one table through CalcParityLotL15. Defaults are read from a new host object or a newly
 * filled container each time, so no call can affect the next. The flat fields hold lengths in
 * metres while the parameters hold centimetres, and the field tables drive that conversion in both
 * directions.
 */
#include <algorithm>
#include <stdexcept>

#include "host/object.h"
#include "parity/replay/lots.h"
#include "rules/model/custom_parameters.h"
#include "rules/model/custom_preset.h"
#include "rules/pictures/colour.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/projector_values.h"
#include "scene/scene_objects.h"
#include "shader/test_pattern_parameters.h"

namespace halvo::parity {
namespace {

// Ties a JSON key to a member of ProjectorParameters through a pointer to member, so that one row
// serves both for writing and for reading.
struct Field {
  std::string_view key;
  double ProjectorParameters::*value;
  bool is_length = false;  // metres outside, centimetres inside
};

// A row added here is at once written by FieldsToJson and accepted by ReadField. The third value
// has to be set for a length, or it would pass unscaled both ways: a body_width of 0.4 outside
// must be 40 inside. Ratios, shifts, angles and the lens centre are left unscaled.
constexpr Field kFields[] = {
    {"body_width", &ProjectorParameters::body_width, true},
    {"body_height", &ProjectorParameters::body_height, true},
    {"body_depth", &ProjectorParameters::body_depth, true},
    {"lens_offset_x", &ProjectorParameters::lens_offset_x, true},
    {"lens_offset_y", &ProjectorParameters::lens_offset_y, true},
    {"lens_diameter", &ProjectorParameters::lens_diameter, true},
    {"lens_l1", &ProjectorParameters::lens_l1, true},
    {"lens_l2", &ProjectorParameters::lens_l2, true},
    {"lens_l3", &ProjectorParameters::lens_l3, true},
    {"lens_rotation_deg", &ProjectorParameters::lens_rotation},
    {"lumens", &ProjectorParameters::lumens},
    {"throw_ratio_min", &ProjectorParameters::throw_ratio_min},
    {"throw_ratio_max", &ProjectorParameters::throw_ratio_max},
    {"shift_up", &ProjectorParameters::shift_up},
    {"shift_down", &ProjectorParameters::shift_down},
    {"shift_left", &ProjectorParameters::shift_left},
    {"shift_right", &ProjectorParameters::shift_right},
    {"center_lens_x", &ProjectorParameters::optical_centre_x},
    {"center_lens_y", &ProjectorParameters::optical_centre_y},
    {"frame_width", &ProjectorParameters::frame_width, true},
    {"frame_height", &ProjectorParameters::frame_height, true},
    {"frame_depth", &ProjectorParameters::frame_depth, true},
    {"frame_tube_diameter", &ProjectorParameters::frame_tube, true},
};

// Whole numbers have a table of their own because a pointer to a double member can't point to an
// integer one. They are never scaled.
struct WholeField {
  std::string_view key;
  std::int32_t ProjectorParameters::*value;
};

constexpr WholeField kWholeFields[] = {
    {"lens_type", &ProjectorParameters::lens_type},
    {"matrix_h", &ProjectorParameters::matrix_h},
    {"matrix_v", &ProjectorParameters::matrix_v},
};

json FieldsToJson(const ProjectorParameters& p) {
  // The segment counts aren't part of the projector's parameters, so they come from a new lens
  // generator, or are 0 if none can be made. The name plate is always reported as true.
  const auto lens = host::NewObject(kLensGeneratorType);
  json fields{{"lens_segments", lens ? lens->Data().GetInt(lens_param::kSegments) : 0},
              {"lens_bend_segments", lens ? lens->Data().GetInt(lens_param::kBendSegments) : 0},
              {"name_plate", true},
              {"frame_enabled", FrameChoiceOf(p) == kCustomFrameChoice}};
  // The tables add their keys to the ones set above. A row that used one of those keys would
  // overwrite its value.
  for (const Field& field : kFields) {
    fields[std::string(field.key)] = field.is_length ? p.*field.value * 0.01 : p.*field.value;
  }
  for (const WholeField& field : kWholeFields) fields[std::string(field.key)] = p.*field.value;
  return fields;
}

void ReadField(const std::string& key, const json& value, ProjectorParameters& p) {
  // The tables are searched first, lengths being turned from metres into centimetres, so 0.05 is
  // stored as 5. A value of the wrong type throws instead of being taken as 0.
  if (const auto* field = std::ranges::find(kFields, key, &Field::key); field != std::end(kFields)) {
    p.*field->value = field->is_length ? value.get<double>() * 100 : value.get<double>();
  } else if (const auto* whole = std::ranges::find(kWholeFields, key, &WholeField::key);
             whole != std::end(kWholeFields)) {
    p.*whole->value = ToInteger(value);
  } else if (key == "frame_enabled") {
    // Switching the frame on selects the custom frame, and switching it off stores choice 0.
    // FieldsToJson reads the state back through FrameChoiceOf and not from this member.
    p.frame_choice = value.get<bool>() ? kCustomFrameChoice : 0;
  } else if (key != "lens_segments" && key != "lens_bend_segments" && key != "name_plate") {
    // The three keys in the condition above are written by FieldsToJson but have no place in the
    // parameters, so they are skipped. This lets its output be fed back in unchanged. Any other
    // unknown key is refused, so a misspelt field can't pass unnoticed.
    throw std::runtime_error("no Custom field " + key);
  }
}

// Numbers are written in the units that the preset holds, without the scaling that FieldsToJson
// does.
json PresetToJson(const CustomProjectorPreset& preset) {
  return {{"name", preset.name},
          {"body",
           {{"width", preset.body.width},
            {"height", preset.body.height},
            {"depth", preset.body.depth},
            {"lens_offset_x", preset.body.lens_offset_x},
            {"lens_offset_y", preset.body.lens_offset_y}}},
          {"lens",
           {{"type", preset.lens.type},
            {"diameter", preset.lens.diameter},
            {"l1", preset.lens.l1},
            {"l2", preset.lens.l2},
            {"l3", preset.lens.l3},
            {"rotation_deg", preset.lens.rotation_deg}}},
          {"matrix_width", preset.matrix_width},
          {"matrix_height", preset.matrix_height},
          {"lumens", preset.lumens},
          {"shift_up", preset.shift_up},
          {"shift_down", preset.shift_down},
          {"shift_left", preset.shift_left},
          {"shift_right", preset.shift_right},
          {"throw_ratio_min", preset.throw_ratio_min},
          {"throw_ratio_max", preset.throw_ratio_max},
          {"frame",
           {{"enabled", preset.frame_enabled},
            {"width", preset.frame.width},
            {"height", preset.frame.height},
            {"depth", preset.frame.depth},
            {"tube_diameter", preset.frame.tube_diameter}}}};
}

// The starting point for the conversions in both directions: whatever the input doesn't set keeps
// the value of a new projector. Failing to make one throws, so a caller never works on parameters
// that weren't read.
ProjectorParameters NewCustomProjector() {
  const auto projector = host::NewObject(kCustomProjectorType);
  if (!projector) throw std::runtime_error("cannot allocate a projector");
  return ReadParameters(projector->Data());
}

json CustomProjectorDefaults(const json&) {
  return {{"fields", FieldsToJson(NewCustomProjector())}};
}

// Fields may be given in part. An empty or null "fields" leaves the loop without a step and gives
// the preset of an unchanged projector.
json FieldsToCustomPreset(const json& input) {
  ProjectorParameters p = NewCustomProjector();
  const json& fields = input.at("fields");
  // Only an object's members have keys: of anything else the iterator refuses them.
  for (auto field = fields.begin(); field != fields.end(); ++field) ReadField(field.key(), *field, p);
  return {{"preset", PresetToJson(CustomPresetOf(p, input.at("name").get<std::string>()))}};
}

json CustomPresetToFields(const json& input) {
  ProjectorParameters p = NewCustomProjector();
  CustomProjectorPreset preset;
  // "json" is a string that holds the preset as text, not a nested object. Text that the parser
  // refuses gives a null result and not an exception, so a case can expect null for it.
  if (!ParseCustomProjectorPreset(input.at("json").get<std::string>(), preset)) return nullptr;
  ApplyCustomPreset(p, preset);
  return {{"fields", FieldsToJson(p)}};
}

// The parameters are returned by value, so callers don't have to keep the object itself.
host::Container ParametersOfNew(std::int32_t type) {
  const auto object = host::NewObject(type);
  if (!object) throw std::runtime_error("cannot allocate object " + std::to_string(type));
  return object->Data();
}

// Writes the defaults into an empty container and reads them back with the ordinary reader, so
// what is reported has passed through both. No host object is needed.
TestPatternSettings NewTestCard() {
  host::Container card;
  WriteTestPatternDefaults(card);
  return ReadTestPatternParameters(card);
}

json FrameDefaults(const json&) {
  const host::Container frame = ParametersOfNew(kFrameObjectType);
  return {{"width", frame.GetReal(frame_param::kWidth) * 0.01},
          {"height", frame.GetReal(frame_param::kHeight) * 0.01},
          {"depth", frame.GetReal(frame_param::kDepth) * 0.01},
          {"thickness", frame.GetReal(frame_param::kTube) * 0.01}};
}

// The lengths are turned into metres, while the type and the segment counts are whole numbers and
// stay as they are. The rotation isn't read from the generator: it is fixed at 0.
json LensDefaults(const json&) {
  const host::Container lens = ParametersOfNew(kLensGeneratorType);
  return {{"lens",
           {{"type", lens.GetInt(lens_param::kType)},
            {"diameter", lens.GetReal(lens_param::kDiameter) * 0.01},
            {"l1", lens.GetReal(lens_param::kL1) * 0.01},
            {"l2", lens.GetReal(lens_param::kL2) * 0.01},
            {"l3", lens.GetReal(lens_param::kL3) * 0.01},
            {"rotation_deg", 0.0}}},
          {"segments", lens.GetInt(lens_param::kSegments)},
          {"bend_segments", lens.GetInt(lens_param::kBendSegments)}};
}

json HeightOfFreeText(const json& input) {
  const std::int32_t i = Integer(input, "i");
  // The index is checked before it is used on the array: 0, 1 and 2 pass, while -1 and 3 throw.
  if (i < 0 || i > 2) throw std::runtime_error("no custom text " + std::to_string(i));
  return {{"value", NewTestCard().custom_texts[i].y}};
}

// The pointer to member chooses which coordinate is read, so x and y share this function. The
// values come from one card, in the order of the pictures.
json OfEveryPicture(double ImageSlot::*field) {
  const TestPatternSettings card = NewTestCard();
  return {{"value", {card.images[0].*field, card.images[1].*field, card.images[2].*field}}};
}

// The lambdas that return a braced list name json as their return type, because a type can't be
// deduced from braces. Those that pass on the result of OfEveryPicture don't need it.
constexpr Operation kOperations[] = {
    {"SafeFileStem",
     [](const json& input) -> json {
       return {{"text", SanitizeFileName(input.at("name").get<std::string>())}};
     }},
    {"SRGBToLinear",
     [](const json& input) -> json {
       return {{"value", SRGBToLinear(Number(input, "c"))}};
     }},
    {"SRGBToLinearExact",
     [](const json& input) -> json {
       return {{"value", SRGBToLinearExact(Number(input, "c"))}};
     }},
    {"DefaultCustomTextY", HeightOfFreeText},
    {"FrameObjectDefaults", FrameDefaults},
    {"ProceduralLensDefaults", LensDefaults},
    {"kDefCustomTextX",
     [](const json&) -> json {
       // Reads the first text alone, without an index, unlike DefaultCustomTextY.
       return {{"value", NewTestCard().custom_texts[0].x}};
     }},
    {"kDefImageX", [](const json&) { return OfEveryPicture(&ImageSlot::x); }},
    {"kDefImageY", [](const json&) { return OfEveryPicture(&ImageSlot::y); }},
    {"CustomProjectorDefaults", CustomProjectorDefaults},
    {"FieldsToCustomPreset", FieldsToCustomPreset},
    {"CustomPresetToFields", CustomPresetToFields},
    {"ImageAspect",
     [](const json& input) -> json {
       // "h" gives the width and "v" the height. Swapping the keys would turn the ratio over.
       const auto [width, height] = InOrder(Integer, input, "h", "v");
       return {{"value", MatrixAspect(width, height)}};
     }},
    {"kDefaultMatrixH",
     [](const json&) -> json {
       return {{"value", NewCustomProjector().matrix_h}};
     }},
    {"kDefaultMatrixV",
     [](const json&) -> json {
       return {{"value", NewCustomProjector().matrix_v}};
     }},
};

}  // namespace

json CalcParityLotL15(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "generator: no L15 function ");
}

}  // namespace halvo::parity
