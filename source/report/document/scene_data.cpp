/*
 * Gathers what a report needs from a scene: a row of values for each projector and a list of views
 * to choose from. RowOf reads a projector's parameters and resolved model, then fills in model,
 * rig and beam in turn, leaving defaults where one of them is unavailable. Along the way a change
 * key collects the receivers, lights and projectors. Every camera choice gets a look value based
 * on that key, so a change to any of these shows in all of them.
 */
#include "report/document/scene_data.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <iterator>
#include <numbers>

#include "engine/lens/optics_edits.h"
#include "host/ids.h"
#include "host/object_walk.h"
#include "host/viewport.h"
#include "interaction/receivers.h"
#include "projector/state/lit_cone.h"
#include "projector/state/projector_state.h"
#include "projectordatabase/catalogue/queries.h"
#include "projectordatabase/catalogue/service.h"
#include "report/report_projector_view.h"
#include "rules/projector/optics_input.h"
#include "scene/change_key.h"
#include "scene/convert.h"
#include "scene/manager_state.h"
#include "scene/mapped_cameras.h"
#include "scene/marker_hash.h"
#include "scene/projector_values.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

// The marker hash is written as 16 hex digits with leading zeros, so a hash of 255 gives
// "proj:00000000000000ff". With the closing zero that takes 17 of the 24 characters.
std::string KeyOf(const char* kind, const host::Object& object) {
  std::array<char, 24> digits;
  std::snprintf(digits.data(), digits.size(), "%016llx",
                static_cast<unsigned long long>(ObjectMarkerHash(&object)));
  return std::string(kind) + digits.data();
}

// A cell's place in its stack, to the right and up as the rolled machines hang. Cells count to the left.
Vector3D LevelledOffset(const StackUnitView& unit) {
  // Turns the offset by the bank angle. At a bank of 90 degrees, a cell 10 to the right of the
  // middle comes out at (0, -10), straight below it.
  const double bank = unit.orientation.bank_deg * std::numbers::pi / 180;
  const double right = -unit.cell_offset.x, up = unit.cell_offset.y;
  return {right * std::cos(bank) + up * std::sin(bank), up * std::cos(bank) - right * std::sin(bank), 0};
}

ReportRigMachine MachineOf(const StackUnitView& unit, std::int32_t letter) {
  const Vector3D from_middle = LevelledOffset(unit);
  return {.letter = letter,
          .row = unit.row,
          .column = unit.column,
          .offset_x = from_middle.x,
          .offset_y = from_middle.y,
          .lens_exit = unit.position,
          .shift_h = unit.shift_h_percent,
          .shift_v = unit.shift_v_percent,
          .lands_off = unit.clamped,
          .lands_off_distance = unit.miss_distance,
          .heading = unit.orientation.heading_deg,
          .pitch = unit.orientation.pitch_deg,
          .bank = unit.orientation.bank_deg,
          .short_h = unit.clamped_h,
          .short_v = unit.clamped_v};
}

// A custom projector is described by its parameters alone. Otherwise the names come from the
// stored texts, so they appear even when no spec is found; lens, lumens, power, throw and
// resolution then keep their defaults.
void FillModel(ReportProjectorRow& row, const host::Container& data, const ProjectorParameters& p,
               const ResolvedModel& model) {
  if (IsCustom(p)) {
    row.custom = true;
    row.resolution_x = p.matrix_h;
    row.resolution_y = p.matrix_v;
    row.model = "Custom projector";
    row.lumens = p.lumens;
    row.throw_min = p.throw_ratio_min;
    row.throw_max = p.throw_ratio_max;
    return;
  }
  row.brand = data.GetText(param::kBrandText);
  row.model = data.GetText(param::kModelText);
  const ProjectorSpec* const spec = FoundSpec(p, model.spec.get());
  if (!spec) return;
  // The lens that the record chose, where the projector leaves the choice to it.
  row.lens =
      quern::BuildProjectorSpecSheet(*model.catalogue, p.projector_id, spec->lens_id, p.quad_pixel_drive)
          .lens_display_name;
  row.lumens = spec->lumens;
  row.power_w = spec->power_w;
  row.throw_min = spec->tr_min;
  row.throw_max = spec->tr_max;
  // The factor applies to both sides of the matrix: with a factor of 2, 1920 x 1200 becomes 3840 x
  // 2400.
  const std::int32_t factor = OpticsPixelFactor(true, spec->has_quad_pixel_drive, p.quad_pixel_drive);
  row.resolution_x = spec->matrix_h * factor;
  row.resolution_y = spec->matrix_v * factor;
}

// Counts below 1 are raised to 1, so a single machine reads as a rig of 1 by 1. Single machines
// are listed only for a rig of several, with letters that count from 0.
void FillRig(ReportProjectorRow& row, const ProjectorViewRecord& view) {
  row.piled = std::max(view.units, 1);
  row.beside = std::max(view.units_cross, 1);
  row.heading = view.orientation.heading_deg;
  row.pitch = view.orientation.pitch_deg;
  row.bank = view.orientation.bank_deg;
  row.shift_h = view.shift_h_percent;
  row.shift_v = view.shift_v_percent;
  row.fits = view.stack_fits;
  row.image_circle = view.circle_usable;
  if (!view.multi_machine) return;
  for (const StackUnitView& unit : view.units_view) {
    row.machines.push_back(MachineOf(unit, static_cast<std::int32_t>(row.machines.size())));
  }
}

