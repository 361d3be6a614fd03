// Which lens a projector uses after its model or its throw ratio has changed, and how far that ratio can go.
#pragma once

#include <optional>
#include <vector>

#include "rules/projector/optics_input.h"

namespace halvo {

// After a change of the model: its lens, at the lower end of that lens's window. A reset also drops the
// catalogue frame, the accessory and quad pixel drive, which belonged to the former model. True when the
// projector has a lens.
bool SettleNodeLensChoice(ProjectorParameters& p, const quern::ProjectorDatabase* catalogue, bool reset);

// After a change of the throw ratio: a lens that makes it. True when another lens was chosen; the record is
// out of date then.
bool SyncLensSelection(ProjectorParameters& p, const ProjectorSources& sources);

// Of the throw ratio.
struct LensReach {
  double tr_min = 0.8;
  double tr_max = 1.5;
  std::vector<LensThrowWindow> windows;  // of a catalogue model whose lens isn't locked
  std::optional<LensThrowWindow> lens;   // the chosen one of them
};

// At a width in centimetres.
LensReach LensReachOf(const ProjectorParameters& p, const ProjectorSources& sources, double width);

}  // namespace halvo
