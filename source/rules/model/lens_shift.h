// How far the lens shift of a projector may go, and how users see and type it.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "rules/projector/optics_input.h"

namespace halvo {

// The outline inside which the image may move, as edits and drawings use it.
struct ShiftEnvelope {
  Polygon2 outline;  // image widths; empty when it isn't known, and nothing limits the shift then
  std::vector<std::pair<std::int32_t, std::int32_t>> edges;  // positions in the outline
  double scale = 0;
  double aspect = 0.5625;  // height over width

  friend bool operator==(const ShiftEnvelope&, const ShiftEnvelope&) = default;
};

ShiftEnvelope ShiftEnvelopeOf(const ProjectorParameters& p, const ProjectorSpec* spec);

// A fraction of the half picture, not of the picture's width; cut to the digits on display.
double ShownShift(const ProjectorParameters& p, bool horizontal);

// Goes as far as the image circle allows.
void EditShownShift(ProjectorParameters& p, const ProjectorSpec* spec, bool horizontal, double shown);

}  // namespace halvo
