// The resolved stack of one projector, in centimetres.
#pragma once

#include <string>

#include "engine/stack/projector_spec.h"
#include "engine/stack/stack_spacing.h"

namespace halvo {

struct StackLayout : StackGrid, StackTraits {
  double cross_pitch_min = 0;  // the width of one machine in the stack
  std::string frame_label;
};

// What a projector's own parameters say about its stack; lengths in centimetres.
struct StackSettings {
  bool custom_projector = false;
  bool stacking = false;
  std::int32_t units = 0;
  std::int32_t units_cross = 0;
  double typed_pitch = 0;
  double extra_gap = 0;
  std::int32_t frame_choice = 0;  // with the older custom-frame switch taken into account
  double custom_frame_width = 0;
  double custom_frame_height = 0;
  double custom_body_width = 0;
  double custom_body_height = 0;
};

// The record may be missing; a custom projector's isn't looked at.
StackLayout ResolveStackLayout(const StackSettings& settings, const ProjectorSpec* spec);

// The image circle of a database projector's lens; not usable when it is unknown.
ImageCircle ImageCircleOfSpec(const ProjectorSpec* spec);

}  // namespace halvo
