/*
 * Turns one lens image into a camera on 36 mm film, a window of tangents, a slide mapping or a
 * solid angle. Shifts count in image widths and the aspect is height over width, so a vertical
 * shift is divided by the aspect wherever heights are wanted.
 */
#include "engine/geometry/image_window.h"

#include <algorithm>
#include <cmath>

namespace halvo {
CameraIntrinsics ProjectorCameraIntrinsics(const LensImage& image) {
  constexpr double kFilmWidth = 36;
  return {kFilmWidth * PositiveOr1(image.throw_ratio), kFilmWidth, image.shift_h,
          image.shift_v / PositiveOr1(image.aspect)};
}

TangentWindow ProjectorImageWindow(const LensImage& image) {
  const double throw_ratio = PositiveOr1(image.throw_ratio);
  // At distance 1 the picture is 1 / throw ratio wide: a ratio of 2 and a shift of 0.5 give 0 to
  // 0.5.
  const double h = 1 / (2 * throw_ratio);
  const double v = PositiveOr1(image.aspect) * h;
  const double x = image.shift_h / throw_ratio;
  const double y = image.shift_v / throw_ratio;
  return {x - h, x + h, y - v, y + v, h, v};
}

TangentWindow CameraCullWindow(const CameraIntrinsics& camera, double aspect, double margin) {
  const double film = camera.sensor_mm / std::max(1e-6, camera.focal_mm);
  const double h = (std::abs(camera.offset_x_widths) + 0.5 + margin) * film;
  const double v = (std::abs(camera.offset_y_heights) + 0.5 + margin) * PositiveOr1(aspect) * film;
  return {-h, h, -v, v, h, v};
}

SlideMapping ProjectorSlideMapping(const LensImage& image) {
  const double aspect = PositiveOr1(image.aspect);
  const double half = image.throw_ratio > 0 ? 1 / (2 * image.throw_ratio) : 0.5;
  return {std::max(1e-6, 2 * half), 0.5 - image.shift_h, std::max(1e-6, 2 * aspect * half),
          0.5 - image.shift_v / aspect};
}

double RectangleSolidAngle(double x0, double x1, double y0, double y1) {
  const auto corner = [](double x, double y) { return std::atan(x * y / std::sqrt(1 + x * x + y * y)); };
  // Adds and subtracts signed rectangles that start at the axis. For -1 to 1 both ways each corner
  // gives pi / 6, together 2 pi / 3, a sixth of the sphere.
  return std::abs(corner(x1, y1) - corner(x0, y1) - corner(x1, y0) + corner(x0, y0));
}

}  // namespace halvo
