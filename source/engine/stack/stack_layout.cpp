/*
 * Translates a projector's settings and database record into the inputs of ResolveStackSpacing,
 * and its result back into centimetres. The spacing rules work in metres, so lengths are converted
 * once on the way in and once on the way out.
 */
#include "engine/stack/stack_layout.h"

namespace halvo {
namespace {

constexpr double kSmallestSpacing = 0.01;  // metres

StackSpacingInputs SpacingInputs(const StackSettings& settings, const ProjectorSpec* spec) {
  StackSpacingInputs in;
  in.enabled = settings.stacking;
  in.units = settings.units;
  in.units_cross = settings.units_cross;
  in.is_custom = settings.custom_projector;
  in.custom_frame_w_m = settings.custom_frame_width * 0.01;
  in.custom_frame_h_m = settings.custom_frame_height * 0.01;
  in.typed_pitch_m = settings.typed_pitch * 0.01;
  in.extra_gap_cross_m = settings.extra_gap * 0.01;
  in.frame_choice_id = settings.frame_choice;
  // Without a record the body size comes from the settings, and the database fields keep their
  // defaults.
  if (!spec) {
    in.body_w_m = settings.custom_body_width * 0.01;
    in.body_h_m = settings.custom_body_height * 0.01;
    return in;
  }

  in.has_database = true;
  // Published pitches are passed on unscaled, while the body and frame sizes beside them are
  // multiplied by 0.01.
  in.datasheet_pitch_m = spec->datasheet_pitch;
  in.datasheet_max = spec->datasheet_max;
  in.body_w_m = spec->body_size.x * 0.01;
  in.body_h_m = spec->body_size.y * 0.01;
  in.db_frame_pitch_m = spec->db_frame_pitch;
  in.db_frame_has_mesh = spec->db_frame_has_mesh;
  in.db_frame_w_m = spec->db_frame_size.x * 0.01;
  in.db_frame_h_m = spec->db_frame_size.y * 0.01;
  in.db_frame_max_table = spec->db_frame_max_table;
  in.db_frame_max_ceiling = spec->db_frame_max_ceiling;
  in.db_frame_accessory_id = spec->has_db_frame ? spec->db_frame_accessory_id : 0;
  return in;
}

}  // namespace

StackLayout ResolveStackLayout(const StackSettings& settings, const ProjectorSpec* spec) {
  const bool from_catalogue = spec && spec->projector_found && !settings.custom_projector;
  const StackSpacing spacing =
      ResolveStackSpacing(SpacingInputs(settings, from_catalogue ? spec : nullptr), kSmallestSpacing);

  // The spacing is given twice to fill both base parts, the grid and the traits; its two pitches
  // are still in metres here.
  StackLayout layout{spacing, spacing, spacing.cross_pitch_min_m * 100, {}};
  layout.pitch *= 100;
  layout.cross_pitch *= 100;
  if (layout.frame_is_custom) {
    layout.frame_label = "Custom frame";
  } else if (layout.has_frame) {
    // A frame that isn't custom is reported only for a catalogue projector, so spec can't be null
    // here.
    layout.frame_label = spec->db_frame_label;
  }
  return layout;
}

ImageCircle ImageCircleOfSpec(const ProjectorSpec* spec) {
  if (!spec || !spec->projector_found || spec->image_circle.size() < 3) return {};
  return {spec->image_circle, 1, spec->aspect_vh > 1e-6 ? spec->aspect_vh : 1};
}

}  // namespace halvo
