/*
 * Builds the object tree of a projector that is described by its own fields and not by a catalogue
 * entry. The casing's shape gives the lens placement, and from this follow the positions of body,
 * lens and optional chassis. These parts are collected in RigParts, and CompleteRig then finishes
 * the rig with the stack cells and the projection context. Body and lens are dressed right after
 * they are added; neither look affects the geometry.
 */
#include "projector/rig/projector_hierarchy.h"
#include "projector/rig/rig_parts.h"
#include "projectordatabase/catalogue/resolution.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/model/casing.h"
#include "rules/projector/picture_matrix.h"
#include "rules/projector/stack_rules.h"
#include "scene/convert.h"
#include "scene/manager_state.h"
#include "scene/materials/casing_material.h"
#include "scene/materials/module_materials.h"
#include "scene/projector_values.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

// The drawn material is only made after a pause in editing. Until it fits, the casing has a plain colour.
void DressCasing(host::Object& casing, const host::Object& projector, const ProjectorParameters& p) {
  const Vector3D colour = ColourOf(projector.Data());
  const CasingTextureParams now = CustomBodyRecord(p, colour);
  const auto stored = ReadStoredBodyRecord(projector.Data());
  const host::Document* document = projector.GetDocument();
  // The stored record must match the present parameters, as the material was drawn from that
  // record. After an edit they differ, and the plain colour takes over until a matching material
  // exists.
  const host::Material* material = document && stored && BodyRecordsMatch(*stored, now)
                                       ? document->FindMaterial(CustomCasingName(now))
                                       : nullptr;
  if (material) {
    AddMaterialTag(casing, *material);
  } else {
    SetObjectDisplayColour(casing, colour);
  }
}

// Without a document or a catalogue the lens is left as it was made. The body's material goes on
// first and the glass follows it, limited to the selection named "Glass".
void DressLens(host::Object& lens, const host::Object& projector) {
  host::Document* document = projector.GetDocument();
  const quern::CatalogueHandle catalogue = document ? quern::CurrentProjectorDatabase() : nullptr;
  if (!catalogue) return;
  const quern::LensMaterials materials = LensMaterialIds(*catalogue, ProjectorEmits(projector));
  ApplyDatabaseMaterial(lens, document, materials.body);

  // Lit glass is recognised by an id that differs from that of a projector that doesn't emit. Only
  // then is the linked material looked up, and the catalogue's glass stands in when there is none.
  const bool lit = materials.glass != LensMaterialIds(*catalogue, false).glass;
  const host::Material* glass = lit ? LinkedLensOnMaterial(projector) : nullptr;
  if (!glass) glass = MakeProjectorMaterial(document, materials.glass, material_mark::kOther, {1, 1, 1});
  // Inserted after the tag that is last so far, so that the glass comes behind the body's material
  // in the tag order.
  if (glass) AddMaterialTag(lens, *glass, "Glass", lens.LastTag());
}

// Falls back to a plain cube, which gets no casing material, when the casing can't be made. Null
// when that fails too. The root takes over the object, so the returned pointer doesn't own it.
host::Object* AddBody(host::Object& root, const host::Object& projector, const ProjectorParameters& p,
                      const Vector3D& size, const Vector3D& position) {
  auto body = MakeCasingObject(size, position);
  if (body) {
    DressCasing(*body, projector, p);
  } else {
    body = MakeBodyCube(size, position);
  }
  if (!body) return nullptr;
  body->SetName("Body (Custom)");
  return root.InsertFirst(std::move(body));
}

}  // namespace

// The root in the result is empty when it couldn't be made; a caller has to test it before use.
ProjectorHierarchy BuildCustomProjectorHierarchy(const host::Object& projector, const host::Material* slide) {
  ProjectorHierarchy hierarchy{.root = MakeRigRoot()};
  if (!hierarchy.root) return hierarchy;
  host::Object& root = *hierarchy.root;

  const ProjectorParameters p = ReadParameters(projector.Data());
  const CasingPresetCm shape = CustomCasingOf(p);
  const CasingLensPlacement placement = LensPlacementCm(shape);
  const Vector3D size{shape.width, shape.height, shape.depth};
  // The casing is shifted by the negative lens exit, so that the exit lies in the root's origin.
  // An exit at (0, 5, 20) puts the casing at (0, -5, -20).
  const Vector3D position = -placement.lens_exit;
  hierarchy.direction = ToHost(placement.lens_dir);

  RigParts parts;
  parts.body = AddBody(root, projector, p, size, position);
  parts.lens = root.InsertFirst(MakeLensObject(shape, placement, position));
  if (parts.lens) DressLens(*parts.lens, projector);
  // Other frame choices leave parts.chassis at its default, and CompleteRig gets the parts without
  // one made here.
  if (FrameChoiceOf(p) == kCustomFrameChoice) {
    parts.chassis = root.InsertFirst(MakeCustomChassis(p, size));
    // Half the casing's depth further along z than the casing's own position: 30 for a depth of
    // 60.
    if (parts.chassis) parts.chassis->SetPosition(ToHost(position + Vector3D{0, 0, shape.depth / 2}));
  }

  ProjectionContext context{.box_name = "Custom_OpenBox",
                            .direction = hierarchy.direction,
                            .emits = ProjectorEmits(projector),
                            .shows_slide = ProjectorActive(projector),
                            .aspect = PictureMatrixOf(p, nullptr).Aspect(),
                            .slide = slide};
  // Comes last, since it needs the parts that were added above. The null pointers stand for the
  // specification, which a custom projector doesn't have.
  CompleteRig(root, projector, parts, StackGridCells(p, nullptr, StackLayoutOf(p, nullptr)), context);
  return hierarchy;
}

}  // namespace halvo
