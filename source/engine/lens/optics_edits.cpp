/*
 * Provides small calculations for edits of optics values that work on their arguments alone and
 * keep no state. Some scale or rebuild an image's geometry, others floor or clamp input before it
 * is used. Where lengths matter, the caller passes the length scale, and OpticsLengths supplies
 * the limits in that unit.
 */
#include "engine/lens/optics_edits.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/clamped.h"
#include "engine/lens/lens_throw_windows.h"
#include "engine/lens/optics_lengths.h"

namespace halvo {
// At a fixed ratio, distance and pixel size grow with the width, and illuminance falls with its
// square. Asking for 3 mm pixels instead of 2 turns a width of 400 into 600: growth is 1.5, a
// distance of 600 becomes 900, and 900 lux become 400.
HonouredRequest HonourRequest(std::int32_t mode, double width, double distance, double pixel_size,
                              double illuminance, double requested_width, double pixel_target,
                              double illuminance_target, double length_scale) {
  HonouredRequest result;
  result.width_driven = mode != kDistanceMode;
  result.width = width;
  if (mode == kWidthMode) result.width = requested_width;
  if (mode == kPixelSizeMode && pixel_size > 0.001) result.width = width * pixel_target / pixel_size;
  if (mode == kIlluminanceMode && illuminance_target > 0.001) {
    // The square root undoes that square: four times the illuminance needs half the width.
    result.width = width * std::sqrt(illuminance / illuminance_target);
  }

  double growth = 1;
  result.pixel_size = pixel_size;
  // Too small a width can't be a divisor, so growth stays 1 and the distance stays 0.
  if (width > OpticsLengths(length_scale).minimum) {
    growth = result.width / width;
    result.distance = distance * growth;
    result.pixel_size = pixel_size * growth;
  }
  if (growth > 0.001) result.illuminance = illuminance / (growth * growth);
  return result;
}

// In distance mode the ratio is given and the width follows; otherwise the width is kept and the
// ratio follows. The flags tell the caller which one was the input.
ThrowGeometry ThrowGeometryFromDistance(std::int32_t mode, double distance, double width, double ratio,
                                        double length_scale) {
  const double shortest = OpticsLengths(length_scale).minimum;
  if (!(distance >= shortest)) return {};
  if (mode == kDistanceMode) {
    ratio = std::max(kNoRatio, ratio);
    return {distance / ratio, ratio, distance, true, false, true};
  }
  width = std::max(shortest, width);
  return {width, distance / width, 0, false, true, true};
}

DistanceStep TargetDistanceStep(bool relative, double new_distance, double current_distance,
                                double length_scale) {
  const OpticsLengths lengths(length_scale);
  DistanceStep step;
  step.distance = std::max(lengths.centimetre, new_distance);
  step.changed = std::abs(step.distance - current_distance) > lengths.step_tolerance;
  if (relative) {
    // The current distance is the divisor below, so a relative step needs one of at least the
    // minimum. Going from 500 to 400 gives 0.2.
    step.changed = step.changed && current_distance >= lengths.minimum;
    if (step.changed) step.relative_change = (current_distance - step.distance) / current_distance;
  }
  return step;
}

double FloorCalcBlockInput(std::int32_t mode, double value, double length_scale) {
  const OpticsLengths lengths(length_scale);
  switch (mode) {
    case kWidthMode:
      return std::max(lengths.width_floor, value);
    case kDistanceMode:
      return std::max(lengths.centimetre, value);
    case kPixelSizeMode:
      return std::max(0.001, value);
    case kIlluminanceMode:
      return std::max(0.1, value);
    default:
      return value;
  }
}

double FloorThrowRatioInput(double ratio) {
  // Only values not above 0 are replaced; a tiny positive ratio passes unchanged.
  return ratio > 0 ? ratio : kNoRatio;
}

void ClampThrowRangeInPlace(double& minimum, double& maximum) {
  // The minimum is settled first because the maximum is raised to it: 1.5 and 1.2 become 1.5 and
  // 1.5.
  minimum = std::max(0.01, minimum);
  maximum = std::max(minimum, maximum);
}

double ClampIntoRange(double value, double lower, double upper) {
  return Clamped(value > 0 ? value : lower, lower, upper);
}

double QuadPixelToggleStep(bool quad_pixel_on, bool toggled, std::int32_t mode, double pixel_size) {
  if (mode != kPixelSizeMode || !toggled) return pixel_size;
  // Quad pixel drive doubles the pixels across, so 1920 pixels of 2 mm and 3840 of 1 mm both make
  // 3.84 m.
  return quad_pixel_on ? pixel_size * 0.5 : pixel_size * 2;
}

double ScreenDistance(double measured_distance, double width, double ratio, double threshold) {
  return measured_distance > threshold ? measured_distance : width * ratio;
}

double ThrowDistanceForWidth(double width, double ratio, double length_scale) {
  return std::max(OpticsLengths(length_scale).minimum, width) * std::max(kNoRatio, ratio);
}

std::int32_t OpticsPixelFactor(bool database_mode, bool has_quad_pixel_drive, bool quad_pixel_on) {
  return database_mode && has_quad_pixel_drive && quad_pixel_on ? 2 : 1;
}

}  // namespace halvo