void FillBeam(ReportProjectorRow& row, const ProjectorCone& cone) {
  // On its side when the width axis of the picture rises more steeply than its height axis. The
  // small margin keeps rounding from deciding when both are equal.
  row.stands_on_side = std::abs(cone.frame.v1.y) > std::abs(cone.frame.v2.y) + 1e-6;
  row.lens_exit = cone.frame.off;
  row.direction_known = true;
  // The third axis of the frame points against the beam, hence the minus: an axis of (0, -1, 1)
  // gives a tilt of 45 degrees upwards. Rounding can push the quotient just past 1, where asin has
  // no result, so it is clamped.
  const double up = -cone.frame.v3.y / cone.frame.v3.Length();
  row.tilt = std::asin(std::clamp(up, -1.0, 1.0)) * 180 / std::numbers::pi;
  row.distance = cone.distance;
  row.image_width = cone.screen_width;
  row.image_height = cone.screen_width * cone.aspect;
  // Sizes are in centimetres: 400 x 225 makes 9 square metres, and 9000 lumens on them give 1000
  // lux. An empty picture keeps the default instead of dividing by zero.
  const double square_metres = row.image_width * row.image_height / 10000;
  if (square_metres > 0) row.lux = cone.lumens / square_metres;
}

// A projector without a state still gets a row, with an empty resolved model.
ReportProjectorRow RowOf(const host::Object& projector, std::size_t number) {
  const host::Container& data = projector.Data();
  const ProjectorParameters p = ReadParameters(data);
  ProjectorState* const state = StateOf(projector);
  const ResolvedModel model = state ? state->model.Resolve(data) : ResolvedModel();

  ReportProjectorRow row;
  row.label = "P" + std::to_string(number);
  row.name = projector.Name();
  row.key = ProjectorKey(projector);
  row.group = data.GetText(param::kGroupName);
  row.active = ProjectorActive(projector);
  row.emits = ProjectorEmits(projector);
  row.lamp = data.GetBool(param::kLamp, true);
  FillModel(row, data, p, model);
  if (const auto view = ReportProjectorView(&projector, model.spec.get())) FillRig(row, *view);
  if (const auto cone = ProjectorConeForReport(projector)) {
    FillBeam(row, *cone);
  } else {
    // Without a cone the stored point serves as the lens exit, and the direction is not marked as
    // known.
    row.lens_exit = FromHost(data.GetVector(param::kProjectorPoint));
  }
  return row;
}

// Of what a camera sees whoever looks through it.
ChangeKey LookOfSurroundings(const host::Document& document) {
  ChangeKey key;
  for (const SceneObject& object : CollectReceivers(document.FirstObject())) {
    const bool shows = object.receives || object.object->Type() == host::type::kLight;
    if (shows) key.Add(object.object->Id()).Add(ObjectStateKey(*object.object));
  }
  return key;
}

// The global matrix is added beside the change counts because a projector also moves when its
// parent does, without a change of its own.
std::uint64_t LookOf(const host::Object& projector) {
  ChangeKey key;
  key.Add(projector.Id())
      .Add(projector.Global())
      .Add(std::uint64_t{projector.ChangeCount(host::change::kMatrix | host::change::kData)});
  return key.Value();
}

}  // namespace

std::string ProjectorKey(const host::Object& projector) {
  return KeyOf("proj:", projector);
}

std::string CameraKey(const host::Object& camera) {
  return KeyOf("cam:", camera);
}

// The pointers belong to the document and hold only as long as its objects do.
std::vector<host::Object*> CollectSceneCameras(const host::Document& document) {
  std::vector<host::Object*> cameras;
  host::ForEachObject(document.FirstObject(), [&](host::Object& object) {
    if (object.Type() == host::type::kCamera && !IsMappedCamera(object)) cameras.push_back(&object);
  });
  return cameras;
}

ReportScene CollectReportScene(const host::Document& document) {
  ReportScene scene;
  // A document without a path goes by its name.
  scene.document_name = document.path.empty() ? document.Name() : document.path.filename().string();
  if (const auto catalogue = quern::CurrentProjectorDatabase()) {
    scene.database_version = catalogue->manifest.version;
  }
  // Grows with each projector in the loop below, so it is complete only after the last one. That
  // is why the projectors' cameras wait in a list of their own and get their look afterwards.
  ChangeKey everything = LookOfSurroundings(document);
  std::vector<ReportCameraChoice> from_projectors;
  for (const host::Object* projector : CollectProjectorsUnder(document.FirstObject())) {
    // The number is taken before the row is added, so the first projector is P1.
    scene.projectors.push_back(RowOf(*projector, scene.projectors.size() + 1));
    everything.Add(LookOf(*projector));
    from_projectors.push_back(CameraOf(scene.projectors.back()));
  }
  // Whose light is off can still stand in a beam.
  for (ReportCameraChoice& camera : from_projectors) camera.look = everything.Value();

  const auto add = [&](std::string key, const std::string& name, const std::string& short_label,
                       const ChangeKey& look) {
    scene.cameras.push_back({.key = std::move(key),
                             .label = "Camera: " + name,
                             .short_label = short_label,
                             .look = look.Value()});
  };
  add(std::string(kTopViewKey), "top view", "Top view", everything);
  const host::View& view = document.ActiveView();
  // Each view extends a copy, so its own position and settings change its look alone and don't
  // leak into the views that follow.
  add(std::string(kCurrentViewKey), "current viewport", "Viewport",
      ChangeKey(everything).Add(view.CameraMatrix()).Add(view.PixelSize(1) * view.frame.Width()));
  for (const host::Object* camera : CollectSceneCameras(document)) {
    add(CameraKey(*camera), camera->Name(), camera->Name(),
        ChangeKey(everything)
            .Add(camera->Global())
            .Add(std::uint64_t{camera->ChangeCount(host::change::kData)}));
  }
  // Appended last, which puts the projectors' views after the top view, the viewport and the scene
  // cameras.
  std::move(from_projectors.begin(), from_projectors.end(), std::back_inserter(scene.cameras));
  return scene;
}

}  // namespace halvo
