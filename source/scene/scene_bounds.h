// How far a document's objects reach.
#pragma once

#include <optional>

#include "host/document.h"

namespace halvo {

struct SceneBounds {
  host::Vector min;
  host::Vector max;

  friend bool operator==(const SceneBounds&, const SceneBounds&) = default;
};

// In the world. Hidden objects and those without an end, as a sky, don't count; nothing when no other is
// left. Up to 0.2 s old: everybody who asks during an evaluation shares one look at the scene.
std::optional<SceneBounds> BoundsOfScene(const host::Document& document);

// How far the scene lies before a light, along its axis. Nothing in front of it: 0 or less.
double ReachOfLight(const host::Matrix& light, const SceneBounds& bounds);

}  // namespace halvo
