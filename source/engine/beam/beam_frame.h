// Where a beam points and how its picture is rolled. Engine axes, Z up.
#pragma once

#include "engine/geometry/matrix4x4.h"

namespace halvo {

struct BeamFrame {  // orthonormal, with right = forward x up
  Vector3D forward;
  Vector3D right;
  Vector3D up;

  friend bool operator==(const BeamFrame&, const BeamFrame&) = default;
};

// Leaves a zero vector as it is.
Vector3D NormalizedOrZero(const Vector3D& v);

// The up reference may be anything: a beam along it gets another one.
BeamFrame MakeBeamFrame(const Vector3D& direction, const Vector3D& up_reference, double roll);

Vector3D BeamUpReference(const Vector3D& direction);
BeamFrame BodyBeamFrame(const Vector3D& direction);

// The rotation of a body whose own projection direction shall become the frame's.
Matrix4x4 PoseFromBeam(const BeamFrame& frame, const Vector3D& body_direction);
Matrix4x4 AimBodyRotation(const Vector3D& beam, const Vector3D& up_reference, const Vector3D& body_direction,
                          double bank);

// How far a frame is rolled away from one that is level with the up reference.
double BankAngleFromFrame(const BeamFrame& actual, const Vector3D& level_up);

// What a rig remembers of its up direction, so that it doesn't flip when the beam swings through the
// vertical.
struct AimUpState {
  Vector3D edge;  // the held horizontal axis
  bool inverted = false;
  double sweep = 0;  // from the held axis to the present one
  bool valid = false;

  friend bool operator==(const AimUpState&, const AimUpState&) = default;
};

Vector3D ResolveAimUp(const Vector3D& direction, AimUpState& state);

}  // namespace halvo
