/*
 * Builds orthonormal frames from a beam direction, an up reference and a roll, and turns them into
 * rotations for a body. AimBodyRotation first makes the beam's frame, then PoseFromBeam lays the
 * body's own frame, from BodyBeamFrame, onto it. ResolveAimUp supplies an up vector that stays
 * steady near the vertical. It reads and rewrites the caller's AimUpState, so its calls must
 * follow the beam's movement in order, with one state for each beam.
 */
#include "engine/beam/beam_frame.h"

#include <cmath>
#include <numbers>

namespace halvo {
namespace {

constexpr double kNearVertical = 0.3490658503988659;     // 20 degrees: the held axis alone decides
constexpr double kFarFromVertical = 0.6981317007977318;  // 40 degrees: the beam's own axis does

Vector3D UpFromRight(const Vector3D& right, const Vector3D& forward) {
  const Vector3D up = Cross(right, forward);
  return SquaredLength(up) > 1e-12 ? up.Normalized() : Vector3D{0, 0, 1};
}

double HorizontalAngle(const Vector3D& from, const Vector3D& to) {
  return std::atan2(from.x * to.y - from.y * to.x, from.x * to.x + from.y * to.y);
}

// The axis to hold when a beam starts near the vertical.
Vector3D FirstHeldAxis(const Vector3D& forward, const Vector3D& right, bool vertical) {
  // A vertical beam has no level right axis, so the fallback in MakeBeamFrame picks one: straight
  // up gives (0, 1, 0). A zero direction leaves nothing to cross and gets the X axis.
  if (!vertical) return right;
  const Vector3D across = Cross(forward, MakeBeamFrame(forward, {0, 0, 1}, 0).up);
  const Vector3D level{across.x, across.y, 0};
  return SquaredLength(level) > 1e-12 ? level.Normalized() : Vector3D{1, 0, 0};
}

}  // namespace

Vector3D NormalizedOrZero(const Vector3D& v) {
  return SquaredLength(v) == 0 ? v : v.Normalized();
}

BeamFrame MakeBeamFrame(const Vector3D& direction, const Vector3D& up_reference, double roll) {
  const double length = direction.Length();
  if (length < 1e-10) return {{0, -1, 0}, {-1, 0, 0}, {0, 0, 1}};
  const Vector3D forward = direction.Divide(length);
  Vector3D right = Cross(forward, up_reference);
  // Zero here means that the reference is parallel to the beam, or is itself zero. The replacement
  // axis is X unless the beam runs nearly along X, so the second cross product can't vanish too.
  if (right.Length() < 1e-6) {
    right = Cross(forward, std::abs(forward.x) < 0.9 ? Vector3D{1, 0, 0} : Vector3D{0, 0, 1});
  }
  right = right.Normalized();
  const Vector3D up = Cross(right, forward).Normalized();
  if (roll == 0) return {forward, right, up};
  const double c = std::cos(roll);
  const double s = std::sin(roll);
  // A positive roll tips right towards -up: at 90 degrees right becomes -up, and up becomes the
  // old right. BankAngleFromFrame relies on this sign.
  return {forward, right * c - up * s, up * c + right * s};
}

Vector3D BeamUpReference(const Vector3D& direction) {
  const auto& [x, y, z] = direction;
  // Both sides are squares and scale with the direction, so its length doesn't matter. Z serves
  // until the horizontal part falls to a millionth of the length.
  if (x * x + y * y > 1e-12 * (x * x + y * y + z * z)) return {0, 0, 1};
  return {0, z >= 0 ? 1.0 : -1.0, 0};
}

BeamFrame BodyBeamFrame(const Vector3D& direction) {
  return MakeBeamFrame(direction, BeamUpReference(direction), 0);
}

Matrix4x4 PoseFromBeam(const BeamFrame& frame, const Vector3D& body_direction) {
  const BeamFrame body = BodyBeamFrame(body_direction);
  const auto turned = [&](double forward, double right, double up) {
    return frame.forward * forward + frame.right * right + frame.up * up;
  };
  // Each column is the image of one body axis: its parts along the body's forward, right and up
  // are laid along the frame's. The body frame is orthonormal, so no inverse is needed.
  return Matrix4x4::FromFrame({}, turned(body.forward.x, body.right.x, body.up.x),
                              turned(body.forward.y, body.right.y, body.up.y),
                              turned(body.forward.z, body.right.z, body.up.z));
}

Matrix4x4 AimBodyRotation(const Vector3D& beam, const Vector3D& up_reference, const Vector3D& body_direction,
                          double bank) {
  return PoseFromBeam(MakeBeamFrame(beam, up_reference, bank), body_direction);
}

double BankAngleFromFrame(const BeamFrame& actual, const Vector3D& level_up) {
  const BeamFrame level = MakeBeamFrame(actual.forward, level_up, 0);
  // Undoes the roll of MakeBeamFrame: the two products are its sine and cosine, so the angle comes
  // back between -pi and pi.
  return std::atan2(-Dot(actual.right, level.up), Dot(actual.right, level.right));
}

Vector3D ResolveAimUp(const Vector3D& direction, AimUpState& state) {
  const Vector3D forward = NormalizedOrZero(direction);
  const double level = std::sqrt(forward.x * forward.x + forward.y * forward.y);
  const double from_vertical = std::atan2(level, std::abs(forward.z));
  const bool vertical = !(level > 1e-9);
  const Vector3D right = vertical ? Vector3D{} : Vector3D{forward.y / level, -forward.x / level, 0};
  // Reads the inverted flag at each call, so below it already sees the value just set.
  const auto present_axis = [&] { return state.inverted ? Vector3D{-right.x, -right.y, 0} : right; };

  if (from_vertical >= kFarFromVertical) {
    state = {present_axis(), state.inverted, 0, true};
    return UpFromRight(state.edge, forward);
  }
  if (!state.valid) state = {FirstHeldAxis(forward, right, vertical), false, 0, true};

  if (from_vertical <= kNearVertical) {
    if (!vertical) {
      // Past the vertical the level right axis turns round. With (1, 0, 0) held and a beam going
      // over from +Y to -Y, right becomes (-1, 0, 0); the flag turns it back, and up runs on to -Z
      // without a jump.
      state.inverted = state.edge.x * right.x + state.edge.y * right.y < 0;
      state.sweep = HorizontalAngle(state.edge, present_axis());
    }
    return UpFromRight(state.edge, forward);
  }

  // In between, turn smoothly from the held axis to the present one, on the side taken before.
  constexpr double kTurn = 2 * std::numbers::pi;
  const double sweep = HorizontalAngle(state.edge, present_axis());
  // Takes the full turn nearest to the last sweep: after 170 degrees, a new -175 counts as 185, so
  // the blend doesn't change sides.
  state.sweep = sweep + kTurn * std::round((state.sweep - sweep) / kTurn);
  // Reaches 1 at the upper threshold only because that is twice the lower one. At 30 degrees both
  // t and the blend are 0.5.
  const double t = (from_vertical - kNearVertical) / kNearVertical;
  const double blend = t * t * (3 - 2 * t);
  const double angle = std::atan2(state.edge.y, state.edge.x) + state.sweep * blend;
  return UpFromRight({std::cos(angle), std::sin(angle), 0}, forward);
}

}  // namespace halvo
