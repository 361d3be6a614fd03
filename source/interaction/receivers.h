// What a projector's light can fall on, and how to tell that it has changed.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/geometry/view_pyramid.h"
#include "host/object.h"

namespace halvo {

struct SceneObject {
  host::Object* object;
  bool receives;  // it has a surface
};
// Everything but the projectors and what is below them. What a generator builds from its children counts as
// the generator.
std::vector<SceneObject> CollectReceivers(host::Object* first);

// Of everything that can change its shape or its place.
std::uint64_t ObjectStateKey(const host::Object& object);

// A box around all that the object shows, in the world; turned with it where it shows one part alone.
BoxCorners ObjectWorldCorners(const host::Object& object);

}  // namespace halvo
