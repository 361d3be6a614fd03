// The shapes in a preset. Its two formats name their fields alike.
#pragma once

#include "rules/parameters/shapes.h"

namespace halvo {

template <class Preset>
BodyShape BodyOfPreset(const Preset& preset) {
  return {preset.body_width, preset.body_height, preset.body_depth, preset.lens_offset_x,
          preset.lens_offset_y};
}

template <class Preset>
LensShape LensOfPreset(const Preset& preset) {
  return {.type = preset.lens_type,
          .diameter = preset.lens_diameter,
          .l1 = preset.lens_l1,
          .l2 = preset.lens_l2,
          .l3 = preset.lens_l3,
          .rotation_deg = preset.lens_rotation_deg};
}

}  // namespace halvo
