// Between the scene (centimetres, Y up) and the engine (metres, Z up): y and z change places.
#pragma once

#include "engine/beam/beam_frame.h"
#include "engine/geometry/pose.h"

namespace halvo {

constexpr Vector3D SwapYAndZ(const Vector3D& v) {
  return {v.x, v.z, v.y};
}
constexpr Vector3D PointToEngine(const Vector3D& cm) {
  return SwapYAndZ(cm) * 0.01;
}
constexpr Vector3D PointToScene(const Vector3D& m) {
  return SwapYAndZ(m) * 100;
}

inline Matrix4x4 SceneToEngineFrame(const Pose& frame) {
  return Matrix4x4::FromFrame(PointToEngine(frame.off), SwapYAndZ(frame.v1), SwapYAndZ(frame.v2),
                              SwapYAndZ(frame.v3));
}
inline Pose EngineToSceneRotation(const Matrix4x4& frame) {
  return {{}, SwapYAndZ(frame.AxisX()), SwapYAndZ(frame.AxisY()), SwapYAndZ(frame.AxisZ())};
}
inline Pose EngineToSceneFrame(const Matrix4x4& frame) {
  Pose pose = EngineToSceneRotation(frame);
  pose.off = PointToScene(frame.Translation());
  return pose;
}

// Its beam leaves along -Z.
constexpr Pose SceneFrameOfBeam(const BeamFrame& beam, const Vector3D& origin_cm = {}) {
  return {origin_cm, -SwapYAndZ(beam.right), SwapYAndZ(beam.up), -SwapYAndZ(beam.forward)};
}

}  // namespace halvo
