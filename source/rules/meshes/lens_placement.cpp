/*
 * Limits the sizes of a box body and its lens, then derives from them where the lens sits, where
 * it ends and which way it projects. SanitizeCustomBody bounds the sizes and lengths but leaves
 * the mount offsets alone; PlaceLensOnBody holds those on the face in its own result without
 * changing the body, while ClampLensMount writes the held offsets back.
 */
#include "rules/meshes/lens_placement.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/geometry/clamped.h"
#include "projectordatabase/models/angles.h"

namespace halvo {
namespace {

constexpr double kSmallestSize = 0.01;
constexpr double kSmallestLength = 0.001;
constexpr double kBendClearance = 0.001;

// Half the space beside the lens is the furthest it may move from the middle: a face of 0.8 and a
// diameter of 0.2 leave 0.3, so an offset of 0.5 becomes 0.3. A lens wider than the face is
// centred.
double HoldOnFace(double offset, double face, double diameter) {
  const double room = std::max(0.0, (face - diameter) / 2);
  return Clamped(offset, -room, room);
}

}  // namespace

// The bound comes first in std::max, so that a value that is no number yields it.
void SanitizeCustomBody(BodyShape& body, LensShape& lens) {
  body.width = std::max(kSmallestSize, body.width);
  body.height = std::max(kSmallestSize, body.height);
  body.depth = std::max(kSmallestSize, body.depth);

  const std::int32_t given_type = lens.type;
  lens.type = std::clamp(given_type, lens_type::kStraight, lens_type::kBent180);

  const double face = std::max(kSmallestSize, std::min(body.width, body.height));
  lens.diameter = Clamped(lens.diameter, kSmallestSize, face);

  // A lens bent through 90 degrees may start its bend on the face.
  lens.l1 = std::max(given_type == lens_type::kBent90 ? 0.0 : kSmallestLength, lens.l1);
  lens.l2 = std::max(kSmallestLength, lens.l2);
  // The legs of the U lie L2 apart and must not touch: a diameter of 0.1 raises L2 to at least
  // 0.101.
  if (given_type >= lens_type::kBent180) lens.l2 = std::max(lens.diameter + kBendClearance, lens.l2);
  lens.l3 = std::max(kSmallestLength, lens.l3);
  lens.rotation_deg = quern::FullTurnDegrees(lens.rotation_deg);
}

void ClampLensMount(BodyShape& body, LensShape& lens) {
  const double width = body.width > 0 ? body.width : BodyShape{}.width;
  const double height = body.height > 0 ? body.height : BodyShape{}.height;

  const double asked = lens.diameter > 0 ? lens.diameter : LensShape{}.diameter;
  const double face = std::max(kSmallestSize, std::min(width, height));
  lens.diameter = Clamped(asked, kSmallestSize, face);

  body.lens_offset_x = HoldOnFace(body.lens_offset_x, width, lens.diameter);
  body.lens_offset_y = HoldOnFace(body.lens_offset_y, height, lens.diameter);

  if (lens.type == lens_type::kBent180) {
    const double taken = lens.diameter + std::abs(body.lens_offset_y);
    // With a diameter of 0.1 and an offset of 0.05, an L2 of 0.12 becomes 0.151.
    if (taken >= lens.l2) lens.l2 = taken + kBendClearance;
  } else if (lens.type == lens_type::kBent90) {
    lens.l1 = std::max(1e-5, lens.l1);
  }
}

LensPlacement PlaceLensOnBody(const BodyShape& body, const LensShape& lens) {
  LensPlacement placement;
  const double cx = placement.cx = HoldOnFace(body.lens_offset_x, body.width, lens.diameter);
  const double cy = placement.cy = HoldOnFace(body.lens_offset_y, body.height, lens.diameter);

  // Without a rotation the lens bends upwards.
  constexpr double kUpwards = -std::numbers::pi / 2;
  const double rotation = std::min(360.0, lens.rotation_deg);
  // A rotation of 90 gives a roll of -180 degrees, which bends the lens towards -x; a negative
  // rotation counts as none.
  const double roll = rotation > 0 ? -rotation * std::numbers::pi / 180 + kUpwards : kUpwards;
  const Vector3D bend{std::cos(roll), -std::sin(roll), 0};
  placement.roll_rad = roll;

  placement.l1_eff = lens.l1;
  switch (lens.type) {
    case lens_type::kBent90: {
      // L1 ends where the bend begins, so half the diameter leads on to the axis of the second
      // leg.
      placement.l1_eff = 0.5 * lens.diameter + lens.l1;
      const double reach = lens.diameter + lens.l2;
      placement.lens_exit = {cx + reach * bend.x, cy + reach * bend.y, placement.l1_eff};
      placement.proj_dir = bend;
      break;
    }
    case lens_type::kBent180:
      placement.lens_exit = {cx + lens.l2 * bend.x, cy + lens.l2 * bend.y, lens.l1 - lens.l3};
      placement.proj_dir = {0, 0, -1};
      break;
    default:
      placement.lens_exit = {cx, cy, lens.l1};
      placement.proj_dir = {0, 0, 1};
  }

  placement.lens_origin = {cx, cy, 0};
  // A built tube runs along -z once it is a MeshData, hence the flipped z axis; y is chosen to
  // keep the frame right-handed.
  placement.lens_axis_x = bend;
  placement.lens_axis_y = {-std::sin(roll), -std::cos(roll), 0};
  placement.lens_axis_z = {0, 0, -1};
  return placement;
}

}  // namespace halvo
