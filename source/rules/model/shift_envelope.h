// The outline inside which the image of a projector may move, as edits and drawings use it.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "rules/projector/optics_input.h"

namespace halvo {

struct ShiftEnvelope {
  Polygon2 outline;  // image widths; empty when it isn't known, and nothing limits the shift then
  std::vector<std::pair<std::int32_t, std::int32_t>> edges;  // positions in the outline
  double scale = 0;
  double aspect = 0.5625;  // height over width

  friend bool operator==(const ShiftEnvelope&, const ShiftEnvelope&) = default;
};

ShiftEnvelope ShiftEnvelopeOf(const ProjectorParameters& p, const ProjectorSpec* spec);

}  // namespace halvo
