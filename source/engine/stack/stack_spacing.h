// How far apart stacked machines sit, and what they add up to.
#pragma once

#include <cstdint>

#include "engine/stack/stack_grid.h"

namespace halvo {

enum class PitchSource : std::int32_t { kDatasheet, kTyped, kBodyHeight, kFrame, kCustomFrame };
enum class FrameMode : std::int32_t { kNone, kCustom, kCatalogue };

struct StackSpacingInputs {
  bool enabled = false;
  std::int32_t units = 1;
  std::int32_t units_cross = 1;
  bool is_custom = false;
  bool has_database = false;
  double datasheet_pitch_m = 0;  // 0 or less: not published
  std::int32_t datasheet_max = 0;
  FrameMode default_frame_mode = FrameMode::kNone;  // for a negative frame choice
  double custom_frame_w_m = 0;
  double custom_frame_h_m = 0;
  double db_frame_pitch_m = 0;  // 0 or less: not published
  bool db_frame_has_mesh = false;
  double db_frame_w_m = 0;
  double db_frame_h_m = 0;
  std::int32_t db_frame_max_table = -1;
  std::int32_t db_frame_max_ceiling = -1;
  double typed_pitch_m = 0;
  double body_h_m = 0;
  double body_w_m = 0;
  double extra_gap_cross_m = 0;
  std::int32_t frame_choice_id = 0;
  std::int32_t db_frame_accessory_id = 0;  // the frame that the record was resolved with; 0: none
};

// What holds for a stack beside its grid.
struct StackTraits {
  PitchSource pitch_source = PitchSource::kBodyHeight;
  std::int32_t model_max = 0;         // 0 with a frame: its own limits hold then
  std::int32_t frame_max_table = -1;  // negative when unknown
  std::int32_t frame_max_ceiling = -1;
  bool has_frame = false;
  bool frame_is_custom = false;
  double lumens_factor = 1;
};

struct StackSpacing : StackGrid, StackTraits {  // in metres
  double cross_pitch_min_m = 0;                 // without the extra gap
};

// While stacking is off the counts are 1, but the pitch may still be known.
StackSpacing ResolveStackSpacing(const StackSpacingInputs& in, double smallest_m);

struct RigLoadTotals {
  std::int32_t machines = 1;
  bool lumens_published = false;
  double rig_lumens = 0;
  double loss_percent = 0;
  double on_screen_lumens = 0;
  bool has_weight = false;
  bool has_power = false;
  bool load_published = false;
  double weight_kg = 0;
  double power_w = 0;
};

// Of one machine: lumens, weight and power, each 0 or less when not published.
RigLoadTotals RigLoad(std::int32_t machines, double lumens, double weight_kg, double power_w,
                      double loss_percent);

// A stack of several machines emits from its units, not from the rig's own node.
constexpr bool RigNodeEmits(bool multi_machine, double value) {
  return value > 0 && !multi_machine;
}

}  // namespace halvo
