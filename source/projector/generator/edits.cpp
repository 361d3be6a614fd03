/*
 * Works out what else must change when one parameter of a projector changes. OnProjectorEdited
 * builds an Edit and runs it once: its steps look at edited_ and pass over what isn't theirs, then
 * the stack origin is checked and the optics are solved, and last come messages, texts, name,
 * stored place, colour and slides. Rules on parameters go through Apply, while steps that move or
 * turn the projector work on its placement state. Later steps read what earlier ones wrote, so the
 * order matters.
 */
#include "projector/generator/edits.h"

#include <algorithm>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "projector/slides/projector_materials.h"
#include "projector/slides/slide_update.h"
#include "projector/state/aim.h"
#include "projector/state/projector_update.h"
#include "rules/model/projector_limits.h"
#include "rules/projector/projector_edits.h"
#include "rules/projector/stack_rules.h"
#include "scene/convert.h"
#include "scene/placement.h"
#include "scene/projector_name.h"
#include "scene/projector_values.h"
#include "shell/late_message.h"

namespace halvo {
namespace {

bool IsOneOf(std::int32_t id, std::initializer_list<param::Id> ids) {
  return std::find(ids.begin(), ids.end(), id) != ids.end();
}

// The value that the user gives; the other three follow from it.
param::Id InputOfMode(std::int32_t optics_mode) {
  switch (EngineMode(optics_mode)) {
    case kDistanceMode:
      return param::kDistance;
    case kPixelSizeMode:
      return param::kPixelSize;
    case kIlluminanceMode:
      return param::kLux;
    default:
      return param::kScreenWidth;
  }
}

// The gadgets show several values, and change one of them.
std::int32_t ChangedBy(std::int32_t parameter, const host::Container& data) {
  // In distance mode, for instance, an edit of kCalcBlock counts as one of kDistance.
  switch (parameter) {
    case param::kCalcBlock:
      return InputOfMode(data.GetInt(param::kOpticsMode));
    case param::kThrowScale:
      return param::kThrowRatio;
    default:
      return parameter;
  }
}

// One edit from start to end. It works on a reference to the projector's data, so it sees its own
// writes, and it must not outlive the projector.
class Edit {
 public:
  Edit(Projector projector, std::int32_t parameter)
      : projector_(projector),
        data_(projector->Data()),
        parameter_(parameter),
        edited_(ChangedBy(parameter, data_)) {}

  void Run();

 private:
  template <class Change>
  auto Apply(Change&& change) {
    // Held in a local variable until the rule has run, because sources is made from it. What
    // change returns is passed on, which is how FollowStack gets its refusal.
    const ResolvedModel model = projector_.Model();
    const ProjectorSources sources = model.Sources();
    return ApplyRule(data_, [&](ProjectorParameters& p) { return change(p, sources); });
  }

  void SettleOptics();
  void FollowPlace();
  void KeepScreenDistance();
  void FollowModel();
  void FollowBody();
  void FollowOptics();
  void FollowStack();
  void FollowTarget();
  void ShowColour();
  void FollowSlide(bool has_other_lens);

