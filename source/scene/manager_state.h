// The switches of the projector manager, which every projector carries in its parameters.
#pragma once

#include <span>
#include <string>

#include "host/object.h"
#include "rules/projector/parameters.h"

namespace halvo {

// A snapshot; a missing parameter has the value given here.
struct ProjectorManagerState {
  bool active = true;
  bool lamp = true;
  bool projects_slide = true;  // off: the flat colour
  bool locked = false;
  bool solo = false;
  bool muted = false;  // follows from the solo switches of all projectors
  host::Vector flat_colour{0.769, 0.275, 0.184};
  std::string group_name;
  double screen_width = 0;
  double banking = 0;
  bool free_from_target = false;
};
ProjectorManagerState ReadProjectorManagerState(const host::Object& projector);

bool ProjectorActive(const host::Object& projector);
bool ProjectorEmits(const host::Object& projector);

// Lock and solo leave the projector itself unchanged: nothing is built anew.
void SetProjectorManagerFlag(host::Object& projector, param::Id id, bool value);

// Mutes and unmutes as the solo switches of these projectors want it. True when one of them has changed.
bool ApplySoloToProjectors(std::span<host::Object* const> projectors);

}  // namespace halvo
