// How far the throw ratio of a projector can go.
#pragma once

#include <optional>
#include <vector>

#include "rules/projector/optics_input.h"

namespace halvo {

struct LensReach {
  double tr_min = 0.8;
  double tr_max = 1.5;
  std::vector<LensThrowWindow> windows;  // of a catalogue model whose lens isn't locked
  std::optional<LensThrowWindow> lens;   // the chosen one of them
};

// At a width in centimetres.
LensReach LensReachOf(const ProjectorParameters& p, const ProjectorSources& sources, double width);

}  // namespace halvo
