/*
 * Translates stacks between the cases and the module. One reader gathers the settings and the
 * record from which a layout can be worked out; the other takes a finished layout, and the writer
 * turns a layout back into JSON. Absent keys get defaults, so a case names only what matters to
 * it.
 */
#include "parity/toolkit/stack.h"

namespace halvo::parity {
namespace {

const char* NameOf(PitchSource source) {
  switch (source) {
    case PitchSource::kDatasheet:
      return "DATASHEET";
    case PitchSource::kTyped:
      return "TYPED";
    case PitchSource::kBodyHeight:
      return "BODY_HEIGHT";
    case PitchSource::kFrame:
      return "FRAME";
    case PitchSource::kCustomFrame:
      return "CUSTOM_FRAME";
  }
  // Reached only by a value outside the enumeration.
  return "?";
}

}  // namespace

StackCase StackCaseFromJson(const json& input) {
  StackCase result;
  StackSettings& settings = result.settings;
  settings.stacking = input.value("enabled", false);
  settings.units = IntegerOr(input, "units", 1);
  settings.units_cross = IntegerOr(input, "units_cross", 1);
  // Metres become centimetres: 0.45 is stored as 45.
  settings.typed_pitch = input.value("typed_pitch_m", 0.0) * 100;
  settings.extra_gap = input.value("extra_gap_cross_m", 0.0) * 100;

  ProjectorSpec& spec = result.spec;
  spec.projector_found = input.value("has_database", false);
  // Stays in metres, as does db_frame_pitch below, unlike the sizes of frame and body.
  spec.datasheet_pitch = input.value("datasheet_pitch_m", 0.0);
  spec.datasheet_max = IntegerOr(input, "datasheet_max", 0);
  spec.db_frame_pitch = input.value("db_frame_pitch_m", 0.0);
  spec.db_frame_has_mesh = input.value("db_frame_has_mesh", false);
  spec.db_frame_size.x = input.value("db_frame_w_m", 0.0) * 100;
  spec.db_frame_size.y = input.value("db_frame_h_m", 0.0) * 100;
  // An absent maximum of the frame is -1, so it differs from a given 0; datasheet_max makes no
  // such difference.
  spec.db_frame_max_table = IntegerOr(input, "db_frame_max_table", -1);
  spec.db_frame_max_ceiling = IntegerOr(input, "db_frame_max_ceiling", -1);
  spec.body_size.x = input.value("body_w_m", 0.0) * 100;
  spec.body_size.y = input.value("body_h_m", 0.0) * 100;
  return result;
}

StackLayout StackLayoutFromJson(const json& stack) {
  StackLayout layout;
  layout.enabled = stack.value("enabled", false);
  layout.units = IntegerOr(stack, "units", 1);
  layout.units_cross = IntegerOr(stack, "units_cross", 1);
  layout.pitch = stack.value("pitch", 0.0) * 100;
  // The case tells one cross pitch, which serves as the smallest one too.
  layout.cross_pitch = layout.cross_pitch_min = stack.value("cross_pitch", 0.0) * 100;
  return layout;
}

json StackLayoutToJson(const StackLayout& layout) {
  // This part has the keys and metres that StackLayoutFromJson reads, so it can be fed back. The
  // smallest cross pitch stands outside it and would then equal cross_pitch.
  return {{"frame",
           {{"enabled", layout.enabled},
            {"units", layout.units},
            {"units_cross", layout.units_cross},
            {"pitch", layout.pitch / 100},
            {"cross_pitch", layout.cross_pitch / 100}}},
          {"cross_pitch_min_m", layout.cross_pitch_min / 100},
          {"pitch_source", NameOf(layout.pitch_source)},
          {"model_max", layout.model_max},
          {"frame_max_table", layout.frame_max_table},
          {"frame_max_ceiling", layout.frame_max_ceiling},
          {"has_frame", layout.has_frame},
          {"frame_is_custom", layout.frame_is_custom},
          {"lumens_factor", layout.lumens_factor}};
}

}  // namespace halvo::parity
