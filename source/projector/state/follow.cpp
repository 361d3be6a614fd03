#include "projector/state/follow.h"

#include <type_traits>
#include <utility>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "projector/state/aim.h"
#include "projector/state/axis_move.h"
#include "projector/state/projector_update.h"
#include "rules/projector/stack_rules.h"
#include "scene/change_key.h"
#include "scene/convert.h"
#include "scene/placement.h"
#include "scene/projector_values.h"
#include "scene/protection_tag.h"

namespace halvo {
namespace {

constexpr double kApart = 1e-6;  // the square of a length

void AddTo(ChangeKey& key, const std::string& text) {
  for (const char c : text) key.Add(std::uint64_t{static_cast<unsigned char>(c)});
}
// Solving the same optics again may end in another last digit.
template <class Number>
requires std::is_arithmetic_v<Number>
void AddTo(ChangeKey& key, Number number) {
  key.Add(double{static_cast<float>(number)});
}
void AddTo(ChangeKey& key, const Vector3D& v) {
  AddTo(key, v.x), AddTo(key, v.y), AddTo(key, v.z);
}
template <class T>
void AddTo(ChangeKey& key, const std::optional<T>& value) {
  key.Add(std::uint64_t{value.has_value()});
  if (value) AddTo(key, *value);
}

// Of everything but the place. The published points tell whether an older version, which doesn't keep what
// was followed, has built the projector since.
std::uint64_t KeyOfRest(ConstProjector projector) {
  ChangeKey key;
  ProjectorParameters p = ReadParameters(projector->Data());
  ForEachParameter(p, [&](param::Id, const auto& field) { AddTo(key, field); });
  AddTo(key, projector->Data().GetReal(param::kBanking));
  const PlacementState& placement = projector.state.placement;
  AddTo(key, placement.handle);
  AddTo(key, placement.screen_point);
  AddTo(key, placement.held_rig_origin);
  for (auto id : {param::kProjectorPoint, param::kScreenPoint})
    AddTo(key, FromHost(projector->Data().GetVector(id)));
  return key.Value();
}

// Of where it stands and where it looks. A screen point that goes along says no more than the one that it was
// left with.
std::uint64_t KeyOfPlace(ConstProjector projector) {
  const auto& last = projector.state.followed;
  ChangeKey key;
  key.Add(projector->ParentGlobal()).Add(projector->Local().off);
  AddTo(key, last && last->left ? last->left->screen_point : projector.state.placement.screen_point);
  return key.Value();
}

bool SameTurn(const host::Matrix& a, const host::Matrix& b) {
  return a.v1 == b.v1 && a.v2 == b.v2 && a.v3 == b.v3;
}

class Follow {
 public:
  explicit Follow(Projector projector)
      : projector_(projector),
        placement_(projector.state.placement),
        rig_(projector.state.rig),
        data_(projector->Data()) {}

  void Run();

 private:
  void TakeStoredPlacement();
  void StartWhereLeft();
  void FollowTurn();
  void MeasureDistance();
  bool AimAtScreen();
  void PublishPoints();

  bool IsFree() const { return data_.GetBool(param::kFreeFromTarget); }

