// What the rigs of database projectors and of custom ones have in common.
#pragma once

#include <memory>
#include <vector>

#include "engine/stack/stack_grid.h"
#include "host/object.h"
#include "projector/rig/projection_group.h"
#include "rules/projector/projector_parameters.h"

namespace halvo {

// The parts that a projector has; null where it has none.
struct RigParts {
  host::Object* body = nullptr;
  host::Object* lens = nullptr;
  host::Object* chassis = nullptr;
  host::Object* accessories = nullptr;
};

std::unique_ptr<host::Object> MakeRigNull(const std::string& name);
std::unique_ptr<host::Object> MakeRigRoot();

// The frame that the user describes, or one that fits the body.
std::unique_ptr<host::Object> MakeCustomChassis(const ProjectorParameters& p, const Vector3D& body_size);

// The last steps of every rig: the machines of a stack take the place of the parts, each machine gets what it
// throws, and nothing remains to be seen of a projector that is switched off.
void CompleteRig(host::Object& root, const host::Object& projector, RigParts parts,
                 const std::vector<StackCellPlacement>& cells, ProjectionContext context);

}  // namespace halvo
