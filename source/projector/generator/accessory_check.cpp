/*
 * Checks whether the lens now on a projector hits its chosen frame or accessory, and takes off
 * what collides. The watcher filters out unchanged states and leaves one projector waiting; a job
 * that runs after the mouse is released then checks again, removes and reports. The two halves
 * share the waiting link and its timer.
 */
#include "projector/generator/accessory_check.h"

#include "host/application.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "host/questions.h"
#include "projector/state/projector_update.h"
#include "rules/projector/parameters.h"
#include "shell/mouse_release.h"

namespace halvo {
namespace {

// One for the whole program: a clash on another projector replaces the link of one that is still
// waiting.
struct WaitingCheck {
  host::Link projector;
  host::Timer timer;
};

WaitingCheck& Waiting() {
  static WaitingCheck waiting;
  return waiting;
}

std::vector<AccessoryClash> ClashesOf(ConstProjector projector) {
  const ProjectorParameters p = ReadParameters(projector->Data());
  const auto spec = projector.Model().spec;
  const ProjectorSpec* found = FoundSpec(p, spec.get());
  return found ? CollectAccessoryLabels(*found, FrameChoiceOf(p), p.accessory_choice)
               : std::vector<AccessoryClash>();
}

std::string CollisionMessage(const host::Object& projector, const std::vector<AccessoryClash>& clashes) {
  std::string text = "The lens now on " + projector.Name() + " collides with:\n";
  for (const AccessoryClash& clash : clashes) text += (clash.is_frame ? "\n- Frame " : "\n- ") + clash.label;
  return text + "\n\nThese accessories were removed (Ctrl+Z to put them back).";
}

void RemoveCollidingAccessories(Projector projector, const std::vector<AccessoryClash>& clashes) {
  host::Document& document = *projector->GetDocument();
  document.StartUndo();
  // Recorded before the first Set, so that one undo brings back the frame, the custom frame switch
  // and the accessory together.
  document.AddUndo(host::UndoType::kParameters, *projector);
  for (const AccessoryClash& clash : clashes) {
    projector->Data().Set(clash.is_frame ? param::kFrameChoice : param::kAccessoryChoice, std::int32_t{0});
    if (clash.is_frame) projector->Data().Set(param::kCustomFrame, false);
  }
  document.EndUndo();
  SettleProjector(projector);
}

void CollisionCheckJob() {
  host::Document* document = host::ActiveDocument();
  // The link is emptied as it is read, so the same request isn't served twice. One that no longer
  // resolves to a projector ends the job without a message.
  auto* object = std::exchange(Waiting().projector, {}).ResolveAs<host::Object>(document);
  const auto projector = object ? AsProjector(*object) : std::nullopt;
  if (!projector) return;
  // Collected anew, as the user may have changed the lens or the choices during the wait.
  const std::vector<AccessoryClash> clashes = ClashesOf(*projector);
  if (clashes.empty()) return;
  const std::string message = CollisionMessage(*object, clashes);
  RemoveCollidingAccessories(*projector, clashes);
  host::ShowMessage(message);
}

}  // namespace

void WatchLensAccessoryClash(ConstProjector projector) {
  if (!host::IsMainThread() || projector->Data().GetInt(param::kSource) != 0) return;
  // Drawing happens often. The same database and data count as last time mean that nothing has to
  // be looked up.
  std::pair now(quern::CurrentProjectorDatabase(), projector->ChangeCount(host::change::kData));
  if (projector.state.lens_watched_for == now) return;
  projector.state.lens_watched_for = std::move(now);
  const auto spec = projector.Model().spec;
  if (!spec || !spec->projector_found) return;
  const std::int32_t model = projector->Data().GetInt(param::kProjectorId);
  if (projector.state.lens_watch.model_id == model && projector.state.lens_watch.lens_id == spec->lens_id)
    return;
  // The costlier test, reached only when the model or the lens differs from what lens_watch holds.
  const bool clashing = !ClashesOf(projector).empty();
  if (!WatchLensForClashingAccessories(projector.state.lens_watch, model, spec->lens_id, clashing)) return;
  Waiting().projector = host::Link(&projector.object);
  OnMouseRelease(Waiting().timer, 0.15, CollisionCheckJob);
}

}  // namespace halvo
