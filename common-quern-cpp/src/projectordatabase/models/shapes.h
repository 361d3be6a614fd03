// The procedural shapes of a projector's body and of its lens, in metres.
#pragma once

#include <cstdint>

namespace quern {

struct BodyShape {
  double width = 0.8;
  double height = 0.4;
  double depth = 1.1;
  double lens_offset_x = 0;  // the lens mount on the front face, from its centre
  double lens_offset_y = 0;

  friend bool operator==(const BodyShape&, const BodyShape&) = default;
};

// Plain numbers, since parameters and files may hold any value.
namespace lens_type {
constexpr std::int32_t kStraight = 0;
constexpr std::int32_t kBent90 = 1;
constexpr std::int32_t kBent180 = 2;
constexpr bool IsBent(std::int32_t type) {
  return type == kBent90 || type == kBent180;
}
}  // namespace lens_type

// A straight lens uses l1, a lens bent through 90 degrees l1 and l2, one bent through 180 degrees all three.
struct LensShape {
  std::int32_t type = lens_type::kStraight;
  double diameter = 0.1;
  double l1 = 0.2;
  double l2 = 0.2;
  double l3 = 0.15;
  double rotation_deg = 0;         // about the mount
  std::int32_t segments = 24;      // around the tube
  std::int32_t bend_segments = 1;  // along each bend

  friend bool operator==(const LensShape&, const LensShape&) = default;
};

}  // namespace quern
