// The host's vectors and matrices as the engine's plain values, and back.
#pragma once

#include "engine/beam/beam_frame.h"
#include "engine/beam/scene_axes.h"
#include "host/math.h"

namespace halvo {

// Same axes, same unit.
constexpr Vector3D FromHost(const host::Vector& v) {
  return {v.x, v.y, v.z};
}
constexpr host::Vector ToHost(const Vector3D& v) {
  return {v.x, v.y, v.z};
}
constexpr Pose FromHost(const host::Matrix& m) {
  return {FromHost(m.off), FromHost(m.v1), FromHost(m.v2), FromHost(m.v3)};
}
constexpr host::Matrix ToHost(const Pose& pose) {
  return {ToHost(pose.off), ToHost(pose.v1), ToHost(pose.v2), ToHost(pose.v3)};
}

// The host has Y up, beam frames and aim rules have Z up: y and z change places. The unit stays.
constexpr Vector3D ToEngineAxes(const host::Vector& v) {
  return SwapYAndZ(FromHost(v));
}
constexpr host::Vector FromEngineAxes(const Vector3D& v) {
  return ToHost(SwapYAndZ(v));
}

// For an object that looks along its +Z axis, as cameras and lights do.
constexpr host::Matrix LookAlong(const BeamFrame& frame) {
  return {{}, FromEngineAxes(frame.right), FromEngineAxes(frame.up), FromEngineAxes(frame.forward)};
}

// A rotation of the engine (PoseFromBeam) that does the same to the host's vectors.
inline host::Matrix RotationFromEngine(const Matrix4x4& rotation) {
  return {{},
          FromEngineAxes(rotation.AxisX()),
          FromEngineAxes(rotation.AxisZ()),
          FromEngineAxes(rotation.AxisY())};
}

}  // namespace halvo
