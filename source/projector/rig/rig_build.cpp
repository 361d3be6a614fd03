#include "projector/rig/rig_build.h"

#include <algorithm>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "host/document.h"
#include "projector/rig/projection_group.h"
#include "projector/rig/projection_light.h"
#include "projector/rig/projector_hierarchy.h"
#include "projector/rig/rig_cameras.h"
#include "projector/slides/slide_material.h"
#include "projector/state/aim.h"
#include "projector/state/axis_move.h"
#include "projector/state/beam_colour.h"
#include "projector/state/projector_update.h"
#include "rules/projector/optics_input.h"
#include "rules/projector/stack_rules.h"
#include "scene/convert.h"
#include "scene/placement.h"
#include "scene/projector_values.h"
#include "scene/protection_tag.h"
#include "scene/rig_search.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

constexpr std::int32_t kRenderEngine = 5300;
constexpr std::int32_t kExternalRenderer = 1036219;
constexpr double kApart = 1e-6;  // the square of a length

class RigBuild {
 public:
  RigBuild(Projector projector, const host::BuildHelp* help)
      : projector_(projector),
        placement_(projector.state.placement),
        rig_(projector.state.rig),
        data_(projector->Data()),
        help_(help) {}

  host::BuildResult Run();

 private:
  bool CacheStands();
  RigState::Renderer RendererNow() const;

  // Before the rig is built: what the user did since the last build.
  RigState::Standing Stands() const;
  void StartWhereLeft();
  void TakeStoredPlacement();
  void FollowTurn();
  void MeasureDistance();
  bool AimAtScreen();

  const host::Material* SlideForRig();

  // After it.
  void TurnRig(host::Object& root, const ProjectorHierarchy& hierarchy);
  void PublishPoints();
  void PlaceRig(host::Object& root);
  void TurnSlides(host::Object& root, const host::Vector& direction);
  void AddLightsAndCameras(host::Object& root, const host::Vector& direction);

  bool IsFree() const { return data_.GetBool(param::kFreeFromTarget); }

  const Projector projector_;
  PlacementState& placement_;
  RigState& rig_;
  host::Container& data_;
  const host::BuildHelp* help_;
};

RigState::Renderer RigBuild::RendererNow() const {
  const host::Document* document = projector_->GetDocument();
  if (!document || document->ActiveRenderSettings().Data().GetInt(kRenderEngine) != kExternalRenderer) {
    return {};
  }
  // This renderer takes the slide from a file, which has to be written again when the pattern changes.
  RigState::Renderer now{help_ && help_->IsRendering() ? 2 : 1, 0};
  if (const host::Shader* shader = FindTestPatternShader(*projector_, document)) {
    now.pattern_changes = shader->ChangeCount(host::change::kData);
  }
  return now;
}

bool RigBuild::CacheStands() {
  const RigState::Renderer renderer = RendererNow();
  const bool same_renderer = renderer == std::exchange(rig_.renderer, renderer);
  const bool moved = rig_.built_at && HasMoved(*rig_.built_at, projector_->Global());
  return same_renderer && !moved && !projector_->NeedsRebuild(help_) &&
         !projector_->IsChanged(host::change::kData);
}

RigState::Standing RigBuild::Stands() const {
  return {projector_->ParentGlobal(),         projector_->Local(),
          placement_.screen_point,            placement_.held_rig_origin,
          data_.GetInt(param::kLensId),       data_.GetReal(param::kThrowRatio),
          data_.GetReal(param::kScreenWidth), rig_.key};
}

void RigBuild::StartWhereLeft() {
  if (!rig_.made) return;
  RigState::Standing now = Stands();
  const host::Matrix group = std::exchange(now.group, rig_.made->group);
  if (now != *rig_.made) rig_.left.reset();  // the user's own edit, or the module's
  if (now != *rig_.made || group == rig_.made->group) return;
  if (!rig_.left) rig_.left = rig_.made;

  const RigState::Standing& left = *rig_.left;
  const host::Matrix place = left.group * left.local;
  SetRotationPastTag(projector_, host::HpbFromRotation(left.local));
  rig_.seen_turn = TurnOf(place);
  rig_.key = left.key;
  placement_.last_axis = FromHost(place.off);
  placement_.screen_point = left.screen_point;
  placement_.held_rig_origin = left.held_rig_origin;
  data_.Set(param::kLensId, left.lens);
  data_.Set(param::kThrowRatio, left.ratio);
  data_.Set(param::kScreenWidth, left.width);
  if (!IsFree()) SyncOpticsDistanceToAnchor(placement_, *projector_);
}

