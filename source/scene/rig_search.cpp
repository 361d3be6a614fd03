/*
 * Searches a projector's built tree for its machines and their parts, and an object list for
 * cameras and projectors. A machine of a stack is known by the row and column in its data, and
 * counting, cell lookup and the part visitor all rely on that mark. The pointers returned lead
 * into the tree that was searched; nothing is copied or created.
 */
#include "scene/rig_search.h"

#include <algorithm>

#include "host/object_walk.h"
#include "rules/projector/parameters.h"

namespace halvo {
// Depth first: an object's own name, then its children, then its next sibling, so the first match
// in tree order wins. A name such as "ProjectorCamera.1" matches too, since a substring is enough.
host::Object* FindProjectorCamera(host::Object* first) {
  for (host::Object* object = first; object; object = object->Next()) {
    if (object->Name().find(kProjectorCameraName) != std::string::npos) return object;
    if (host::Object* below = FindProjectorCamera(object->FirstChild())) return below;
  }
  return nullptr;
}

int CountStackUnits(const host::Object& projector) {
  int units = 0;
  const host::Object* root = projector.Cache();
  for (const host::Object* part = root ? root->FirstChild() : nullptr; part; part = part->Next()) {
    if (part->Type() == host::type::kNull && part->Data().Has(param::kUnitRow)) ++units;
  }
  // Without a cache, or with no marked child, the count is 0 and comes out as 1.
  return std::max(units, 1);
}

host::Object* FindStackUnit(const host::Object& root, const StackCellPlacement& cell) {
  for (host::Object* unit = root.FirstChild(); unit; unit = unit->Next()) {
    const host::Container& data = unit->Data();
    if (data.Has(param::kUnitRow) && data.GetInt(param::kUnitRow) == cell.row &&
        data.GetInt(param::kUnitColumn) == cell.column) {
      return unit;
    }
  }
  return nullptr;
}

// In a stack the first pass also hands the marked units themselves to the visitor, and the loop
// then hands over their children. Next() is read after the visit, so a visitor must not remove the
// part it gets.
void ForEachMachinePart(host::Object& root, const std::function<void(host::Object&)>& visit) {
  const auto visit_parts = [&](host::Object& machine) {
    for (host::Object* part = machine.FirstChild(); part; part = part->Next()) visit(*part);
  };
  visit_parts(root);
  for (host::Object* unit = root.FirstChild(); unit; unit = unit->Next()) {
    if (unit->Data().Has(param::kUnitRow)) visit_parts(*unit);
  }
}

bool IsMachineBody(const host::Object& part) {
  const std::string name = part.Name();
  return name.find("Body") != std::string::npos || name.find("Lens") != std::string::npos;
}

std::vector<NumberedCamera> CollectNumberedCameras(host::Object* first) {
  std::vector<NumberedCamera> cameras;
  host::ForEachObject(first, [&](host::Object& object) {
    if (object.Type() != host::type::kCamera) return;
    const std::int32_t number = object.Data().GetInt(param::kCameraNumber);
    // Cameras that share a number are all kept, in walk order.
    if (number > 0) cameras.push_back({number, &object});
  });
  return cameras;
}

std::vector<host::Object*> CollectProjectorsUnder(host::Object* first) {
  std::vector<host::Object*> projectors;
  host::ForEachObject(first, [&](host::Object& object) {
    if (object.Type() == kCustomProjectorType) projectors.push_back(&object);
  });
  return projectors;
}

}  // namespace halvo
