/*
 * Builds a projector's record from catalogue rows, or from its own parameters when the catalogue
 * can't supply one. The full resolution goes from the projector's row to the lens relation, then
 * to the models and last to the accessories, because each step needs the lens that the one before
 * settled. The refresh takes the same data sheet, throw window and accessories through shared
 * helpers but converts no mesh. Both leave the record untouched when there is no catalogue or no
 * row for the projector.
 */
#include "rules/model/spec_resolution.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/geometry/units.h"
#include "engine/lens/accessory_choice.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/models.h"
#include "projectordatabase/catalogue/queries.h"
#include "projectordatabase/catalogue/resolution.h"
#include "rules/model/accessory_set.h"
#include "rules/model/custom_parameters.h"
#include "rules/model/spec_geometry.h"
#include "rules/projector/custom_projector_fields.h"

namespace halvo {
namespace {

// 0 means that there is no usable ratio. The range is tested before the cast, since casting a
// double that doesn't fit is undefined; a value that is no number fails the test too. 16.0 gives
// 16, 0.4 gives 0.
std::int32_t RatioPart(double value) {
  const double rounded = std::round(value);
  return rounded >= 1 && rounded <= std::numeric_limits<std::int32_t>::max()
             ? static_cast<std::int32_t>(rounded)
             : 0;
}

void TakeDataSheet(ProjectorSpec& spec, const quern::ProjectorRow& row) {
  spec.projector_found = true;
  spec.lumens = quern::PublishedLumens(row);
  spec.datasheet_max = row.StackMaxWNF;
  spec.datasheet_pitch = row.StackHeightWNF;
  spec.weight_kg = row.Weight;
  spec.power_w = row.PowerNormal220;
}

void TakeImage(ProjectorSpec& spec, const quern::ProjectorRow& row) {
  // At least one pixel each way, so that a row without a matrix size can't put a 0 into later
  // divisions.
  spec.matrix_h = std::max(row.MatrixH, 1);
  spec.matrix_v = std::max(row.MatrixV, 1);
  spec.image_ratio_h = RatioPart(row.ImageRatioH);
  spec.image_ratio_v = RatioPart(row.ImageRatioV);
  spec.has_quad_pixel_drive = row.HasQuadPixelDrive;
}

// The part of a relation that the refresh needs as well. Formulas and the lens centre are added by
// TakeLens, for a full resolution.
void TakeThrowAndShift(ProjectorSpec& spec, const quern::ProjectorRow& row,
                       const quern::LensRelation& relation) {
  const quern::ThrowWindow window = quern::CommercialWindow(relation);
  spec.tr_min = window.low;
  spec.tr_max = window.high;
  spec.loss_w = relation.LuminosityLossW;
  spec.loss_t = relation.LuminosityLossT;
  spec.image_circle = relation.ImageCirclePoints;
  spec.aspect_vh = MatrixAspect(row.MatrixH, row.MatrixV);
}

void TakeLens(ProjectorSpec& spec, const quern::ProjectorRow& row, const quern::LensRelation& relation) {
  spec.relation_found = true;
  // Replaces the requested lens by the one of the relation: a request for lens 0 that resolves to
  // lens 7 leaves 7 in the record.
  spec.lens_id = relation.IdLens;
  TakeThrowAndShift(spec, row, relation);
  spec.formula_lwsw = relation.FormulaRatioLWSW;
  spec.formula_ltsw = relation.FormulaRatioLTSW;
  spec.formula_lwl = relation.FormulaRatioLWL;
  spec.formula_ltl = relation.FormulaRatioLTL;
  spec.center_lens_x = relation.CenterLensX;
  spec.center_lens_y = relation.CenterLensY;
}

// Null when the catalogue has no such model. Each call converts the mesh anew, which is the cost
// that the refresh avoids.
SharedSpecMesh MeshOfModel(const quern::ProjectorDatabase& catalogue, const std::string& model_name) {
  const quern::ParsedModel3D* model = quern::GetModel3D(catalogue, model_name);
  return model ? std::make_shared<const SpecMesh>(ModelToSpecMesh(*model, kCentimetres)) : nullptr;
}

}  // namespace

// May run on a record that is already filled. Without meshes the mesh flags are still set while
// the mesh pointers become null, so a reader has to test the pointer and not just the flag.
void ResolveSpecAccessories(ProjectorSpec& spec, const quern::ProjectorDatabase& catalogue,
                            quern::RowId projector, quern::RowId lens, std::int32_t frame_choice,
                            std::int32_t accessory_choice, bool with_meshes) {
  const AccessoryResolution set = ResolveAccessorySet(catalogue, projector, lens, frame_choice,
                                                      {DecodeAccessoryChoice(accessory_choice)});
  const auto mesh_of = [&](bool has_mesh, const std::string& model_name) {
    return has_mesh && with_meshes ? MeshOfModel(catalogue, model_name) : nullptr;
  };

  const StackFrameSummary& frame = set.frame;
  spec.has_db_frame = frame.has_frame;
  spec.db_frame_has_mesh = frame.has_frame && frame.model_has_polygons;
  spec.db_frame_mesh = mesh_of(spec.db_frame_has_mesh, frame.model_name);
  // Without a frame the details below keep their former values; has_db_frame tells whether they
  // count.
  if (frame.has_frame) {
    spec.db_frame_accessory_id = frame.frame_accessory_id;
    spec.db_frame_label = frame.name;
    spec.db_frame_type = frame.frame_type_id;
    spec.db_frame_max_table = frame.stack_max_table_mount;
    spec.db_frame_max_ceiling = frame.stack_max_ceiling_mount;
    spec.db_frame_pitch = frame.stack_height;
    spec.db_frame_weight = frame.weight;
    spec.db_frame_conflict = frame.conflict;
    spec.db_frame_material_id = frame.material_id;
    // A model without a box leaves the size as it was.
    if (frame.has_model_box) spec.db_frame_size = frame.model_size * kCentimetres;
  }

  const auto spec_accessory = [&](const ResolvedAccessory& a) {
    return SpecAccessory{a.accessory_id, a.name,     a.conflict,
                         a.material_id,  a.has_mesh, mesh_of(a.has_mesh, a.model_name)};
  };
  // Emptied first, or a refresh would append the same caps again.
  spec.caps.clear();
  for (const ResolvedAccessory& cap : set.caps) spec.caps.push_back(spec_accessory(cap));
  spec.has_chosen_accessory = !set.chosen.empty();
  // Reset to an empty accessory when nothing is chosen, so that an earlier choice doesn't linger.
  spec.chosen_accessory = set.chosen.empty() ? SpecAccessory{} : spec_accessory(set.chosen.front());
  spec.clashes = set.clashes;
}

bool ResolveSpec(ProjectorSpec& spec, const quern::ProjectorDatabase* catalogue, const SpecRequest& request) {
  // Both tests come before the first write, which is what keeps the record as it was when the
  // result is false.
  if (!catalogue || request.projector_id <= 0) return false;
  const quern::ProjectorRow* row = quern::FindProjector(*catalogue, request.projector_id);
  if (!row) return false;

  const quern::ProjectorLensResolution parts =
      quern::ResolveProjectorLens(*catalogue, request.projector_id, request.lens_id, false);
  spec.projector_id = request.projector_id;
  // Provisional: TakeLens overwrites it when a relation is found. Without one, the requested lens
  // stays and relation_found isn't set.
  spec.lens_id = request.lens_id;
  spec.body_material_id = parts.projector.material_id;
  spec.tint = request.tint;
  TakeDataSheet(spec, *row);
  TakeImage(spec, *row);
  if (parts.resolved_lens_id > 0) {
    const auto* relation = quern::FindRelation(*catalogue, request.projector_id, parts.resolved_lens_id);
    if (relation) TakeLens(spec, *row, *relation);
  }

  const quern::ParsedModel3D* body = quern::GetModel3D(*catalogue, row->Model3DName);
  const quern::ParsedModel3D* lens = nullptr;
  // Reads the record's lens and not the request's, since a relation may have replaced it above.
  if (spec.lens_id > 0) {
    spec.lens_material_id = parts.lens.material_id;
    const quern::LensRow* lens_row = quern::FindLens(*catalogue, spec.lens_id);
    if (lens_row) lens = quern::GetModel3D(*catalogue, lens_row->Model3DName);
  }
  FillSpecGeometry(spec, body, lens);
  // Needs the mesh flag that FillSpecGeometry has just set; the flag also stands for a model that
  // isn't null.
  if (spec.has_body_mesh) spec.body_slots = quern::CollectSlotFaceGroups(parts.projector, *body);
  if (spec.has_lens_mesh) spec.lens_slots = quern::CollectSlotFaceGroups(parts.lens, *lens);

  // Comes after the lens is settled, because the accessories and their clashes depend on the lens
  // in use.
  ResolveSpecAccessories(spec, *catalogue, request.projector_id, spec.lens_id, request.frame_choice,
                         request.accessory_choice, true);
  return true;
}

void RefreshSpecOptics(ProjectorSpec& spec, const quern::ProjectorDatabase* catalogue,
                       const SpecRequest& request) {
  if (!catalogue || request.projector_id <= 0) return;
  const quern::ProjectorRow* row = quern::FindProjector(*catalogue, request.projector_id);
  if (!row) return;
  TakeDataSheet(spec, *row);

  quern::RowId lens = request.lens_id;
  const quern::LensRelation* relation =
      lens > 0 ? quern::FindRelation(*catalogue, request.projector_id, lens) : nullptr;
  // A lens that has no relation to this projector falls back to the projector's default one. If
  // that is missing too, the throw window stays and the requested lens id goes on to the
  // accessories.
  if (!relation) relation = quern::DefaultRelationOfProjector(*catalogue, request.projector_id);
  if (relation) {
    lens = relation->IdLens;
    TakeThrowAndShift(spec, *row, *relation);
  }
  ResolveSpecAccessories(spec, *catalogue, request.projector_id, lens, request.frame_choice,
                         request.accessory_choice, false);
}

ProjectorSpec SpecOfParameters(const ProjectorParameters& p) {
  ProjectorSpec spec;
  spec.matrix_h = std::max(1, p.matrix_h);
  spec.matrix_v = std::max(1, p.matrix_v);
  // The names refer to the record's own body_size, which is assigned in the same statement.
  const auto& [width, height, depth] = spec.body_size = CustomBodySize(p);
  // The middle of the body's lower edge at positive depth: a body 30 wide, 10 high and 20 deep
  // gives (0, -5, 10).
  spec.base_pivot = {0, -height / 2, depth / 2};

  // In centimetres. Lens lengths may be 0 as parameters, and this keeps each part of the lens from
  // collapsing to no length.
  constexpr double kShortest = 0.001;
  CasingPresetCm& lens = spec.fallback_lens_shape;
  lens.type = p.lens_type;
  // Otherwise the preset's own diameter stays.
  if (p.lens_diameter > 0) lens.diameter = p.lens_diameter;
  lens.l1 = std::max(kShortest, p.lens_l1);
  lens.l2 = std::max(kShortest, p.lens_l2);
  lens.l3 = std::max(kShortest, p.lens_l3);
  return spec;
}

}  // namespace halvo