  const Projector projector_;
  // Has to be declared before edited_, whose initial value is worked out from it.
  host::Container& data_;
  const std::int32_t parameter_;  // as the host names it
  const std::int32_t edited_;
};

// By its position, or by what holds it where it stands.
void Edit::FollowPlace() {
  PlacementState& placement = projector_.state.placement;
  if (edited_ == host::param::kPosition && placement.handle == placement_handle::kScreenWidth) {
    placement.handle = placement_handle::kProjector;
  }
  // With a target, the distance is first brought in line with the anchor, and the width is then
  // fitted to the throw there. A free projector has no screen to keep.
  if (edited_ == param::kProjectionBase && !data_.GetBool(param::kFreeFromTarget)) {
    SyncOpticsDistanceToAnchor(placement, *projector_);
    KeepScreenDistance();
  }
}

void Edit::KeepScreenDistance() {
  // Changes the width and not the place. Without a measured distance, or when the projector is
  // free of its target, the parameters stay as they are.
  Apply([&](ProjectorParameters& p, const auto& sources) {
    const auto distance = DistanceToScreenPoint(projector_.state.placement, PoseOf(*projector_));
    if (distance && !p.free_from_target) ClampScreenWidthToThrow(p, sources, *distance);
  });
}

void Edit::FollowModel() {
  switch (edited_) {
    case param::kProjectorId:
      TakeLensOfModel(projector_, true);
      break;
    case param::kFrameChoice:
      if (data_.GetInt(param::kFrameChoice) == kCustomFrameChoice) {
        Apply([](ProjectorParameters& p, const auto& sources) { FitCustomFrameToBody(p, sources.spec); });
      }
      break;
    case param::kLensId:
      // Another lens can have another throw range, so the width has to be fitted to the distance
      // that is there.
      KeepScreenDistance();
      break;
    default:
      break;
  }
}

void Edit::FollowBody() {
  if (!IsOneOf(edited_, {param::kBodyWidth, param::kBodyHeight, param::kBodyDepth, param::kLensDiameter})) {
    return;
  }
  Apply([&](ProjectorParameters& p, const auto&) {
    // The body is settled before the lens, which may be no wider than the shorter side of the
    // face: on a body 0.5 wide and 0.2 high, a diameter of 0.3 becomes 0.2. The bound of 0.001
    // keeps that limit above zero.
    if (edited_ != param::kLensDiameter) ApplyCustomBodyParams(p);
    const double face = std::max(0.001, std::min(p.body_width, p.body_height));
    p.lens_diameter = std::min(p.lens_diameter, face);
  });
}

void Edit::FollowOptics() {
  switch (edited_) {
    case param::kThrowRatioMin:
    case param::kThrowRatioMax:
      Apply([](ProjectorParameters& p, const auto&) { ApplyCustomThrowRange(p); });
      break;
    case param::kScreenWidth:
      // The calculation block has asked for its width already, which can be more than the lens makes.
      if (parameter_ != param::kCalcBlock) {
        SetScreenWidthInScene(projector_, data_.GetReal(param::kScreenWidth));
      }
      break;
    case param::kDistance:
      // The picture stays on its screen: it is the projector that moves.
      ApplyTargetPlacement(projector_.state.placement, *projector_, projector_.Model().spec.get(),
                           data_.GetReal(param::kDistance), {});
      break;
    case param::kQuadPixelDrive:
      Apply([](ProjectorParameters& p, const auto& sources) {
        PixelSizeAfterQuadPixelToggle(p, sources.spec);
      });
      break;
    default:
      break;
  }
  // Comes after the switch, so that an edited distance has already moved the projector when the
  // optics take it up.
  if (IsOneOf(edited_, {param::kDistance, param::kThrowRatio})) {
    Apply([](ProjectorParameters& p, const auto& sources) {
      if (LacksRecord(p, sources)) ApplyDistanceToOptics(p, p.distance);  // no solve will do it
    });
  }
}

void Edit::FollowStack() {
  if (!IsOneOf(edited_, {param::kStackUnits, param::kStacking, param::kStackUnitsCross})) return;
  // The stored counts are limited first, because StackProjector works on what is stored.
  LimitStoredStack(data_);
  const auto refusal = Apply(
      [&](ProjectorParameters& p, const auto& sources) { return StackProjector(p, sources.spec, edited_); });
  if (!refusal) return;
  // The page may still show the refused value, so its description is marked as changed. The
  // message waits for the mouse button, which can still be down on a slider.
  projector_->MarkChanged(host::change::kDescription);
  ShowMessageAfterMouseUp(*refusal);
}

// The picture stays where it is; only who decides on it changes.
void Edit::FollowTarget() {
  if (edited_ != param::kFreeFromTarget) return;
  PlacementState& placement = projector_.state.placement;
  RestorePivotToRigOrigin(placement, *projector_);
  placement.handle = placement_handle::kProjector;

  // Read after the pivot was restored. The rig's own beam turn is part of it, so this is where the
  // light goes and not merely where the object points.
  const host::Matrix beam = TurnOf(projector_->Global()) * projector_.state.rig.beam;
  const BeamFrame frame = BeamFrameOf(beam);
  if (data_.GetBool(param::kFreeFromTarget)) {
    // The point no longer decides on the direction, so the object itself is turned to where the
    // beam went until now.
    placement.screen_point.reset();
    TurnTowards(projector_, FromEngineAxes(frame.forward), FromEngineAxes(frame.up));
    return;
  }
  // Width and throw ratio give the distance at which the picture has its present size. The beam
  // runs along negative v3, so the screen point lies that many centimetres from the projector in
  // that direction.
  const double distance = ThrowDistanceForWidth(data_.GetReal(param::kScreenWidth),
                                                data_.GetReal(param::kThrowRatio), kCentimetres);
  placement.screen_point =
      FromHost(ProjectorPointInWorld(placement, *projector_) - beam.v3.Normalized() * distance);
  SyncOpticsDistanceToAnchor(placement, *projector_);
  // The bank is measured against the up direction that ResolveAimUp gives for this beam, so the
  // picture keeps its roll once it is aimed. The framing is a local copy and has to be written
  // back afterwards.
  AimUpState framing = FramingOverridesOf(data_);
  data_.Set(param::kBanking, BankAngleFromFrame(frame, ResolveAimUp(frame.forward, framing)));
  WriteFramingOverrides(data_, framing);
}

void Edit::SettleOptics() {
  // Holds for edits that name no other way. The second test below can't overrule the first, as
  // kLensId isn't in its list.
  UseLens lens = UseLens::kPresent;
  if (edited_ == param::kLensId) {
    lens = data_.GetInt(param::kLensId) > 0 ? UseLens::kPicked : UseLens::kForRatio;  // none: "(auto)"
  }
  if (IsOneOf(edited_, {param::kScreenWidth, param::kDistance, param::kThrowRatio, param::kLensLock,
                        param::kProjectionBase})) {
    lens = UseLens::kForRatio;
  }
  // The machine stays where it stands, unless it was sent to a distance or is another one.
  const bool moves = IsOneOf(edited_, {param::kDistance, param::kSource, param::kProjectorId});
  // The prefix reaches the free function; without it the member of the same name would be found.
  halvo::SettleOptics(projector_, lens, !moves);
}

void Edit::ShowColour() {
  if (edited_ != param::kColour) return;
  const host::Vector colour = data_.GetVector(param::kColour, host::Vector(1));
  // All three channels must reach 0.999: 1, 1, 0.9995 counts as white, 1, 1, 0.9 as a colour.
  // White turns the display colour off and leaves its value alone.
  const bool white = std::min({colour.x, colour.y, colour.z}) >= 0.999;
  projector_->SetParameter(host::param::kUseDisplayColour, int32_t{!white});
  if (!white) projector_->SetParameter(host::param::kDisplayColour, colour);
}

void Edit::FollowSlide(bool has_other_lens) {
  // The solve can choose another lens although the user edited something else; has_other_lens
  // covers that case.
  if (has_other_lens ||
      IsOneOf(edited_, {param::kProjectorId, param::kLensId, param::kQuadPixelDrive, param::kSource,
                        param::kMatrixH, param::kMatrixV, param::kColour, param::kSlideFile})) {
    ApplySlideData(projector_);
  }
  if (edited_ == param::kSlideIntensity) CopySlideImageSettings(*projector_);

  const bool is_casing =
      IsOneOf(edited_, {param::kColour, param::kSource, param::kBodyWidth, param::kBodyHeight,
                        param::kBodyDepth, param::kLensDiameter, param::kLensOffsetX, param::kLensOffsetY});
  if (is_casing && data_.GetInt(param::kSource) != 0) ScheduleViewUpdate(projector_);
}

void Edit::Run() {
  // Of width, distance, pixel size and lux the user gives one; the others are results.
  const bool is_input =
      IsOneOf(edited_, {param::kScreenWidth, param::kDistance, param::kPixelSize, param::kLux});
  // In distance mode a changed kScreenWidth ends here, before any step, as that width is a result.
  // An edit through the calculation block passes, because ChangedBy has turned it into the input
  // of the mode.
  if (is_input && edited_ != InputOfMode(data_.GetInt(param::kOpticsMode))) return;

  // What belongs to the changed parameter follows it, in the order in which one asks the other.
  const std::int32_t lens_before = data_.GetInt(param::kLensId);
  // Read before the first step, as the rules and the solve can lower it.
  const double gap_asked = data_.GetReal(param::kStackGap);
  FollowPlace();
  FollowTarget();
  FollowModel();
  FollowBody();
  FollowOptics();
  FollowStack();

  CheckStackOrigin(projector_);
  SettleOptics();

  // The user hears what was held back, and reads the new lens, name and colour.
  const double gap = data_.GetReal(param::kStackGap);
  // A gap of 0.5 that was held to 0.3 is reported; a difference of rounding, up to 1e-6, isn't.
  if (edited_ == param::kStackGap && gap < gap_asked - 1e-6) {
    projector_->MarkChanged(host::change::kDescription);
    ShowMessageAfterMouseUp(GapLimitedMessage(gap));
  }
  if (IsOneOf(edited_, {param::kScreenWidth, param::kThrowRatio, param::kLockedLensOption, param::kLensLock,
                        param::kLensId})) {
    // Waits for the solve, which can still change the lens.
    Apply([](ProjectorParameters& p, const auto& sources) { UpdateBuiltLensText(p, sources); });
  }
  if (IsOneOf(edited_, {param::kProjectorId, param::kLensId}) ||
      data_.GetInt(param::kLensId) != lens_before) {
    ApplyAutoName(*projector_, false);
  }
  // The first build finds the place itself.
  const bool places =
      IsOneOf(edited_, {host::param::kPosition, param::kFreeFromTarget, param::kProjectionBase});
  if (places && projector_.state.rig.built) StorePlacementState(projector_.state.placement, *projector_);
  ShowColour();
  FollowSlide(data_.GetInt(param::kLensId) != lens_before);
  // Comes last, after the writes above. The count of data changes is what the execution passes
  // compare, so they look at the projector again.
  projector_->MarkChanged(host::change::kData | host::change::kDescription);
}

}  // namespace

void OnProjectorEdited(Projector projector, std::int32_t parameter) {
  Edit(projector, parameter).Run();
}

}  // namespace halvo
