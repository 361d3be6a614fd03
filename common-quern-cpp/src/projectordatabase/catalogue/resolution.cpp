/*
 * Works out which lens, 3-D models and materials a projector in the scene gets, and reports each
 * outcome as a status beside the ids. ResolveProjectorLens leads the way: it finds the projector
 * row, lets the relations decide the lens, then fills one ResolvedPart for each of the two.
 * Projectors and accessories take a single material for the whole model, while a lens is first
 * split by its named material slots and falls back to a single material when no slot applies. The
 * zones stored in a part are later turned into face lists by CollectSlotFaceGroups. Nothing is
 * kept between calls; everything comes from the catalogue passed in.
 */
#include "projectordatabase/catalogue/resolution.h"

#include <algorithm>
#include <string_view>

#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/models.h"

namespace quern {
namespace {

// The label must match exactly, and the first row wins when several share it. 0 stands for no such
// material, which StatusOfMaterial reports as kNone.
RowId FindMaterialByLabel(const ProjectorDatabase& catalogue, std::string_view label) {
  const auto found = std::ranges::find(catalogue.PbrMaterial, label, &PbrMaterialRow::Label);
  return found == catalogue.PbrMaterial.end() ? 0 : found->IdPbrMaterial;
}

RowId FindLensBodyMaterial(const ProjectorDatabase& catalogue) {
  return FindMaterialByLabel(catalogue, "LensBody");
}

// A lit id of 0 means there is no separate lit material, so the one at rest stays: rest 4 and lit
// 0 give 4 even while projecting, rest 4 and lit 9 give 9.
RowId ActiveMaterial(RowId at_rest, RowId lit, bool projecting) {
  return projecting && lit > 0 ? lit : at_rest;
}

// Fills the model fields of the part and returns null when there is no model; the part then keeps
// its name, with counts of 0 and has_mesh false.
const ParsedModel3D* LoadPartModel(const ProjectorDatabase& catalogue, const std::string& name,
                                   ResolvedPart& part) {
  part.model_name = name;
  const ParsedModel3D* model = GetModel3D(catalogue, name);
  if (!model) return nullptr;
  part.procedural = model->procedural;
  part.has_mesh = !model->procedural && !model->faces.empty();
  part.face_count = static_cast<std::int32_t>(model->faces.size());
  // All faces count as unzoned until ResolveZones takes off those of the applied zones.
  part.unzoned_face_count = part.face_count;
  return model;
}

// Only kUsed makes an id fit for use. A row without a label is found but still not used.
MaterialStatus StatusOfMaterial(const ProjectorDatabase& catalogue, RowId id) {
  if (id < 1) return MaterialStatus::kNone;
  const PbrMaterialRow* material = FindPbrMaterial(catalogue, id);
  if (!material) return MaterialStatus::kMissing;
  return material->Label.empty() ? MaterialStatus::kUnnamed : MaterialStatus::kUsed;
}

// Projectors and accessories: one material for the whole model.
template <class Row>
ResolvedPart PlainModelInfo(const ProjectorDatabase& catalogue, const Row& row) {
  ResolvedPart part;
  part.part_status = PartStatus::kWithoutSlots;
  part.material_status = StatusOfMaterial(catalogue, row.IdPbrMaterial);
  // For any other status material_id stays 0, and the status tells why.
  if (part.material_status == MaterialStatus::kUsed) part.material_id = row.IdPbrMaterial;
  LoadPartModel(catalogue, row.Model3DName, part);
  return part;
}

// Lists the slots that have a name, in slot order, with their face counts and candidate materials.
// Which candidate is used is left to ChooseZoneMaterial.
std::vector<PartZone> NamedSlots(const ProjectorDatabase& catalogue, const ParsedModel3D& model) {
  std::vector<std::int32_t> faces(model.material_names.size());
  for (const std::int32_t material : model.face_materials) {
    // Faces whose material index lies outside the slot list are counted nowhere, so they end up
    // among the unzoned ones.
    if (material >= 0 && static_cast<std::size_t>(material) < faces.size()) ++faces[material];
  }

  std::vector<PartZone> zones;
  for (std::size_t slot = 0; slot < model.material_names.size(); ++slot) {
    const std::string& name = model.material_names[slot];
    if (name.empty()) continue;
    PartZone& zone = zones.emplace_back();
    zone.slot_index = static_cast<std::int32_t>(slot);
    zone.slot_name = name;
    zone.face_count = faces[slot];
    // Provisional: it lasts only for a slot that has a rule but no faces. ChooseZoneMaterial
    // overwrites it for applied zones.
    zone.status = ZoneStatus::kWithoutFaces;
    // The slot "LensOn" is the part that lights up, "LensOff" the part around it that never does.
    if (name == "LensOn") {
      zone.id_pbr_material_rest = FindLensOffMaterial(catalogue);
      zone.id_pbr_material_on = FindLensOnMaterial(catalogue);
    } else if (name == "LensOff") {
      zone.id_pbr_material_rest = FindLensBodyMaterial(catalogue);
    } else {
      zone.status = ZoneStatus::kWithoutRule;
    }
    zone.applied = zone.status != ZoneStatus::kWithoutRule && zone.face_count > 0;
  }
  return zones;
}

// Follows the same rule as ActiveMaterial but records which case held. If the lit material is
// chosen and its row has no label, the zone becomes kMaterialMissing; it doesn't go back to the
// one at rest.
void ChooseZoneMaterial(const ProjectorDatabase& catalogue, bool projecting, PartZone& zone) {
  const bool lit = projecting && zone.id_pbr_material_on > 0;
  const RowId id = lit ? zone.id_pbr_material_on : zone.id_pbr_material_rest;
  if (StatusOfMaterial(catalogue, id) == MaterialStatus::kUsed) {
    zone.material_id = id;
    zone.status = lit ? ZoneStatus::kLit : ZoneStatus::kAtRest;
  } else {
    zone.status = ZoneStatus::kMaterialMissing;
  }
}

// The checks run from the most basic to the most specific, and the first that holds names the
// status. The null check has to come before model is dereferenced. Zones are listed only once all
// checks are passed.
PartStatus ResolveZones(const ProjectorDatabase& catalogue, const ParsedModel3D* model, bool projecting,
                        ResolvedPart& part) {
  if (part.model_name.empty()) return PartStatus::kWithoutSlots;
  if (!model) return PartStatus::kNoModel;
  if (model->procedural) return PartStatus::kProcedural;
  if (std::ranges::all_of(model->material_names, &std::string::empty)) return PartStatus::kWithoutSlots;
  // Slots can only be assigned when each face has exactly one material index.
  if (model->faces.empty() || model->face_materials.size() != model->faces.size()) {
    return PartStatus::kNoFaceMaterials;
  }

  part.zones = NamedSlots(catalogue, *model);
  PartStatus status = PartStatus::kNoZoneApplies;
  for (PartZone& zone : part.zones) {
    if (!zone.applied) continue;
    ChooseZoneMaterial(catalogue, projecting, zone);
    // With 100 faces, 30 in LensOn and 50 in LensOff, 20 remain unzoned. The faces are taken off
    // even when the zone's material is missing, and the part still counts as kZoned.
    part.unzoned_face_count -= zone.face_count;
    status = PartStatus::kZoned;
  }
  return status;
}

// Needs part_status to be set already. The order of preference is zones, then the shared LensBody
// material, then the lens's own one; material_id stays 0 in the zoned case and when nothing usable
// is found.
void ChooseLensMaterial(const ProjectorDatabase& catalogue, const LensRow& lens, ResolvedPart& part) {
  if (part.part_status == PartStatus::kZoned) {
    part.material_status = MaterialStatus::kByZone;
    return;
  }
  if (const RowId body = FindLensBodyMaterial(catalogue); body > 0) {
    part.material_id = body;
    part.material_status = MaterialStatus::kLensBody;
    return;
  }
  switch (StatusOfMaterial(catalogue, lens.IdPbrMaterial)) {
    case MaterialStatus::kUsed:
      part.material_id = lens.IdPbrMaterial;
      part.material_status = MaterialStatus::kOwn;
      break;
    case MaterialStatus::kUnnamed:
      part.material_status = MaterialStatus::kOwnUnnamed;
      break;
    default:
      part.material_status = MaterialStatus::kNotFound;
  }
}

}  // namespace

// A relation to the asked lens wins, then the projector's default relation. Without either, the
// asked id comes back unchanged, so the result can be below 1 or belong to a lens that doesn't
// fit. For example, asking for lens 12 with no relation, where the default is lens 5, gives 5 and
// kDefaultInstead.
RowId ResolveLensIdOfProjector(const ProjectorDatabase& catalogue, RowId projector, RowId lens,
                               LensStatus* status) {
  const bool asked = lens >= 1;
  const LensRelation* relation = asked ? FindRelation(catalogue, projector, lens) : nullptr;
  LensStatus found = LensStatus::kRelated;
  if (!relation) {
    relation = DefaultRelationOfProjector(catalogue, projector);
    if (relation) {
      found = asked ? LensStatus::kDefaultInstead : LensStatus::kDefault;
    } else {
      found = asked ? LensStatus::kUnrelatedKept : LensStatus::kNoDefault;
    }
  }
  if (status) *status = found;
  return relation ? relation->IdLens : lens;
}

ProjectorLensResolution ResolveProjectorLens(const ProjectorDatabase& catalogue, RowId projector, RowId lens,
                                             bool projecting) {
  ProjectorLensResolution resolution;
  resolution.projector_id = projector;
  resolution.lens_id = lens;
  resolution.projecting = projecting;
  const ProjectorRow* projector_row = FindProjector(catalogue, projector);
  // lens_status keeps its initial kNoProjector here, and lens_id still holds what was asked for.
  if (!projector_row) return resolution;
  resolution.projector_found = true;
  resolution.projector = ProjectorModelInfo(catalogue, *projector_row);

  resolution.resolved_lens_id = ResolveLensIdOfProjector(catalogue, projector, lens, &resolution.lens_status);
  if (resolution.resolved_lens_id < 1) return resolution;
  if (const LensRow* lens_row = FindLens(catalogue, resolution.resolved_lens_id)) {
    resolution.lens_found = true;
    resolution.lens = LensModelInfo(catalogue, *lens_row, projecting);
  } else {
    // Replaces the status from the relations: a relation, or the caller, may name a lens that has
    // no row.
    resolution.lens_status = LensStatus::kNotInTheCatalogue;
  }
  return resolution;
}

ResolvedPart ProjectorModelInfo(const ProjectorDatabase& catalogue, const ProjectorRow& projector) {
  return PlainModelInfo(catalogue, projector);
}

ResolvedPart AccessoryModelInfo(const ProjectorDatabase& catalogue, const AccessoryRow& accessory) {
  return PlainModelInfo(catalogue, accessory);
}

// The order matters: the zones need the loaded model, and the material choice needs the part
// status.
ResolvedPart LensModelInfo(const ProjectorDatabase& catalogue, const LensRow& lens, bool projecting) {
  ResolvedPart part;
  const ParsedModel3D* model = LoadPartModel(catalogue, lens.Model3DName, part);
  part.part_status = ResolveZones(catalogue, model, projecting, part);
  ChooseLensMaterial(catalogue, lens, part);
  return part;
}

std::vector<SlotFaceGroup> CollectSlotFaceGroups(const ResolvedPart& part, const ParsedModel3D& model) {
  std::vector<SlotFaceGroup> groups;
  // The loop below uses positions in face_materials as face numbers, which holds only if both
  // lists are equally long.
  if (model.face_materials.size() != model.faces.size()) return groups;
  for (const PartZone& zone : part.zones) {
    if (!zone.applied) continue;
    SlotFaceGroup group{
        zone.slot_index, zone.slot_name, zone.id_pbr_material_rest, zone.id_pbr_material_on, {}};
    // Face numbers come out in ascending order. Zones are told apart by slot index, so two slots
    // with the same name give two groups.
    for (std::size_t face = 0; face < model.face_materials.size(); ++face) {
      if (model.face_materials[face] == zone.slot_index)
        group.faces.push_back(static_cast<std::int32_t>(face));
    }
    if (!group.faces.empty()) groups.push_back(std::move(group));
  }
  return groups;
}

RowId FaceGroupMaterialId(const SlotFaceGroup& group, bool projecting) {
  return ActiveMaterial(group.id_pbr_material_rest, group.id_pbr_material_on, projecting);
}

// The glass is one material for the whole lens, taken by label without looking at the model's
// slots: LensOn while projecting if it exists, else LensOff.
LensMaterials LensMaterialIds(const ProjectorDatabase& catalogue, bool projecting) {
  return {FindLensBodyMaterial(catalogue),
          ActiveMaterial(FindLensOffMaterial(catalogue), FindLensOnMaterial(catalogue), projecting)};
}

RowId FindLensOffMaterial(const ProjectorDatabase& catalogue) {
  return FindMaterialByLabel(catalogue, "LensOff");
}

RowId FindLensOnMaterial(const ProjectorDatabase& catalogue) {
  return FindMaterialByLabel(catalogue, "LensOn");
}

}  // namespace quern
