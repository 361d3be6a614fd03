/*
 * Decides whether the cached rig of a projector still holds, and builds it anew if not. A new rig
 * is turned to the aim, placed in the world without the scale of its parents, and then given its
 * lights and cameras. The RigState of the projector carries the renderer, the turn and the place
 * of the last build from one run to the next, while a RigBuild lives for one run.
 */
#include "projector/rig/rig_build.h"

#include <algorithm>

#include "host/document.h"
#include "projector/rig/projection_light.h"
#include "projector/rig/projector_hierarchy.h"
#include "projector/rig/rig_cameras.h"
#include "projector/slides/slide_material.h"
#include "projector/state/aim.h"
#include "projector/state/beam_colour.h"
#include "projector/state/follow.h"
#include "rules/projector/optics_input.h"
#include "rules/projector/stack_rules.h"
#include "scene/convert.h"
#include "scene/placement.h"
#include "scene/projector_values.h"
#include "scene/rig_search.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

constexpr std::int32_t kExternalRenderer = 1036219;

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

  const host::Material* SlideForRig();

  void TurnRig(const ProjectorHierarchy& hierarchy);
  void PlaceRig(host::Object& root);
  void TurnSlides(host::Object& root, const host::Vector& direction);
  void AddLightsAndCameras(host::Object& root, const host::Vector& direction);

  const Projector projector_;
  PlacementState& placement_;
  RigState& rig_;
  host::Container& data_;
  const host::BuildHelp* help_;
};

// An empty result stands for any other renderer. For the external one the state is 1 in the editor
// and 2 while rendering, so going from one to the other makes the cache fall.
RigState::Renderer RigBuild::RendererNow() const {
  const host::Document* document = projector_->GetDocument();
  if (!document ||
      document->ActiveRenderSettings().Data().GetInt(host::param::kRenderEngine) != kExternalRenderer) {
    return {};
  }
  // This renderer takes the slide from a file, which has to be written again when the pattern changes.
  RigState::Renderer now{help_ && help_->IsRendering() ? 2 : 1, 0};
  // The count is part of the comparison in CacheStands, so an edited pattern leads to a new build.
  if (const host::Shader* shader = FindTestPatternShader(*projector_, document)) {
    now.pattern_changes = shader->ChangeCount(host::change::kData);
  }
  return now;
}

bool RigBuild::CacheStands() {
  const RigState::Renderer renderer = RendererNow();
  // The exchange must happen on each call, before the && chain below can cut it short, because
  // AddLightsAndCameras reads the stored renderer. Before the first build built_at is empty and
  // counts as not moved.
  const bool same_renderer = renderer == std::exchange(rig_.renderer, renderer);
  const bool moved = rig_.built_at && HasMoved(*rig_.built_at, projector_->Global());
  return same_renderer && !moved && !projector_->NeedsRebuild(help_) &&
         !projector_->IsChanged(host::change::kData);
}

host::BuildResult RigBuild::Run() {
  if (CacheStands()) return host::BuildResult::KeepCache();
  // Out of reach the result is empty, and built_at keeps its earlier value.
  if (!IsInReach(projector_->Global().off)) return {};

  FollowUser(projector_);

  // The machine with its lens, turned so that the beam leaves where the aim says, then what it throws.
  ProjectorHierarchy hierarchy =
      BuildProjectorHierarchy(*projector_, projector_.Model().spec.get(), SlideForRig());
  if (hierarchy.root) {
    // TurnRig comes before PlaceRig, which reads the turn that it stores. The lights come last,
    // when the slide boxes they are fitted to have been turned.
    TurnRig(hierarchy);
    TurnSlides(*hierarchy.root, hierarchy.direction);
    PlaceRig(*hierarchy.root);
    AddLightsAndCameras(*hierarchy.root, hierarchy.direction);
  }
  rig_.built_at = projector_->Global();
  KeepFollowedPlace(projector_);
  // A member of a local isn't moved on return by itself, so the move has to be written out.
  return std::move(hierarchy.root);
}

// None for a projector whose slide isn't part of its rig.
const host::Material* RigBuild::SlideForRig() {
  const bool shown = data_.GetBool(param::kSlideOn, true) && !SlidesAreLuminousFor(*projector_);
  return shown ? BuildSlideMaterials(*projector_, projector_->GetDocument()) : nullptr;
}

