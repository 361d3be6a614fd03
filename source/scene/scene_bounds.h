// How far objects reach.
#pragma once

#include <optional>

#include "engine/geometry/space_box.h"
#include "engine/geometry/view_pyramid.h"
#include "host/document.h"
#include "host/object_walk.h"

namespace halvo {

SpaceBox BoxAround(const BoxCorners& points);
// Of the object's own bounding box, in the world. None for an object without a size.
std::optional<BoxCorners> CornersInWorld(const host::Object& object);

// Around all that is seen of a document, in the world. What has no end, as a sky, doesn't count.
SpaceBox BoundsOfScene(const host::Document& document, host::Sight sight);

// The same for the viewport, up to 0.2 s old: everybody who asks during an evaluation shares one look at the
// scene.
SpaceBox RecentBoundsOfScene(const host::Document& document);

// How far the scene lies before a light, along its axis. Nothing in front of it: 0 or less.
double ReachOfLight(const host::Matrix& light, const SpaceBox& bounds);

}  // namespace halvo