host::BuildResult RigBuild::Run() {
  if (CacheStands()) return host::BuildResult::KeepCache();
  if (!IsInReach(projector_->Global().off)) return {};

  LimitStoredStack(data_);

  // What has moved or turned since the last build, by the user or by the module.
  const bool is_first = !std::exchange(rig_.built, true);
  if (is_first) {
    TakeStoredPlacement();
    if (data_.GetInt(param::kLensId) <= 0) SyncLensSelection(projector_, false);
  }
  StartWhereLeft();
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
    FormatOpticsInfo(projector_, true);
  } else {
    SettleOptics(projector_, UseLens::kPresent, false);
  }

  // Look at the screen point.
  if (AimAtScreen() && placement_.axis_offset != Vector3D()) {
    // The lens went round the axis.
    SyncOpticsDistanceToAnchor(placement_, *projector_);
    FormatOpticsInfo(projector_, screen_held);
  }
  if (is_first) {
    const ResolvedModel model = projector_.Model();
    ApplyRule(data_, [&](ProjectorParameters& p) { TakeStackAsItStands(p, model.spec.get()); });
  }

  // The machine with its lens, turned so that the beam leaves where the aim says, then what it throws.
  ProjectorHierarchy hierarchy =
      BuildProjectorHierarchy(*projector_, projector_.Model().spec.get(), SlideForRig());
  if (hierarchy.root) {
    TurnRig(*hierarchy.root, hierarchy);
    TurnSlides(*hierarchy.root, hierarchy.direction);
    PlaceRig(*hierarchy.root);
    AddLightsAndCameras(*hierarchy.root, hierarchy.direction);
  }
  rig_.built_at = projector_->Global();
  rig_.made = Stands();
  return std::move(hierarchy.root);
}