void RigBuild::TurnRig(const ProjectorHierarchy& hierarchy) {
  const Vector3D direction = ToEngineAxes(hierarchy.direction);
  // The turn brings the rig's own projection direction onto the beam of the aim.
  rig_.turn = RotationFromEngine(PoseFromBeam(BeamFrameOf(rig_.beam), direction));

  const host::Vector base = hierarchy.base_point.value_or(host::Vector());
  rig_.key = {ToEngineAxes(base), direction};
  // Cleared first, so that a projector without a base point doesn't keep the way of an earlier
  // build. The way uses the turn set above and is expressed in world axes.
  rig_.way_to_base.reset();
  if (hierarchy.base_point) rig_.way_to_base = TurnOf(projector_->Global()).Turn(rig_.turn.Turn(base));
}

// A machine has its own size, however the group is scaled that it hangs in.
void RigBuild::PlaceRig(host::Object& root) {
  const host::Matrix global = projector_->Global();
  // The wanted place is put together in world space from rotations alone. The inverse below then
  // cancels the scale: in a group scaled by 2 the root gets a local scale of 0.5.
  host::Matrix place = TurnOf(global) * rig_.turn;
  place.off = ProjectorPointInWorld(placement_, *projector_);
  root.SetLocal(global.Inverse() * place);
}

void RigBuild::TurnSlides(host::Object& root, const host::Vector& direction) {
  // A box looks along its own -Z axis.
  const host::Matrix beam = LookAlong(BodyBeamFrame(ToEngineAxes(direction)));
  // Negating two of the three axes is a half turn about the third, so the matrix stays a rotation
  // and isn't mirrored.
  const host::Vector turn = host::HpbFromRotation({{}, -beam.v1, beam.v2, -beam.v3});
  ForEachMachinePart(root, [&](host::Object& part) {
    if (part.Type() == kOpenBoxType) part.SetRotation(turn);
  });
}

// What each machine throws: its light, and the camera that sees the same.
void RigBuild::AddLightsAndCameras(host::Object& root, const host::Vector& direction) {
  const ProjectorParameters p = ReadParameters(data_);
  // The clearance is held between 2 and 25: a stored 0 counts as 2, and 40 as 25.
  const double clearance = std::clamp(data_.GetReal(param::kGateClearance), 2.0, 25.0);
  const double intensity = help_ && help_->IsRendering() ? 1 : SlideIntensity(*projector_);
  // Height over width, so 1920 by 1200 gives 0.625; an unusable size counts as square.
  const double aspect =
      p.used_matrix_h >= 1 && p.used_matrix_v > 0 ? double(p.used_matrix_v) / p.used_matrix_h : 1;
  const auto image = [&](const Point2& shift) {
    return LensImage{PositiveOr1(p.throw_ratio), aspect, shift.x + p.centre_offset_h,
                     shift.y + p.centre_offset_v};
  };
  const LensImage whole = image({p.shift_h, p.shift_v});
  // The old cache is handed over because the camera of the last rig is taken out of it and used
  // again.
  AddProjectorCamera(root, projector_->Cache(), direction, whole, clearance);

  const ResolvedModel model = projector_.Model();
  const auto cells = StackGridCells(p, model.spec.get(), StackLayoutOf(p, model.spec.get()));
  const auto add_lights = [&](host::Object& machine, const LensImage& thrown, std::int32_t unit) {
    host::Document* document = projector_->GetDocument();
    std::optional<GoboRequest> gobo;
    if (rig_.renderer.state != 0 && document) {
      // A width below 1 falls back to 1920. The request lives in this lambda, and the pointer to
      // it is needed only during the call.
      gobo.emplace(GoboRequest{*projector_, *document, unit, p.used_matrix_h >= 1 ? p.used_matrix_h : 1920,
                               rig_.renderer.state == 2});
    }
    BuildProjectionLights(machine, direction, thrown, clearance, intensity, gobo ? &*gobo : nullptr);
  };
  // A projector without cells throws from the root as unit 0. With cells the loop below serves
  // each machine instead, with the cell's shift in place of the projector's.
  if (cells.empty()) add_lights(root, whole, 0);
  for (const StackCellPlacement& cell : cells) {
    host::Object* unit = FindStackUnit(root, cell);
    if (!unit) continue;
    // Row 0, column 0 gives 33 and row 1, column 2 gives 99, which leaves 0 for the projector
    // itself. Numbers stay distinct while a row has at most 64 columns.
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
