// Keeping a projector consistent: each step reads its parameters, applies the rules and stores what they
// changed. Nothing is marked as changed; that is up to the caller.
#pragma once

#include "host/object.h"
#include "projector/state/projector_state.h"
#include "scene/projector_values.h"

namespace halvo {

// Lets a rule change the parameters, stores what it changed and returns its result.
template <class Rule>
auto ApplyRule(host::Container& projector, Rule&& rule) {
  struct Parameters {
    host::Container& stored;
    const ProjectorParameters before = ReadParameters(stored);
    ProjectorParameters after = before;
    ~Parameters() { StoreChanges(stored, before, after); }
  } parameters{projector};
  return rule(parameters.after);
}

// Solves the optics as they are and rewrites everything that the user reads. Hold: while the screen point is
// dragged. Keep_lens as in OpticsState.
void SolveOpticsInfo(Projector projector, bool hold = false, bool keep_lens = false);

// Asks for an image width from where the projector stands. False, with nothing changed, when there is no such
// width.
bool SetScreenWidthInScene(Projector projector, double width);

// Holds its values within what the model, or its own description, allows.
void EnforceProjectorLimits(Projector projector);

// For another model: its usual lens, or the first in its list where none is usual. Reset as in
// SettleNodeLensChoice.
void TakeLensOfModel(Projector projector, bool reset);

// Chooses a lens that makes the throw ratio. True when it is another one. On request the machine stays where
// it stands, and not the lens.
bool SyncLensSelection(Projector projector, bool holds_machine);

enum class UseLens {
  kForRatio,  // one that makes the throw ratio
  kPresent,   // the present one, unless the optics end at another throw ratio
  kPicked,    // the user's own, whatever it makes
};
// The end of every change that the optics follow: chooses the lens, holds all values within its limits and
// solves. Machine or lens stay as in SyncLensSelection.
void SettleOptics(Projector projector, UseLens lens = UseLens::kForRatio, bool holds_machine = true);
// After a move while it is the screen point that the user holds. The present lens also stays as long as the
// throw ratio is that of before: the user may have picked it.
void SettleOpticsOfHeldScreen(Projector projector, double ratio_before);

// The user picks a lens by its throw ratios. The machine stays where it stands.
void ChooseLens(Projector projector, std::int32_t lens_id);

// Keeps a machine where it stands when the stack around it changes. True when the projector was moved.
bool CheckStackOrigin(Projector projector);

// For a projector whose parameters or model changed as a whole. The scene follows.
void SettleProjector(Projector projector);

// Its numbers are those of a stand-in, since the catalogue lacked its model or was missing itself.
bool WasSolvedWithoutModel(const host::Object& projector);

// Moves and turns that are the module's own: the next build doesn't take them for the user's. A held
// projector point goes along.
void MoveInWorld(Projector projector, const host::Vector& way);
void SetTurnPastTag(Projector projector, const host::Matrix& turn);  // in its group
// Turns the projector so that it looks along a direction of the world.
void TurnTowards(Projector projector, const host::Vector& direction, const host::Vector& up);

}  // namespace halvo
