/*
 * Builds the record that a report shows for one projector from its parameters, its spec and the
 * objects built for it. ReportProjectorView settles the spec first, since layout and image circle
 * come from it; these then give the cells, and each cell becomes a unit with its place, shift and
 * miss distance. MachinePlaces reads the matrices once and then places one cell after the other,
 * while the angles are the same for all units.
 */
#include "report/report_projector_view.h"

#include <cmath>

#include "engine/lens/shift_units.h"
#include "engine/stack/shift_rules.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/model/spec_resolution.h"
#include "rules/projector/optics_input.h"
#include "scene/convert.h"
#include "scene/projector_values.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

double Degrees(double radians) {
  constexpr double kRounding = 1e-9;
  // fmod leaves values between -360 and 360, so one turn brings them into range: 270 becomes -90
  // and -270 becomes 90. The margin makes -180 come out as 180, even when rounding has left it a
  // hair above.
  const double degrees = std::fmod(radians * 57.29577951308232, 360);
  if (degrees > 180 + kRounding) return degrees - 360;
  return degrees <= -180 + kRounding ? degrees + 360 : degrees;
}

// The projector's own axes know nothing of how the machine is rolled; those of its camera do.
SceneOrientation OrientationOf(const host::Object& projector) {
  const host::Object* const camera = FindProjectorCamera(projector.Cache());
  // While there is no camera, the projector's own matrix has to do.
  const host::Vector hpb = host::HpbFromRotation(camera ? camera->Global() : projector.Global());
  return {Degrees(hpb.x), Degrees(hpb.y), Degrees(hpb.z)};
}

// Where a machine stands: where it was built, or where it will be.
class MachinePlaces {
 public:
  MachinePlaces(const host::Object& projector, const host::Container& data)
      : at_(projector.Global()), rig_(projector.Cache()) {
    if (rig_) {
      turn_ = rig_->Local();
      // The rig's offset is given in the projector's axes, so the projector's matrix takes it into
      // the scene.
      origin_ = at_ * turn_.off;
    } else {
      origin_ = data.GetVector(param::kProjectorPoint);
    }
  }

  host::Vector Of(const StackCellPlacement& cell) const {
    const host::Object* unit = rig_ ? FindStackUnit(*rig_, cell) : nullptr;
    if (unit) return at_ * (turn_ * unit->Position());
    // No machine was found for this cell. Its offset is turned by the rig and then by the
    // projector, and added to an origin that is already in the scene.
    return origin_ + at_.Turn(turn_.Turn({cell.offset.x, cell.offset.y, 0}));
  }

 private:
  host::Matrix at_;
  const host::Object* rig_;
  host::Matrix turn_;
  host::Vector origin_;
};

}  // namespace

std::optional<ProjectorViewRecord> ReportProjectorView(const host::Object* projector,
                                                       const ProjectorSpec* spec) {
  if (!projector || projector->Type() != kCustomProjectorType) return std::nullopt;
  const host::Container& data = projector->Data();
  const ProjectorParameters p = ReadParameters(data);
  ProjectorSpec fresh;
  // A custom projector does without the catalogue. The record is declared outside this block
  // because spec may point to it until the function ends.
  if (!IsCustom(p) && !FoundSpec(p, spec)) {
    RefreshSpecOptics(fresh, quern::CurrentProjectorDatabase().get(), SpecRequestOf(p));
    spec = &fresh;
  }

  const StackLayout layout = StackLayoutOf(p, spec);
  const ImageCircle circle = ImageCircleOfNode(p, spec);
  const double width = PositiveWidth(p);
  const auto percent = [&](bool horizontal, double shift) {
    return ShiftPercent(horizontal, p.used_matrix_h, p.used_matrix_v, shift);
  };

  ProjectorViewRecord view;
  view.multi_machine = IsMultiMachineStack(layout);
  view.units = layout.units;
  view.units_cross = layout.units_cross;
  view.pitch = layout.pitch;
  view.cross_pitch = layout.cross_pitch;
  view.shift_h_percent = percent(true, p.shift_h);
  view.shift_v_percent = percent(false, p.shift_v);
  // An answer stored in the parameters wins over the computed one. It has to be known before the
  // cells are placed, as the placement is given it.
  view.stack_fits =
      p.one_shift_serves_all ? *p.one_shift_serves_all : StackFitsImageCircle(layout, circle, width);
  view.circle_usable = ImageCircleIsUsable(circle);
  view.orientation = OrientationOf(*projector);

  const MachinePlaces places(*projector, data);
  for (const StackCellPlacement& cell :
       StackCellPlacements(layout, circle, view.stack_fits, width, {p.shift_h, p.shift_v})) {
    // The flags for a single axis ignore a residual of up to 1e-9, which is taken for rounding.
    view.units_view.push_back({.row = cell.row,
                               .column = cell.column,
                               .cell_offset = {cell.offset.x, cell.offset.y, 0},
                               .position = FromHost(places.Of(cell)),
                               .shift_h_percent = percent(true, cell.shift.x),
                               .shift_v_percent = percent(false, cell.shift.y),
                               .clamped = CellShiftClamped(cell),
                               .clamped_h = std::abs(cell.residual.x) > 1e-9,
                               .clamped_v = std::abs(cell.residual.y) > 1e-9,
                               .miss_distance = StackUnitMissDistance(cell, width).distance,
                               .orientation = view.orientation});
  }
  return view;
}

}  // namespace halvo
