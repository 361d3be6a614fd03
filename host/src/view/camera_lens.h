#pragma once

#include <algorithm>

#include "host/object.h"

namespace host {

// How a camera sees, in widths and heights of its film. An object that is no camera has the default lens.
struct CameraLens {
  double focal_widths = 1;
  double offset_x = 0;
  double offset_y = 0;
};

inline CameraLens LensOf(const Object& camera) {
  constexpr double kDefaultFilm = 36;  // millimetres, for the focal length as well
  if (!camera.IsA(type::kCamera)) return {};
  const Container& data = camera.Data();
  return {std::max(data.GetReal(param::kFocalLength, kDefaultFilm), 0.001) /
              std::max(data.GetReal(param::kApertureWidth, kDefaultFilm), 0.001),
          data.GetReal(param::kFilmOffsetX), data.GetReal(param::kFilmOffsetY)};
}

}  // namespace host
