// How much of a scene its projectors light.
#pragma once

#include "host/document.h"

namespace halvo {

struct SceneSnapshot {
  double lit_area = 0;       // square metres; what several projectors light counts once
  bool approximate = false;  // the scene was too large to look for every shadow
};

// Of everything but the projectors themselves and the light probes.
SceneSnapshot BuildSceneSnapshot(const host::Document& document);

}  // namespace halvo
