#include "report/document/scene_data.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <numbers>

#include "engine/lens/optics_edits.h"
#include "host/ids.h"
#include "projector/state/lit_cone.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/service.h"
#include "report/report_projector_view.h"
#include "rules/model/spec_resolution.h"
#include "rules/projector/optics_input.h"
#include "scene/convert.h"
#include "scene/manager_state.h"
#include "scene/mapped_cameras.h"
#include "scene/marker_hash.h"
#include "scene/projector_values.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

std::string KeyOf(const char* kind, const host::Object& object) {
  std::array<char, 24> digits;
  std::snprintf(digits.data(), digits.size(), "%016llx",
                static_cast<unsigned long long>(ObjectMarkerHash(&object)));
  return std::string(kind) + digits.data();
}

void CollectCameras(host::Object* first, std::vector<host::Object*>& cameras) {
  for (host::Object* object = first; object; object = object->Next()) {
    if (object->Type() == host::type::kCamera && !IsMappedCamera(*object)) cameras.push_back(object);
    CollectCameras(object->FirstChild(), cameras);
  }
}

ReportRigMachine MachineOf(const StackUnitView& unit, std::int32_t letter) {
  // The report counts along the pile first.
  return {.letter = letter,
          .column = unit.row,
          .row = unit.column,
          .offset_x = unit.cell_offset.x,
          .offset_y = unit.cell_offset.y,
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

void FillModel(ReportProjectorRow& row, const host::Container& data, const ProjectorParameters& p,
               const ProjectorSpec* spec) {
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
  row.lens = data.GetText(param::kLensText);
  if (!spec) return;
  row.lumens = spec->lumens;
  row.power_w = spec->power_w;
  row.throw_min = spec->tr_min;
  row.throw_max = spec->tr_max;
}

void FillRig(ReportProjectorRow& row, const ProjectorViewRecord& view) {
  row.rig_columns = std::max(view.units, 1);
  row.rig_rows = std::max(view.units_cross, 1);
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
  row.lens_exit = cone.frame.off;
  row.direction_known = true;
  const double up = -cone.frame.v3.y / cone.frame.v3.Length();
  row.tilt = std::asin(std::clamp(up, -1.0, 1.0)) * 180 / std::numbers::pi;
  row.distance = cone.distance;
  row.image_width = cone.screen_width;
  row.image_height = cone.screen_width * cone.aspect;
  const double square_metres = row.image_width * row.image_height / 10000;
  if (square_metres > 0) row.lux = cone.lumens / square_metres;
}

ReportProjectorRow RowOf(const host::Object& projector, std::size_t number) {
  const host::Container& data = projector.Data();
  const ProjectorParameters p = ReadParameters(data);
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  const quern::ProjectorRow* const model =
      catalogue && !IsCustom(p) ? quern::FindProjector(*catalogue, p.projector_id) : nullptr;
  // The meshes of a complete record would take long, and no report needs them.
  ProjectorSpec record;
  RefreshSpecOptics(record, catalogue.get(), SpecRequestOf(p));
  const ProjectorSpec* const spec = FoundSpec(p, &record);

  ReportProjectorRow row;
  row.label = "P" + std::to_string(number);
  row.name = projector.Name();
  row.key = ProjectorKey(projector);
  row.group = data.GetText(param::kGroupName);
  row.active = ProjectorActive(projector);
  row.emits = ProjectorEmits(projector);
  FillModel(row, data, p, spec);
  if (model) {
    const std::int32_t factor = OpticsPixelFactor(true, model->HasQuadPixelDrive, p.quad_pixel_drive);
    row.resolution_x = model->MatrixH * factor;
    row.resolution_y = model->MatrixV * factor;
  }
  if (const auto view = ReportProjectorView(&projector, spec)) FillRig(row, *view);
  if (const auto cone = ProjectorConeForReport(projector)) {
    FillBeam(row, *cone);
  } else {
    row.lens_exit = FromHost(data.GetVector(param::kProjectorPoint));
  }
  return row;
}

}  // namespace

std::string ProjectorKey(const host::Object& projector) {
  return KeyOf("proj:", projector);
}

std::string CameraKey(const host::Object& camera) {
  return KeyOf("cam:", camera);
}

std::vector<host::Object*> CollectSceneCameras(const host::Document& document) {
  std::vector<host::Object*> cameras;
  CollectCameras(document.FirstObject(), cameras);
  return cameras;
}

ReportScene CollectReportScene(const host::Document& document) {
  ReportScene scene;
  scene.document_name = document.path.empty() ? document.Name() : document.path.filename().string();
  if (const auto catalogue = quern::CurrentProjectorDatabase()) {
    scene.database_version = catalogue->manifest.version;
  }
  scene.cameras = {{std::string(kTopViewKey), "Camera: top view", "Top view"},
                   {std::string(kCurrentViewKey), "Camera: current viewport", "Viewport"}};
  for (const host::Object* camera : CollectSceneCameras(document)) {
    scene.cameras.push_back({CameraKey(*camera), "Camera: " + camera->Name(), camera->Name()});
  }
  for (const host::Object* projector : CollectProjectorsUnder(document.FirstObject())) {
    scene.projectors.push_back(RowOf(*projector, scene.projectors.size() + 1));
    scene.cameras.push_back(CameraOf(scene.projectors.back()));
  }
  return scene;
}

}  // namespace halvo
