/*
 * Ties the placement rules, which work on plain poses and a PlacementState, to a projector in the
 * scene. The global matrix and the parameters go in, a rule computes, and then the object moves
 * and the state is written under kPlacement. The stored position is taken from the global matrix
 * unless a rig origin is held, so storing comes after moving. When a handle is taken, the built
 * rig and the mapped cameras get new local matrices that cancel the move.
 */
#include "scene/placement.h"

#include <cmath>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "host/main_loop.h"
#include "rules/projector/projector_edits.h"
#include "scene/convert.h"
#include "scene/mapped_cameras.h"
#include "scene/projector_values.h"

namespace halvo {
namespace {

// Entries of the stored placement.
namespace stored {
constexpr std::int32_t kPosition = 1000;  // of the rig while it is held, else of the axis
constexpr std::int32_t kScreenPoint = 1001;
constexpr std::int32_t kHandle = 1002;
constexpr std::int32_t kRigOrigin = 1003;
}  // namespace stored

// A custom projector brings its own depth. Otherwise the record's depth counts if the projector
// was found, and failing that the initial value of PlacementInputs.
double BodyDepth(const ProjectorParameters& p, const ProjectorSpec* spec) {
  if (IsCustom(p)) return p.body_depth;
  return spec && spec->projector_found ? spec->body_size.z : PlacementInputs().body_depth;
}

PlacementInputs InputsOf(const host::Object& projector, const ProjectorSpec* spec) {
  const ProjectorParameters p = ReadParameters(projector.Data());
  return {p.screen_width, p.throw_ratio, BodyDepth(p, spec), p.free_from_target};
}

}  // namespace

host::Matrix TurnOf(const host::Matrix& place) {
  // A group that is scaled unevenly leaves the axes askew. The beam's own direction is the one that counts.
  const host::Vector ahead = place.v3.Normalized();
  // Each axis loses its share along those already fixed, and only then gets length one. With v3 =
  // (0, 0, 2) and v2 = (0, 1, 1), ahead is (0, 0, 1) and up becomes (0, 1, 0).
  const host::Vector up = (place.v2 - ahead * Dot(place.v2, ahead)).Normalized();
  const host::Vector side = place.v1 - ahead * Dot(place.v1, ahead);
  return {{}, (side - up * Dot(side, up)).Normalized(), up, ahead};
}

Pose PoseOf(const host::Object& projector) {
  const host::Matrix global = projector.Global();
  host::Matrix place = TurnOf(global);
  place.off = global.off;
  return FromHost(place);
}

void SolvePlacement(PlacementState& state, host::Object& projector, const ProjectorSpec* spec,
                    std::int32_t handle) {
  const host::Matrix before = projector.Global();
  const PlacementMove move = SolvePlacement(state, PoseOf(projector), InputsOf(projector, spec), handle);
  if (move.axis) projector.SetGlobalPosition(ToHost(*move.axis));
  if (move.store) StorePlacementState(state, projector);
  KeepDependentsInPlace(projector, before);
}

void RestorePivotToRigOrigin(PlacementState& state, host::Object& projector) {
  if (const auto origin = RestorePivotToRigOrigin(state)) projector.SetGlobalPosition(ToHost(*origin));
}

bool ApplyTargetPlacement(PlacementState& state, host::Object& projector, const ProjectorSpec* spec,
                          double distance, std::optional<double> shown) {
  // A distance that still equals what the panel showed is no new entry: 250.0000001 against 250
  // changes nothing.
  if (shown && std::abs(*shown - distance) <= 1e-6) return false;
  const ProjectorParameters before = ReadParameters(projector.Data());
  if (before.free_from_target || !state.screen_point) {
    const DistanceStep step = TargetDistanceStep(false, distance, before.distance, kCentimetres);
    if (step.changed) projector.Data().Set(param::kDistance, step.distance);
    return step.changed;
  }

  // The branch above writes just a parameter and isn't held to the main thread; from here on the
  // object itself moves.
  if (!host::IsMainThread()) return false;
  // Comes first, since the pose for the next step must be the one that this leaves behind.
  if (state.held_rig_origin) SolvePlacement(state, projector, spec, placement_handle::kProjector);
  const auto place = MoveToScreenDistance(state, PoseOf(projector), distance);
  if (!place) return false;
  projector.SetGlobalPosition(ToHost(*place));
  SyncOpticsDistanceToAnchor(state, projector);
  StorePlacementState(state, projector);
  return true;
}

void SyncOpticsDistanceToAnchor(const PlacementState& state, host::Object& projector) {
  const auto distance = DistanceToScreenPoint(state, PoseOf(projector));
  if (!distance) return;
  const ProjectorParameters before = ReadParameters(projector.Data());
  ProjectorParameters after = before;
  // The lens may have made less than the user asked for; elsewhere it is that again.
  if (after.optics_mode == 1 && after.asked_width > 0.001) after.screen_width = after.asked_width;
  ApplyDistanceToOptics(after, *distance);
  StoreChanges(projector.Data(), before, after);
}

bool IsInReach(const host::Vector& point) {
  constexpr double kFarthest = 1e12;
  // NaN fails these comparisons as infinity does, and so is out of reach too.
  return std::abs(point.x) < kFarthest && std::abs(point.y) < kFarthest && std::abs(point.z) < kFarthest;
}

std::optional<StoredPlacement> ReadStoredPlacement(const host::Container& projector) {
  const host::Container placement = projector.GetContainer(param::kPlacement);
  const auto point = [&](std::int32_t id) -> std::optional<Vector3D> {
    const host::Vector v = placement.GetVector(id);
    return v == host::Vector() || !IsInReach(v) ? std::nullopt : std::optional(FromHost(v));
  };
  const auto position = point(stored::kPosition);
  // A zero vector counts as absent for the position as well, and then the other entries aren't
  // used.
  if (!position) return std::nullopt;
  return StoredPlacement{*position, placement.GetInt(stored::kHandle), point(stored::kScreenPoint),
                         point(stored::kRigOrigin)};
}

void StorePlacementState(const PlacementState& state, host::Object& projector) {
  host::Container placement = projector.Data().GetContainer(param::kPlacement);
  placement.Set(stored::kPosition,
                state.held_rig_origin ? ToHost(*state.held_rig_origin) : projector.Global().off);
  if (state.screen_point) placement.Set(stored::kScreenPoint, ToHost(*state.screen_point));
  placement.Set(stored::kHandle, state.handle);
  // A released origin must not stay behind, or the next reading would take the rig for held.
  placement.Remove(stored::kRigOrigin);
  if (state.held_rig_origin) placement.Set(stored::kRigOrigin, ToHost(*state.held_rig_origin));
  projector.Data().Set(param::kPlacement, std::move(placement));
}

void KeepDependentsInPlace(host::Object& projector, const host::Matrix& before) {
  const host::Matrix now = projector.Global();
  // Shifts below a millionth of a unit are ignored. Only the position is compared, so a turn
  // without a shift also ends here.
  if ((now.off - before.off).SquaredLength() < 1e-12) return;
  // Since now * back equals before, a local matrix L replaced by back * L stands at before * L in
  // the world. If an unturned, unscaled projector goes from x = 0 to x = 10, a camera at local x =
  // 3 gets -7 and stays at 3.
  const host::Matrix back = now.Inverse() * before;
  for (host::Object* root = projector.Cache(); root; root = root->Next())
    root->SetLocal(back * root->Local());
  for (host::Object* child = projector.FirstChild(); child; child = child->Next()) {
    if (IsMappedCamera(*child)) child->SetLocal(back * child->Local());
  }
}

}  // namespace halvo
