// Beam frames as the cases write them: "right", "up" and "forward", in the engine's axes.
#pragma once

#include "engine/beam/beam_frame.h"
#include "parity/toolkit/operations.h"

namespace halvo::parity {

inline BeamFrame BeamFrameFromJson(const json& frame) {
  const auto [right, up, forward] = InOrder(Vector, frame, "right", "up", "forward");
  return {forward, right, up};
}

inline json BeamFrameToJson(const BeamFrame& frame) {
  return {{"forward", VectorToJson(frame.forward)},
          {"right", VectorToJson(frame.right)},
          {"up", VectorToJson(frame.up)}};
}

}  // namespace halvo::parity
