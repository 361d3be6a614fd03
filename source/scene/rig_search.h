// Finding parts of the rig that a projector has built.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "engine/stack/stack_grid.h"
#include "host/object.h"

namespace halvo {

inline constexpr std::string_view kProjectorCameraName = "ProjectorCamera";

// In the object, below it and in what follows it. Parts are known by their names, which the host may extend
// by a number. None without an object.
host::Object* FindProjectorCamera(host::Object* first);

// The machines of a projector that has been built; 1 for a single one.
int CountStackUnits(const host::Object& projector);

// The machine of a cell, below the rig's root. Null when it wasn't built.
host::Object* FindStackUnit(const host::Object& root, const StackCellPlacement& cell);

// The parts of the machine whose rig it is, and of each machine of a stack.
void ForEachMachinePart(host::Object& root, const std::function<void(host::Object&)>& visit);

// Of a machine's parts: its casing or its lens, neither a frame nor an accessory.
bool IsMachineBody(const host::Object& part);

struct NumberedCamera {
  std::int32_t number;
  host::Object* camera;
};
std::vector<NumberedCamera> CollectNumberedCameras(host::Object* first);

// In the object, below it and in what follows it.
std::vector<host::Object*> CollectProjectorsUnder(host::Object* first);

}  // namespace halvo
