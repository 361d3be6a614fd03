// What a projector of the scene remembers beside its parameters.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "engine/beam/placement.h"
#include "engine/geometry/space_box.h"
#include "host/main_loop.h"
#include "host/math.h"
#include "host/object.h"
#include "projector/state/model_cache.h"
#include "projector/state/name_band.h"
#include "projector/state/standing.h"
#include "projector/state/ups_by_place.h"
#include "rules/model/accessory_set.h"
#include "rules/projector/throw_scale_layout.h"

namespace halvo {

// What its part in the last evaluation of its document was based on, so that nothing is done again for one
// that stayed as it was.
struct ExecutionState {
  std::optional<std::uint64_t> materials_for;      // ProjectorChangeHash
  std::optional<std::uint32_t> stack_checked_for;  // change count of the data
  std::uint64_t rig = 0;                           // Node::Id() of its root
  SpaceBox bounds;
};

// Of the rig that it built last.
struct RigState : RigFrame {
  bool built = false;     // ever; a loaded projector counts as built
  bool unlocked = false;  // the protection tag was opened once

  // Found in the parameters by the first build; the projector is moved there before the next one.
  std::optional<Vector3D> place_to_restore;

  // The turn in the world that the screen point has followed, without a place.
  std::optional<host::Matrix> seen_turn;
  bool screen_follows = false;  // the screen point goes along when the projector is moved

  std::optional<host::Matrix> built_at;  // in the world

  struct Renderer {
    int state = 0;  // 1: the external renderer, 2: while it renders
    std::uint32_t pattern_changes = 0;

    friend bool operator==(const Renderer&, const Renderer&) = default;
  } renderer;
};

// What the user holds of it, and what it was like when the button went down. Steps of a drag are measured
// from there, so that a fast hand and a slow one end alike.
struct HandleDrag {
  int handle = 0;

  // Of the press, in pixels of the view.
  double x = 0;
  double y = 0;

  // How the projector stood, and how far in the world a pixel to the right or down takes it. A view through
  // the projector itself turns with every step, but the hand doesn't.
  Standing start = {};
  host::Vector per_pixel_right = {};
  host::Vector per_pixel_down = {};
  bool leaves_copy = false;  // where it stood, once it moves

  double distance = 0;  // to the picture
  double banking = 0;
  Point2 shift = {};            // of the lens, in image widths
  double pixels_per_shift = 1;  // of an image width

  // Of the throw-ratio scale, when that is what the user holds.
  struct Scale {
    ThrowRatioScaleLayout layout;
    double view_width = 1;
    double view_height = 1;
    Point2 origin;  // in the view's frame
    double length = 0;
    double thickness = 0;
  };
  std::optional<Scale> scale = {};
};

struct ProjectorState {
  PlacementState placement;
  ModelCache model;
  RigState rig;
  std::optional<FollowedPlace> followed;  // none before the first build
  UpsByPlace ups;
  ExecutionState execution;
  LensWatch lens_watch;
  std::pair<quern::CatalogueHandle, std::uint32_t> lens_watched_for;  // and the change count of the data
  ThrowRatioScaleLayout throw_scale;                                  // as the active view shows it
  host::Timer view_update;           // runs while the user edits a custom body
  std::optional<HandleDrag> drag;    // while the button is down
  double last_banking_click = -1e9;  // when, in milliseconds
  NameBand name_band;                // of its card in the viewport

  // The one that the user holds, or else held last to place the projector.
  int TakenHandle() const { return drag ? drag->handle : placement.handle; }
};

// The plug-in of a projector is its state. None for any other object.
ProjectorState* StateOf(const host::Object& object);

// A projector with what is remembered of it, for those who only read its parameters. Its state is also a
// cache, so it may change.
struct ConstProjector {
  ProjectorState& state;
  const host::Object& object;

  const host::Object& operator*() const { return object; }
  const host::Object* operator->() const { return &object; }
  ResolvedModel Model() const { return state.model.Resolve(object.Data()); }
};

struct Projector {
  ProjectorState& state;
  host::Object& object;

  host::Object& operator*() const { return object; }
  host::Object* operator->() const { return &object; }
  ResolvedModel Model() const { return state.model.Resolve(object.Data()); }
  operator ConstProjector() const { return {state, object}; }
};

// None for any other object.
std::optional<Projector> AsProjector(host::Object& object);
std::optional<ConstProjector> AsProjector(const host::Object& object);

// Beyond what rounding does to a matrix.
bool HasMoved(const host::Matrix& before, const host::Matrix& now);

}  // namespace halvo
