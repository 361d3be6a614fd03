// The picture as cameras, slides and light readers see it: tangents about the lens axis.
// A throw ratio or an aspect that isn't positive counts as 1.
#pragma once

#include "engine/geometry/projection_cone.h"

namespace halvo {

struct CameraIntrinsics {
  double focal_mm = 36;
  double sensor_mm = 36;  // width of the film
  double offset_x_widths = 0;
  double offset_y_heights = 0;
};
CameraIntrinsics ProjectorCameraIntrinsics(const LensImage& image);

struct TangentWindow {
  double x0 = 0;
  double x1 = 0;
  double y0 = 0;
  double y1 = 0;
  double tan_half_h = 0;
  double tan_half_v = 0;
};
TangentWindow ProjectorImageWindow(const LensImage& image);

// Centred on the axis, and large enough for the shifted picture and a margin in parts of the picture.
TangentWindow CameraCullWindow(const CameraIntrinsics& camera, double aspect, double margin);

struct SlideMapping {
  double norm_u = 0;
  double centre_u = 0;
  double norm_v = 0;
  double centre_v = 0;
};
SlideMapping ProjectorSlideMapping(const LensImage& image);

// Of a rectangle at distance 1, in steradians.
double RectangleSolidAngle(double x0, double x1, double y0, double y1);

}  // namespace halvo
