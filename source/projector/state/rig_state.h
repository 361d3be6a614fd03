// What a projector remembers of the rig that it built last.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/beam/axis_hold.h"
#include "host/math.h"

namespace halvo {

struct RigState {
  bool built = false;     // ever; a loaded projector counts as built
  bool unlocked = false;  // the protection tag was opened once

  // Found in the parameters by the first build; the projector is moved there before the next one.
  std::optional<Vector3D> place_to_restore;

  // To tell the user's moves and turns from the module's own. The turn is in the world, without a place.
  bool moved_by_module = false;
  std::optional<host::Matrix> seen_turn;
  bool screen_follows = false;  // the screen point goes along when the projector is moved

  // In the projector's axes.
  host::Matrix turn;                                         // of the rig's root
  host::Matrix beam{{}, {-1, 0, 0}, {0, 1, 0}, {0, 0, -1}};  // it leaves along -Z; with the picture's banking
  host::Matrix level_beam = beam;                            // without it

  // Where the beam leaves the machine, in the rig's own axes with y and z exchanged, and the way in the world
  // from the projector point to where the machine stands: another lens or frame changes them.
  std::optional<AxisHoldBuildKey> key;
  std::optional<host::Vector> way_to_base;  // a custom projector has none

  std::optional<host::Matrix> built_at;  // in the world

  struct Renderer {
    int state = 0;  // 1: the external renderer, 2: while it renders
    std::uint32_t pattern_changes = 0;

    friend bool operator==(const Renderer&, const Renderer&) = default;
  } renderer;
};

// The axes of a place in the scene, without its position and scale.
host::Matrix TurnOf(const host::Matrix& place);

// Beyond what rounding does to a matrix.
bool HasMoved(const host::Matrix& before, const host::Matrix& now);

}  // namespace halvo
