// The objects that stand for a projector in the scene: body, lens, chassis, accessories, and for a stack a
// copy of them for each machine.
#pragma once

#include <memory>
#include <optional>

#include "engine/stack/projector_spec.h"
#include "host/object.h"

namespace halvo {

// In the rig's own axes, with the place where the light leaves at the origin.
struct ProjectorHierarchy {
  std::unique_ptr<host::Object> root;           // "BoxOrigin"; null when the host refuses it
  host::Vector direction{0, 0, -1};             // of the projection
  std::optional<host::Vector> base_point = {};  // on which the body stands; a custom projector has none
};

// Without a record, or with one that wasn't found, a database projector is drawn by its parameters. A custom
// projector always is. The slide may be null.
ProjectorHierarchy BuildProjectorHierarchy(const host::Object& projector, const ProjectorSpec* spec,
                                           const host::Material* slide);

ProjectorHierarchy BuildCustomProjectorHierarchy(const host::Object& projector, const host::Material* slide);

}  // namespace halvo
