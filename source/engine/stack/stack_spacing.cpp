/*
 * Decides the distances between stacked machines and multiplies one machine's figures up to the
 * whole rig. ResolveStackSpacing first settles which frame applies, then the pitch from the best
 * source available, and last the width. Published values are applied before the check for disabled
 * stacking, so the pitch source and frame limits are filled in even then.
 */
#include "engine/stack/stack_spacing.h"

#include <algorithm>

#include "engine/lens/accessory_choice.h"

namespace halvo {
namespace {

FrameMode FrameModeOf(const StackSpacingInputs& in, bool from_catalogue) {
  if (in.frame_choice_id < 0) return in.default_frame_mode;
  if (in.frame_choice_id == kCustomFrameChoice) return FrameMode::kCustom;
  // The record describes one frame only, so a choice of another accessory counts as no frame.
  const bool chosen = AccessoryChoiceIs(in.frame_choice_id, in.db_frame_accessory_id);
  return from_catalogue && chosen ? FrameMode::kCatalogue : FrameMode::kNone;
}

}  // namespace

StackSpacing ResolveStackSpacing(const StackSpacingInputs& in, double smallest_m) {
  const bool from_catalogue = !in.is_custom && in.has_database;
  const FrameMode frame = FrameModeOf(in, from_catalogue);
  const bool custom_frame = frame == FrameMode::kCustom;
  const bool catalogue_frame = frame == FrameMode::kCatalogue && from_catalogue;

  StackSpacing out;
  bool has_pitch = false;
  // A later call replaces an earlier one, which is how a frame's pitch wins over the datasheet's.
  // Once any call was made, the fallbacks below are skipped.
  const auto set_pitch = [&](double pitch, PitchSource source) {
    out.pitch = pitch;
    out.pitch_source = source;
    has_pitch = true;
  };

  // What is published decides, a frame before the machine itself.
  if (from_catalogue) {
    out.model_max = in.datasheet_max;
    if (in.datasheet_pitch_m > 0) set_pitch(in.datasheet_pitch_m, PitchSource::kDatasheet);
  }
  if (custom_frame) {
    out.has_frame = true;
    out.frame_is_custom = true;
    out.model_max = 0;
    // A height below the smallest spacing counts as not given, and a datasheet pitch then stays in
    // force.
    if (in.custom_frame_h_m >= smallest_m) set_pitch(in.custom_frame_h_m, PitchSource::kCustomFrame);
  } else if (catalogue_frame) {
    out.has_frame = true;
    out.frame_max_table = in.db_frame_max_table;
    out.frame_max_ceiling = in.db_frame_max_ceiling;
    out.model_max = 0;
    if (in.db_frame_pitch_m > 0) set_pitch(in.db_frame_pitch_m, PitchSource::kFrame);
  }
  out.enabled = in.enabled;
  if (!in.enabled) return out;
  out.units = std::max(in.units, 1);
  out.units_cross = std::max(in.units_cross, 1);

  // Otherwise the typed pitch, or machine on machine; never less than the frame around them.
  const bool frame_size_known = catalogue_frame && in.db_frame_has_mesh;
  if (!has_pitch) {
    if (in.typed_pitch_m >= smallest_m) {
      set_pitch(in.typed_pitch_m, PitchSource::kTyped);
    } else {
      set_pitch(std::max(smallest_m, std::max(0.0, in.body_h_m)), PitchSource::kBodyHeight);
    }
    // Raises the pitch but keeps its source: a body of 0.4 in a frame of 0.55 gives 0.55, still
    // marked as body height.
    if (frame_size_known && in.db_frame_h_m > smallest_m) out.pitch = std::max(in.db_frame_h_m, out.pitch);
  }

  double width = std::max(smallest_m, std::max(0.0, in.body_w_m));
  if (custom_frame) width = std::max(width, in.custom_frame_w_m);
  if (frame_size_known && in.db_frame_w_m > smallest_m) width = std::max(width, in.db_frame_w_m);
  out.cross_pitch_min_m = width;
  // A negative gap counts as none, so machines never overlap: a width of 0.6 and a gap of 0.1 give
  // 0.7.
  out.cross_pitch = width + std::max(0.0, in.extra_gap_cross_m);
  out.lumens_factor = static_cast<double>(StackCellCount(out));
  return out;
}

RigLoadTotals RigLoad(std::int32_t machines, double lumens, double weight_kg, double power_w,
                      double loss_percent) {
  RigLoadTotals totals;
  totals.machines = std::max(machines, 1);
  // Held within 0 to 100, so that light on the screen can't turn negative. Three machines of 20000
  // lumens with a loss of 10 give 60000, and 54000 on screen.
  totals.loss_percent = loss_percent > 0 ? std::min(loss_percent, 100.0) : 0;
  totals.lumens_published = lumens > 0;
  if (totals.lumens_published) {
    totals.rig_lumens = lumens * totals.machines;
    totals.on_screen_lumens = totals.rig_lumens * (1 - totals.loss_percent / 100);
  }
  totals.has_weight = weight_kg > 0;
  totals.has_power = power_w > 0;
  totals.load_published = totals.has_weight || totals.has_power;
  if (totals.has_weight) totals.weight_kg = weight_kg * totals.machines;
  if (totals.has_power) totals.power_w = power_w * totals.machines;
  return totals;
}

}  // namespace halvo
