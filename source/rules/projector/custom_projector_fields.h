// A projector that the user describes, in place of a model of the catalogue. Lengths in metres.
#pragma once

#include <cstdint>

#include "rules/projector/shapes.h"

namespace halvo {

struct CustomProjectorFields {
  BodyShape body;
  LensShape lens{.diameter = 0.16, .l1 = 0.15};
  std::int32_t matrix_h = 1920;
  std::int32_t matrix_v = 1080;
  double lumens = 5000;
  double throw_ratio_min = 0.8;
  double throw_ratio_max = 1.5;
  // Twice the travel of the image's centre, in image heights or widths; above 10 it is a percentage.
  double shift_up = 1.0;
  double shift_down = 1.0;
  double shift_left = 0.5;
  double shift_right = 0.5;
  double optical_centre_x = 0;
  double optical_centre_y = 0;
  bool frame_enabled = false;
  FrameShape frame{.width = 0.36, .height = 0.24, .depth = 0.06, .tube_diameter = 0.03};

  friend bool operator==(const CustomProjectorFields&, const CustomProjectorFields&) = default;
};

// Height over width of an image of so many pixels; 16:9 for an unusable matrix.
constexpr double MatrixAspect(std::int32_t horizontal, std::int32_t vertical) {
  if (horizontal <= 0 || vertical <= 0) return 0.5625;
  return static_cast<double>(vertical) / horizontal;
}

}  // namespace halvo
