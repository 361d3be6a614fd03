/*
 * Keeps a projector in step with its document whenever that is evaluated. The projector stands in
 * the execution list three times: once for its materials, once just before the generators to
 * settle its place and stack, and once just after them to mark the rig they built and measure it
 * against the scene. The execution state remembers what was done last, as a hash, a change count,
 * a rig id and bounds, so that an unchanged projector skips the work. A pass that needs another
 * evaluation asks for it through PostExecutionRefresh.
 */
#include "projector/generator/execution.h"

#include <algorithm>
#include <atomic>
#include <functional>

#include "engine/geometry/projection_cone.h"
#include "host/application.h"
#include "host/main_loop.h"
#include "host/object_walk.h"
#include "projector/slides/projector_materials.h"
#include "projector/state/follow.h"
#include "projector/state/projector_update.h"
#include "rules/projector/parameters.h"
#include "scene/change_key.h"
#include "scene/convert.h"
#include "scene/manager_state.h"
#include "scene/mapped_cameras.h"
#include "scene/projector_registry.h"
#include "scene/scene_bounds.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

constexpr int kMaterials = 1000;
constexpr int kBeforeBuilds = host::kGeneratorsPriority - 1;
constexpr int kAfterBuilds = host::kGeneratorsPriority + 1;

// Has the main thread evaluate and draw again, once for all who ask.
void PostExecutionRefresh() {
  static std::atomic<bool> pending = false;
  // The first caller sets the flag and posts the job; others find it set and leave.
  if (pending.exchange(true)) return;
  const bool posted = host::PostJob([] {
    // Cleared before the redraw, so that a request made during the redraw is posted and not lost.
    pending = false;
    host::RedrawViews();
  });
  // Otherwise the flag would stay set, and later requests would do nothing.
  if (!posted) pending = false;
}

// Materials come first in the list, so a change of which there are shows at its ends or in their number. What
// they look like is no concern of the projectors.
std::uint64_t ProjectorChangeHash(const host::Object& projector, const host::Document& document) {
  ChangeKey key;
  key.Add(document.Id()).Add(std::uint64_t{document.MaterialCount()});
  if (document.FirstMaterial()) {
    key.Add(document.FirstMaterial()->Id()).Add(document.LastMaterial()->Id());
  }
  key.Add(std::uint64_t{projector.ChangeCount(host::change::kData)});
  return key.Add(std::uint64_t{std::hash<std::string>()(projector.Name())}).Value();
}

void KeepMaterials(Projector projector, host::Document& document) {
  auto& done_for = projector.state.execution.materials_for;
  // Materials are refreshed on the main thread alone. On another thread, a projector that has had
  // no refresh yet asks for an evaluation, and one that has had it waits for the next main pass.
  if (!host::IsMainThread()) {
    if (!done_for) PostExecutionRefresh();
    return;
  }
  if (done_for == ProjectorChangeHash(*projector, document)) return;
  if (RefreshProjectorMaterials(projector, document)) PostExecutionRefresh();
  // Hashed again, because the refresh can itself change the materials or the data. The hash from
  // before would then start the same work at the next pass.
  done_for = ProjectorChangeHash(*projector, document);
}

// The first build found a place in the projector's parameters.
void RestorePlace(Projector projector, const Vector3D& place) {
  projector->SetGlobalPosition(ToHost(place));
  projector.state.placement.last_axis = place;
}

void KeepPlace(Projector projector) {
  if (!projector->IsEnabled()) FollowUserWhileOff(projector);
  // The exchange empties the place, so it is restored once. The stack check is left to a later
  // pass then, as its count isn't noted.
  if (const auto place = std::exchange(projector.state.rig.place_to_restore, std::nullopt)) {
    return RestorePlace(projector, *place);
  }
  auto& done_for = projector.state.execution.stack_checked_for;
  if (done_for == projector->ChangeCount(host::change::kData)) return;
  if (CheckStackOrigin(projector)) SettleOptics(projector, UseLens::kPresent, false);
  // The count is read anew, since settling the optics can raise it.
  done_for = projector->ChangeCount(host::change::kData);
}

void MarkInternalParts(host::Object& rig, bool active) {
  host::ForEachObject(&rig, [](host::Object& part) {
    // The parts are known by a piece of their name alone, so a change to the names they are built
    // with has to be made here too.
    const bool is_internal = part.Name().find(kProjectorCameraName) != std::string::npos ||
                             part.Name().find("ProjectionLight") != std::string::npos;
    if (is_internal) part.SetNodeBit(host::node_bit::kInternalObject);
  });
  rig.SetNodeBit(host::node_bit::kInternalObject, !active);
}

// The slide stands so far before the lens that its shadow is sharp at the far end of the scene. A little more
// than needed does no harm and saves a build.
void UpdateGateClearance(host::Object& projector, const SpaceBox& bounds) {
  double reach = 0;
  host::ForEachObject(projector.Cache(), [&](const host::Object& part) {
    if (part.Type() == host::type::kLight) reach = std::max(reach, ReachOfLight(part.Global(), bounds));
  });
  if (reach <= 0) return;
  host::Container& data = projector.Data();
  // The reach goes in as metres, and the clearance comes back to centimetres.
  const double needed = ShadowGateClearanceFor(reach * 0.01) * 100;
  const double present = std::clamp(data.GetReal(param::kGateClearance), 2.0, 25.0);
  const bool differs = std::abs(needed - present) >= 1e-6;
  // Never too little, and at most about 1.336 times what is needed: for 10, a present 10 to 13.35
  // stays, while 9 or 14 is replaced.
  const bool serves = needed <= present && present <= needed * 1.15 * 1.15 * 1.01;
  if (data.Has(param::kGateClearance) && (serves || !differs)) return;
  data.Set(param::kGateClearance, needed);
  // A missing value that equals the clamped present one is only written down; no new build is
  // asked for.
  if (!differs) return;
  projector.MarkChanged(host::change::kData);
  PostExecutionRefresh();
}

void FollowBuild(Projector projector, const host::Document& document) {
  host::Object* rig = projector->Cache();
  if (!rig) return;
  ExecutionState& last = projector.state.execution;
  // Stores the id of this rig and compares it with the last one, so a rebuilt rig is marked once.
  const bool is_new = std::exchange(last.rig, rig->Id()) != rig->Id();
  if (is_new) {
    MarkInternalParts(*rig, ProjectorActive(*projector));
    if (SlidesAreLuminous()) SyncMappedCameras(*projector);
  }
  const SpaceBox bounds = RecentBoundsOfScene(document);
  // A new rig is measured even in an unchanged scene, as its lights can reach differently.
  if (!is_new && bounds == last.bounds) return;
  last.bounds = bounds;
  if (!bounds.IsEmpty()) UpdateGateClearance(*projector, bounds);
}

}  // namespace

void AddProjectorToExecution(host::Object& projector, host::ExecutionList& list) {
  for (const int priority : {kMaterials, kBeforeBuilds, kAfterBuilds}) list.Add(projector, priority);
}

void ExecuteProjector(Projector projector, host::Document& document, int priority) {
  switch (priority) {
    case kMaterials:
      return KeepMaterials(projector, document);
    case kBeforeBuilds:
      ForwardToProjectorSceneHook(*projector);
      return KeepPlace(projector);
    case kAfterBuilds:
      return FollowBuild(projector, document);
    default:
      return;
  }
}

}  // namespace halvo