// The screen point turns with the projector, unless the module itself has turned it to its screen point.
void RigBuild::FollowTurn() {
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

void RigBuild::MeasureDistance() {
  if (IsFree()) return;
  if (const auto distance = DistanceToScreenPoint(placement_, FromHost(projector_->Global()))) {
    data_.Set(param::kMeasuredDistance, *distance);
  }
}

// True when that took a turn.
bool RigBuild::AimAtScreen() {
  if (IsFree()) return false;
  const host::Matrix at = projector_->Global();
  if (!placement_.screen_point) {
    const double width = data_.GetReal(param::kScreenWidth), ratio = data_.GetReal(param::kThrowRatio);
    if (width > 0.001 && ratio > 0.001) {
      placement_.screen_point =
          FromHost(at.off + TurnOf(at).Turn(host::Vector(0, 0, width * ratio) - ToHost(placement_.axis_offset)));
    }
  }
  MeasureDistance();

  const auto& held = placement_.held_rig_origin;
  if (!placement_.screen_point || (placement_.handle == placement_handle::kTarget && held)) return false;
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

void RigBuild::TakeStoredPlacement() {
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
  placement_.axis_offset = {0, 0, stored->handle == placement_handle::kTarget ? distance / 2 : distance};
}

// None for a projector whose slide isn't part of its rig.
const host::Material* RigBuild::SlideForRig() {
  const bool shown = data_.GetBool(param::kSlideOn, true) && !SlidesAreLuminousFor(*projector_);
  return shown ? BuildSlideMaterials(*projector_, projector_->GetDocument()) : nullptr;
}

void RigBuild::TurnRig(host::Object& root, const ProjectorHierarchy& hierarchy) {
  const Vector3D direction = ToEngineAxes(hierarchy.direction);
  const Aim aim = AimOfProjector(placement_, *projector_);
  rig_.turn = RotationFromEngine(PoseFromBeam(aim.banked, direction));
  rig_.beam = ToHost(SceneFrameOfBeam(aim.banked));
  rig_.level_beam = ToHost(SceneFrameOfBeam(aim.level));
  root.SetRotation(host::HpbFromRotation(rig_.turn));

  PublishPoints();

  const host::Vector base = hierarchy.base_point.value_or(host::Vector());
  rig_.key = {ToEngineAxes(base), direction};
  rig_.way_to_base.reset();
  if (hierarchy.base_point) rig_.way_to_base = TurnOf(projector_->Global()).Turn(rig_.turn.Turn(base));
}

void RigBuild::PublishPoints() {
  data_.Set(param::kProjectorPoint, ProjectorPointInWorld(placement_, *projector_));
  const auto screen_point = AimPoint(placement_, data_);
  if (screen_point) data_.Set(param::kScreenPoint, *screen_point);
  data_.Set(param::kScreenPointValid, screen_point.has_value());
}

void RigBuild::PlaceRig(host::Object& root) {
  if (!IsFree() && placement_.held_rig_origin) {
    root.SetPosition(ProjectorPoint(placement_, *projector_));
  } else {
    root.SetPosition(root.Position() - ToHost(placement_.axis_offset));
  }
  // A machine has its own size, however the group is scaled that it hangs in.
  const host::Matrix global = projector_->Global();
  host::Matrix local = global.Inverse() * (TurnOf(global) * rig_.turn);
  local.off = root.Position();
  root.SetLocal(local);
}

void RigBuild::TurnSlides(host::Object& root, const host::Vector& direction) {
  // A box looks along its own -Z axis.
  const host::Matrix beam = LookAlong(BodyBeamFrame(ToEngineAxes(direction)));
  const host::Vector turn = host::HpbFromRotation({{}, -beam.v1, beam.v2, -beam.v3});
  const auto turn_boxes = [&](host::Object& machine) {
    for (host::Object* part = machine.FirstChild(); part; part = part->Next()) {
      if (part->Type() == kOpenBoxType) part->SetRotation(turn);
    }
  };
  turn_boxes(root);
  for (host::Object* unit = root.FirstChild(); unit; unit = unit->Next()) {
    if (unit->Data().Has(param::kUnitRow)) turn_boxes(*unit);
  }
}

// What each machine throws: its light, and the camera that sees the same.
void RigBuild::AddLightsAndCameras(host::Object& root, const host::Vector& direction) {
  const ProjectorParameters p = ReadParameters(data_);
  const double clearance = std::clamp(data_.GetReal(param::kGateClearance), 2.0, 25.0);
  const double intensity = help_ && help_->IsRendering() ? 1 : SlideIntensity(*projector_);
  const double aspect =
      p.used_matrix_h >= 1 && p.used_matrix_v > 0 ? double(p.used_matrix_v) / p.used_matrix_h : 1;
  const auto image = [&](const Point2& shift) {
    return LensImage{PositiveOr1(p.throw_ratio), aspect, shift.x + p.centre_offset_h,
                     shift.y + p.centre_offset_v};
  };
  const LensImage whole = image({p.shift_h, p.shift_v});
  AddProjectorCamera(root, projector_->Cache(), direction, whole, clearance);

  const ResolvedModel model = projector_.Model();
  const auto cells = StackGridCells(p, model.spec.get(), StackLayoutOf(p, model.spec.get()));
  const auto add_lights = [&](host::Object& machine, const LensImage& thrown, std::int32_t unit) {
    host::Document* document = projector_->GetDocument();
    std::optional<GoboRequest> gobo;
    if (rig_.renderer.state != 0 && document) {
      gobo.emplace(GoboRequest{*projector_, *document, unit, p.used_matrix_h >= 1 ? p.used_matrix_h : 1920,
                               rig_.renderer.state == 2});
    }
    BuildProjectionLights(machine, direction, thrown, clearance, intensity, gobo ? &*gobo : nullptr);
  };
  if (cells.empty()) add_lights(root, whole, 0);
  for (const StackCellPlacement& cell : cells) {
    host::Object* unit = FindStackUnit(root, cell);
    if (!unit) continue;
    const std::int32_t number = cell.row * 64 + cell.column + 33;
    add_lights(*unit, image(cell.shift), number);
    // Without a light of its own, the machine shows its slide through a camera.
    if (SlidesAreLuminousFor(*projector_)) {
      AddStackMapCamera(*unit, direction, image(cell.shift), number);
    }
  }
}

}  // namespace

host::BuildResult BuildProjectorRig(Projector projector, const host::BuildHelp* help) {
  return RigBuild(projector, help).Run();
}

}  // namespace halvo
