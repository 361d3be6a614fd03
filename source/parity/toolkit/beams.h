// Beams as the cases write them: metres, and the engine's axes.
#pragma once

#include "engine/beam/beam_frame.h"
#include "engine/beam/projector_cone.h"
#include "parity/toolkit/operations.h"

namespace halvo::parity {

// "right", "up" and "forward".
inline BeamFrame BeamFrameFromJson(const json& frame) {
  const auto [right, up, forward] = InOrder(Vector, frame, "right", "up", "forward");
  return {forward, right, up};
}

inline json BeamFrameToJson(const BeamFrame& frame) {
  return {{"forward", VectorToJson(frame.forward)},
          {"right", VectorToJson(frame.right)},
          {"up", VectorToJson(frame.up)}};
}

// "apex" with the "right", "up" and "forward" of the beam, in the scene.
Pose ConeFrameFromJson(const json& cone);

// The same with the image and the light.
ProjectorCone ProjectorConeFromJson(const json& cone);

}  // namespace halvo::parity
