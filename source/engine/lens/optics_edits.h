// Small steps of optics edits that need no lens: floors of typed values, geometry from a distance, unit
// scales. A length scale is the number of length units per metre, as in OpticsState.
#pragma once

#include <cstdint>

namespace halvo {

struct HonouredRequest {
  bool width_driven = false;
  double width = 0;
  double distance = 0;
  double pixel_size = 0;
  double illuminance = 0;
};

// The figures of an image after one of them was asked for, all others following at the same throw ratio.
HonouredRequest HonourRequest(std::int32_t mode, double width, double distance, double pixel_size,
                              double illuminance, double requested_width, double pixel_target,
                              double illuminance_target, double length_scale);

struct ThrowGeometry {
  double width = 0;
  double ratio = 0;
  double distance = 0;  // only in distance mode
  bool ratio_given = false;
  bool width_given = false;
  bool valid = false;
};

ThrowGeometry ThrowGeometryFromDistance(std::int32_t mode, double distance, double width, double ratio,
                                        double length_scale);

struct DistanceStep {
  bool changed = false;
  double distance = 0;
  double relative_change = 0;  // of the way to the target; above 0 moves the projector closer
};

DistanceStep TargetDistanceStep(bool relative, double new_distance, double current_distance,
                                double length_scale);

double FloorCalcBlockInput(std::int32_t mode, double value, double length_scale);
double FloorThrowRatioInput(double ratio);
void ClampThrowRangeInPlace(double& minimum, double& maximum);
// A value not above 0 becomes the lower bound.
double ClampIntoRange(double value, double lower, double upper);
// The pixel size that keeps the image as it is when quad pixel drive is switched.
double QuadPixelToggleStep(bool quad_pixel_on, bool toggled, std::int32_t mode, double pixel_size);
double ScreenDistance(double measured_distance, double width, double ratio, double threshold);
double ThrowDistanceForWidth(double width, double ratio, double length_scale);
std::int32_t OpticsPixelFactor(bool database_mode, bool has_quad_pixel_drive, bool quad_pixel_on);

}  // namespace halvo