  const Projector projector_;
  PlacementState& placement_;
  RigState& rig_;
  host::Container& data_;
};

void Follow::TakeStoredPlacement() {
  placement_.last_axis = FromHost(projector_->Global().off);
  const auto stored = ReadStoredPlacement(data_);
  if (!stored) return;

  placement_.handle = stored->handle;
  if (stored->screen_point) placement_.screen_point = stored->screen_point;
  if (!stored->held_rig_origin) {
    rig_.place_to_restore = stored->position;
    return;
  }
  // The stored place is that of the machine. The projector itself stands at the point that it was taken by.
  placement_.held_rig_origin = stored->held_rig_origin;
  const double distance = ThrowDistanceForWidth(data_.GetReal(param::kScreenWidth),
                                                data_.GetReal(param::kThrowRatio), kCentimetres);
  placement_.axis_offset = {0, 0, stored->handle == placement_handle::kHalfway ? distance / 2 : distance};
}

void Follow::StartWhereLeft() {
  auto& last = projector_.state.followed;
  const bool is_loaded = !last;
  if (is_loaded) last = ReadFollowedPlace(data_);
  if (!last) return;
  if (last->rest != KeyOfRest(projector_)) return last.reset();

  const host::Matrix before = last->group * last->local;
  if (is_loaded) {
    placement_.last_axis = FromHost(before.off);
    rig_.seen_turn = TurnOf(before);
    static_cast<RigFrame&>(rig_) = last->rig;
  }
  const host::Matrix group = projector_->ParentGlobal(), local = projector_->Local();
  if (group == last->group && local == last->local) return;
  // A turn of its own, or a screen point that goes along, is the same in one step as in many.
  if (!SameTurn(local, last->local) || rig_.screen_follows) return last->left.reset();
  if (!last->left) {
    last->left = StandingOf(projector_);
    last->left->group = last->group;
    last->left->local = last->local;
  }
  RestoreStanding(projector_, *last->left);
  if (const auto up = projector_.state.ups.Find(KeyOfPlace(projector_))) WriteFramingOverrides(data_, *up);
}

// The screen point turns with the projector, unless the module itself has turned it to its screen point.
void Follow::FollowTurn() {
  if (IsFree() || !placement_.screen_point) {
    rig_.seen_turn.reset();
    return;
  }
  const host::Matrix now = TurnOf(projector_->Global());
  const host::Matrix before = std::exchange(rig_.seen_turn, now).value_or(now);
  const auto differs = [](const host::Vector& a, const host::Vector& b) {
    return (a - b).SquaredLength() > 1e-12;
  };
  if (!differs(now.v1, before.v1) && !differs(now.v2, before.v2) && !differs(now.v3, before.v3)) return;

  const host::Matrix turn = now * before.Inverse();
  const host::Vector centre = projector_->Global().off;
  const auto turned = [&](const Vector3D& point) {
    return FromHost(centre + turn.Turn(ToHost(point) - centre));
  };
  placement_.screen_point = turned(*placement_.screen_point);
  if (placement_.held_rig_origin) placement_.held_rig_origin = turned(*placement_.held_rig_origin);
}

void Follow::MeasureDistance() {
  if (IsFree()) return;
  if (const auto distance = DistanceToScreenPoint(placement_, PoseOf(*projector_))) {
    data_.Set(param::kMeasuredDistance, *distance);
  }
}

// True when that took a turn.
bool Follow::AimAtScreen() {
  if (IsFree()) return false;
  const host::Matrix at = projector_->Global();
  if (!placement_.screen_point) {
    const double width = data_.GetReal(param::kScreenWidth), ratio = data_.GetReal(param::kThrowRatio);
    if (width > 0.001 && ratio > 0.001) {
      placement_.screen_point =
          ToWorld(PoseOf(*projector_), Vector3D{0, 0, width * ratio} - placement_.axis_offset);
    }
  }
  MeasureDistance();

  const auto& held = placement_.held_rig_origin;
  if (!placement_.screen_point || (placement_.handle == placement_handle::kHalfway && held)) return false;
  const host::Vector way = ToHost(held.value_or(*placement_.screen_point)) - at.off;
  if (way.SquaredLength() <= kApart || Dot(way.Normalized(), at.v3.Normalized()) >= 0.99999) return false;
  host::Vector up(0, 1, 0);
  if (!held) {
    AimUpState framing = FramingOverridesOf(data_);
    up = FromEngineAxes(ResolveAimUp(ToEngineAxes(way), framing));
  }
  TurnTowards(projector_, way, up);
  return true;
}

void Follow::PublishPoints() {
  data_.Set(param::kProjectorPoint, ProjectorPointInWorld(placement_, *projector_));
  const auto screen_point = AimPoint(placement_, data_);
  if (screen_point) data_.Set(param::kScreenPoint, *screen_point);
  data_.Set(param::kScreenPointValid, screen_point.has_value());
}

void Follow::Run() {
  LimitStoredStack(data_);

  // What has moved or turned since the last time, by the user or by the module.
  const bool is_first = !std::exchange(rig_.built, true);
  if (is_first) {
    TakeStoredPlacement();
    if (data_.GetInt(param::kLensId) <= 0) SyncLensSelection(projector_, false);
  }
  StartWhereLeft();
  const double ratio_before = data_.GetReal(param::kThrowRatio);
  FollowAxis(projector_, false);
  if (!std::exchange(rig_.unlocked, true)) {
    data_.Set(param::kProjectionBase, int32_t{1});  // scenes of older versions may have another one
    ResetTagSwitch(*projector_);
  }
  FollowTurn();

  // From where the projector stands now: its distance, the optics that follow, and a lens that makes them.
  MeasureDistance();
  const bool screen_held = placement_.handle == placement_handle::kScreenPoint;
  if (screen_held) {
    SettleOpticsOfHeldScreen(projector_, ratio_before);
  } else {
    SettleOptics(projector_, UseLens::kPresent, false);
  }

  // Look at the screen point.
  if (AimAtScreen() && placement_.axis_offset != Vector3D()) {
    // The lens went round the axis.
    SyncOpticsDistanceToAnchor(placement_, *projector_);
    if (screen_held) {
      SettleOpticsOfHeldScreen(projector_, ratio_before);
    } else {
      SolveOpticsInfo(projector_);
    }
  }
  if (is_first) {
    const ResolvedModel model = projector_.Model();
    ApplyRule(data_, [&](ProjectorParameters& p) { TakeStackAsItStands(p, model.spec.get()); });
  }
  rig_.beam = ToHost(SceneFrameOfBeam(AimOfProjector(placement_, *projector_)));
  PublishPoints();
}

}  // namespace

Standing StandingOf(ConstProjector projector) {
  const PlacementState& placement = projector.state.placement;
  return {projector->ParentGlobal(),
          projector->Local(),
          placement.screen_point,
          placement.held_rig_origin,
          ReadParameters(projector->Data()),
          FramingOverridesOf(projector->Data()),
          projector.state.rig};
}

void RestoreStanding(Projector projector, const Standing& standing) {
  PlacementState& placement = projector.state.placement;
  const host::Matrix place = standing.group * standing.local;
  placement.last_axis = FromHost(place.off);
  placement.screen_point = standing.screen_point;
  placement.held_rig_origin = standing.held_rig_origin;

  SetTurnPastTag(projector, standing.local);
  static_cast<RigFrame&>(projector.state.rig) = standing.rig;
  projector.state.rig.seen_turn = TurnOf(place);

  host::Container& data = projector->Data();
  StoreChanges(data, ReadParameters(data), standing.parameters);
  // Which way is up follows the beam on its way. Only back at the old place it is as it was there.
  if (!HasMoved(place, projector->Global())) WriteFramingOverrides(data, standing.up);
}

void FollowUser(Projector projector) {
  Follow(projector).Run();
}

void KeepFollowedPlace(Projector projector) {
  auto& last = projector.state.followed;
  FollowedPlace now{
      projector->ParentGlobal(), projector->Local(), KeyOfRest(projector), projector.state.rig, {}};
  if (last) now.left = std::move(last->left);
  StoreFollowedPlace(projector->Data(), *(last = std::move(now)));
  projector.state.ups.Remember(KeyOfPlace(projector), FramingOverridesOf(projector->Data()));
}

void FollowUserWhileOff(Projector projector) {
  const auto& last = projector.state.followed;
  const bool changed = !last || last->group != projector->ParentGlobal() ||
                       last->local != projector->Local() || last->rest != KeyOfRest(projector);
  if (!changed || !IsInReach(projector->Global().off)) return;
  FollowUser(projector);
  KeepFollowedPlace(projector);
}

}  // namespace halvo
