/*
 * Carries the panel's values between a projector's container and a set keyed by gadget, and lists
 * how two such sets differ. Two tables pair gadgets with parameters and fallbacks, and the type of
 * a fallback decides whether a field is handled as a whole number or a real one. Reading fills the
 * fields of both tables, whichever source the projector uses, while writing touches just the table
 * of the chosen source. The frame is told by two parameters, which reading merges into one choice
 * and writing reduces to that choice.
 */
#include "windows/configuration/config_values.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/lens/accessory_choice.h"
#include "engine/lens/custom_shift.h"
#include "rules/model/parameter_ranges.h"
#include "rules/projector/visibility_keys.h"
#include "windows/configuration/visibility_eyes.h"

namespace halvo {
namespace {

// Holds only as long as the four shift gadgets have adjoining ids, with kShiftUp lowest,
// kShiftRight highest and no other gadget between.
bool IsShift(int32_t gadget) {
  return gadget >= config::kShiftUp && gadget <= config::kShiftRight;
}

int32_t FrameChoiceOf(const host::Container& projector) {
  return ResolveStackFrameChoice(projector.GetInt(param::kFrameChoice),
                                 projector.GetBool(param::kCustomFrame));
}

// A field that a scene never filled holds zero. Only a shift may be none.
host::Value ReadField(const ConfigField& field, const host::Container& projector) {
  // The order of the tests matters. The switch is derived from the frame choice, not read from its
  // own parameter, and shifts leave before the zero test, so a shift of 0 stays 0 while a body
  // width of 0 becomes 30.
  if (field.gadget == config::kFrameSwitch) return FrameChoiceOf(projector) == kCustomFrameChoice;
  const host::Value& stored = projector.Get(field.parameter);
  const double number = host::AsReal(stored);
  if (IsShift(field.gadget)) return PercentOrFraction(number);
  if (number == 0) return field.fallback;
  if (std::holds_alternative<int32_t>(field.fallback)) return host::AsInt(stored);
  return number;
}

// Writes all the table's fields, those that the lens type hides included. The switch goes into the
// frame choice, where off means 0 and replaces whatever frame was chosen before.
void WriteCustomFields(const ConfigValues& values, host::Container& projector) {
  for (const ConfigField& field : CustomFieldTable()) {
    if (field.gadget == config::kFrameSwitch) {
      projector.Set(param::kFrameChoice, values.GetBool(field.gadget) ? kCustomFrameChoice : int32_t{0});
    } else {
      projector.Set(field.parameter, values.Get(field.gadget));
    }
  }
}

void WriteDatabaseFields(const ConfigValues& values, host::Container& projector) {
  for (const ConfigField& field : DatabaseFieldTable()) {
    const int32_t value = values.GetInt(field.gadget);
    const bool is_optional = field.gadget == config::kFrame || field.gadget == config::kAccessory;
    // For brand and model, 0 means that nothing is picked, and the projector keeps what it has.
    // For frame and accessory, 0 is a choice of its own, none, and has to be written.
    if (value != 0 || is_optional) projector.Set(field.parameter, value);
  }
}

bool Differs(const host::Value& before, const host::Value& now) {
  if (std::holds_alternative<double>(before))
    return std::abs(host::AsReal(before) - host::AsReal(now)) > 1e-6;
  return host::AsInt(before) != host::AsInt(now);
}

// A lens type going from 0 to 2 gives " int:", the gadget's id, then "[0|2]". A bool names its
// gadget alone, as its new value follows from the fact that it changed.
std::string Describe(int32_t gadget, const host::Value& before, const host::Value& now) {
  char text[128];
  if (std::holds_alternative<bool>(before)) {
    std::snprintf(text, sizeof text, " bool:%d", gadget);
  } else if (std::holds_alternative<double>(before)) {
    std::snprintf(text, sizeof text, " flt:%d[%.6f|%.6f]", gadget, host::AsReal(before), host::AsReal(now));
  } else {
    std::snprintf(text, sizeof text, " int:%d[%d|%d]", gadget, host::AsInt(before), host::AsInt(now));
  }
  return text;
}

}  // namespace

// The literals' types count: 5000.0 makes the brightness a real field with three decimals, 1920
// makes the resolution a whole number. The order here is also that of the fields in
// ListPendingEdits.
const std::vector<ConfigField>& CustomFieldTable() {
  static const std::vector<ConfigField> fields = {
      {config::kBodyWidth, param::kBodyWidth, 30.0},
      {config::kBodyHeight, param::kBodyHeight, 20.0},
      {config::kBodyDepth, param::kBodyDepth, 50.0},
      {config::kMatrixH, param::kMatrixH, 1920},
      {config::kMatrixV, param::kMatrixV, 1080},
      {config::kLumens, param::kLumens, 5000.0},
      {config::kLensType, param::kLensType, 0},
      {config::kLensDiameter, param::kLensDiameter, 16.0},
      {config::kLensL1, param::kLensL1, 15.0},
      {config::kLensL2, param::kLensL2, 10.0},
      {config::kLensL3, param::kLensL3, 10.0},
      {config::kLensRotation, param::kLensRotation, 0.0},
      {config::kLensOffsetX, param::kLensOffsetX, 0.0},
      {config::kLensOffsetY, param::kLensOffsetY, 0.0},
      {config::kOpticalCentreX, param::kOpticalCentreX, 0.0},
      {config::kOpticalCentreY, param::kOpticalCentreY, 0.0},
      {config::kShiftUp, param::kShiftUp, 1.0},
      {config::kShiftDown, param::kShiftDown, 1.0},
      {config::kShiftLeft, param::kShiftLeft, 0.5},
      {config::kShiftRight, param::kShiftRight, 0.5},
      {config::kThrowRatioMin, param::kThrowRatioMin, 0.8},
      {config::kThrowRatioMax, param::kThrowRatioMax, 1.5},
      {config::kFrameSwitch, param::kCustomFrame, false},
      {config::kFrameWidth, param::kFrameWidth, 36.0},
      {config::kFrameHeight, param::kFrameHeight, 24.0},
      {config::kFrameDepth, param::kFrameDepth, 6.0},
      {config::kFrameTube, param::kFrameTube, 3.0},
  };
  return fields;
}

// The frame combo shares its parameter, the frame choice, with the custom page's frame switch.
const std::vector<ConfigField>& DatabaseFieldTable() {
  static const std::vector<ConfigField> fields = {
      {config::kBrand, param::kBrandFilter, 0},
      {config::kModel, param::kProjectorId, 0},
      {config::kFrame, param::kFrameChoice, 0},
      {config::kAccessory, param::kAccessoryChoice, 0},
  };
  return fields;
}

// The gadget has to be one of the table's, since the result of the search is used as it comes.
const ConfigField& CustomField(int32_t gadget) {
  return *std::ranges::find(CustomFieldTable(), gadget, &ConfigField::gadget);
}

// L2 and the rotation need a bend, so types 1 and 2 have them; L3 belongs to type 2 alone. Other
// gadgets go with all types.
bool IsFieldOfLens(int32_t gadget, int32_t lens_type) {
  switch (gadget) {
    case config::kLensL2:
    case config::kLensRotation:
      return lens_type != 0;
    case config::kLensL3:
      return lens_type == 2;
    default:
      return true;
  }
}

host::NumberRange RangeOfField(const ConfigField& field) {
  host::NumberRange range;
  range.decimals = std::holds_alternative<int32_t>(field.fallback) ? 0 : 3;
  // A parameter without known limits keeps the bounds that a NumberRange starts with.
  if (const auto limits = RangeOfParameter(field.parameter)) {
    range.lowest = limits->lowest;
    range.highest = limits->highest;
  }
  return range;
}

// Puts a typed shift through the same conversion as a stored one, so that both compare alike.
// Other values pass unchanged.
host::Value TidiedFieldValue(int32_t gadget, const host::Value& value) {
  return IsShift(gadget) ? host::Value(PercentOrFraction(host::AsReal(value))) : value;
}

// Null gives the custom fields their fallbacks and reads the rest from an empty container, so the
// result has all its keys either way.
ConfigValues ReadConfigValues(const host::Container* projector) {
  const host::Container nothing;
  const host::Container& data = projector ? *projector : nothing;
  ConfigValues values;
  values.Set(config::kType, int32_t{data.GetInt(param::kSource) == 1});
  for (const ConfigField& field : CustomFieldTable()) {
    values.Set(field.gadget, projector ? ReadField(field, data) : field.fallback);
  }
  for (const ConfigField& field : DatabaseFieldTable())
    values.Set(field.gadget, data.GetInt(field.parameter));
  // Has to follow the loop, which has just put the raw frame choice here; this replaces it with
  // the one that takes the custom frame flag into account.
  values.Set(config::kFrame, FrameChoiceOf(data));
  ReadVisibility(data, values);
  return values;
}

void WriteConfigValues(const ConfigValues& values, host::Container& projector) {
  // The old source is read before the next line overwrites it.
  const bool custom = IsCustom(values), was_custom = projector.GetInt(param::kSource) == 1;
  projector.Set(param::kSource, int32_t{custom});
  if (custom) {
    WriteCustomFields(values, projector);
    // Turned off on the change to custom only, so a later Apply on a custom projector leaves the
    // user's setting alone.
    if (!was_custom) projector.Set(param::kShowThrowScale, false);
  } else {
    WriteDatabaseFields(values, projector);
  }
  projector.Set(param::kCustomFrame, false);  // the frame choice says it now
  WriteVisibility(values, projector);
}

// Lists the source first, then the eyes, then the fields of the mode that is now staged.
// Differences in the other mode's fields are left out, as WriteConfigValues would not write them.
std::vector<PendingEdit> ListPendingEdits(const ConfigValues& before, const ConfigValues& now) {
  std::vector<PendingEdit> edits;
  if (Differs(before.Get(config::kType), now.Get(config::kType))) edits.push_back({config::kType, " TYPE"});
  for (const VisibilityKey& key : kVisibilityKeys) {
    // A key that is absent counts as shown, so an absent one and a true one are no edit.
    if (before.GetBool(key.key, true) != now.GetBool(key.key, true)) {
      edits.push_back({key.key, " eye:" + std::to_string(key.key)});
    }
  }
  for (const ConfigField& field : IsCustom(now) ? CustomFieldTable() : DatabaseFieldTable()) {
    // A field that the staged lens type hides is no edit: a changed L3 is not listed while the
    // lens is straight.
    if (!IsFieldOfLens(field.gadget, now.GetInt(config::kLensType))) continue;
    const host::Value &old_value = before.Get(field.gadget), &new_value = now.Get(field.gadget);
    if (Differs(old_value, new_value)) {
      edits.push_back({field.gadget, Describe(field.gadget, old_value, new_value)});
    }
  }
  return edits;
}

}  // namespace halvo
