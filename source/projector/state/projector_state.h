// What a projector of the scene remembers beside its parameters.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "engine/beam/placement.h"
#include "host/main_loop.h"
#include "host/object.h"
#include "projector/state/execution_state.h"
#include "projector/state/handle_drag.h"
#include "projector/state/model_cache.h"
#include "projector/state/name_band.h"
#include "projector/state/rig_state.h"
#include "rules/model/accessory_set.h"
#include "rules/projector/throw_scale_layout.h"

namespace halvo {

struct ProjectorState {
  PlacementState placement;
  ModelCache model;
  RigState rig;
  ExecutionState execution;
  LensWatch lens_watch;
  std::pair<quern::CatalogueHandle, std::uint32_t> lens_watched_for;  // and the change count of the data
  ThrowRatioScaleLayout throw_scale;  // as the active view shows it
  host::Timer view_update;            // runs while the user edits a custom body
  std::optional<HandleDrag> drag;     // while the button is down
  double last_banking_click = -1e9;   // when, in milliseconds
  NameBand name_band;                 // of its card in the viewport
};

// The plug-in of a projector is its state. None for any other object.
ProjectorState* StateOf(const host::Object& object);

}  // namespace halvo
