/*
 * Builds the rig of a projector from its database record, or from a spec made out of its
 * parameters when no record was found; custom projectors go to a builder of their own. DatabaseRig
 * hangs body, lens, chassis and accessories below one root and notes them in parts_. CompleteRig
 * then receives those parts together with the stack's cells and the description of what is thrown.
 * The root owns the objects, so the pointers in parts_ hold only as long as it does.
 */
#include "projector/rig/projector_hierarchy.h"

#include <algorithm>
#include <numbers>

#include "engine/lens/throw_ratio_scale.h"
#include "host/document.h"
#include "projector/rig/rig_parts.h"
#include "rules/model/spec_resolution.h"
#include "rules/projector/optics_input.h"
#include "rules/projector/stack_rules.h"
#include "scene/convert.h"
#include "scene/manager_state.h"
#include "scene/materials/module_materials.h"
#include "scene/projector_values.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

constexpr double kBodySmoothing = 80;  // degrees
constexpr double kLensSmoothing = 70;
constexpr std::int32_t kOrientation = 1003;  // of the mark that stands for a null object

// Keeps references to the parameters and the spec, so both must outlive it. It is meant for a
// single call of Build.
class DatabaseRig {
 public:
  DatabaseRig(const host::Object& projector, const ProjectorParameters& p, const ProjectorSpec& spec,
              const host::Material* slide)
      : projector_(projector), document_(projector.GetDocument()), p_(p), spec_(spec), slide_(slide) {}

  ProjectorHierarchy Build();

 private:
  void AddBody();
  void AddLens();
  void AddChassis();
  void AddAccessories();
  std::unique_ptr<host::Object> MakeLens() const;
  std::unique_ptr<host::Object> MakeMesh(const SharedSpecMesh& mesh, double smoothing) const;

  const host::Object& projector_;
  host::Document* const document_;
  const ProjectorParameters& p_;
  const ProjectorSpec& spec_;
  const host::Material* const slide_;
  // Brings the place where the light leaves to the rig's origin.
  const Vector3D offset_ = spec_.has_mesh_shift ? spec_.mesh_shift : Vector3D();
  // Members are initialised in the order of their declaration: emits_ reads lens_shown_, and both
  // need p_ and projector_, so the order must stay.
  const bool lens_shown_ = MountedOrForced(p_.lens_lock, BuiltLensId(p_.built_lens));
  const bool emits_ = lens_shown_ && ProjectorEmits(projector_);
  host::Object* root_ = nullptr;
  RigParts parts_;
};

// If the root can't be made, the result has a null root and the default direction, and nothing
// else is built.
ProjectorHierarchy DatabaseRig::Build() {
  ProjectorHierarchy hierarchy{.root = MakeRigRoot()};
  if (!hierarchy.root) return hierarchy;
  root_ = hierarchy.root.get();
  root_->SetParameter(kOrientation, 1);
  if (spec_.has_proj_dir) hierarchy.direction = ToHost(spec_.proj_dir);
  hierarchy.base_point = ToHost(spec_.base_pivot + offset_);

  // Body and lens are inserted first, chassis and accessories last, so the children read lens,
  // body, chassis, accessories. A part that can't be made is left out, and the others still
  // follow.
  AddBody();
  if (lens_shown_) AddLens();
  AddChassis();
  AddAccessories();

  // A spec made from parameters counts as no record here, so the stack's layout then rests on the
  // parameters alone.
  const ProjectorSpec* found = spec_.projector_found ? &spec_ : nullptr;
  // The aspect is height over width: 1080 by 1920 gives 0.5625, and the cast keeps integer
  // division from making it 0. The throw ratio isn't set here and stays at its default of 1.
  ProjectionContext context{.box_name = "Projection",
                            .direction = hierarchy.direction,
                            .emits = emits_,
                            .shows_slide = lens_shown_ && ProjectorActive(projector_),
                            .aspect = static_cast<double>(spec_.matrix_v) / spec_.matrix_h,
                            .lens_centre = {spec_.center_lens_x, spec_.center_lens_y},
                            .slide = slide_};
  CompleteRig(*root_, projector_, parts_, StackGridCells(p_, found, StackLayoutOf(p_, found)), context);
  return hierarchy;
}

// Null for a missing mesh as well as for one that makes no object; the callers then fall back to a
// simpler shape or skip the part.
std::unique_ptr<host::Object> DatabaseRig::MakeMesh(const SharedSpecMesh& mesh, double smoothing) const {
  auto object = mesh ? PolygonObjectFromMesh(*mesh) : nullptr;
  if (object) AddPhongTag(*object, smoothing);
  return object;
}

void DatabaseRig::AddBody() {
  auto body = spec_.has_body_mesh ? MakeMesh(spec_.body_mesh, kBodySmoothing) : nullptr;
  if (body) {
    body->SetPosition(ToHost(offset_));
  } else {
    // Without a usable mesh the body is a casing of the recorded size, and a plain cube if that
    // fails too.
    const Vector3D front = offset_ + spec_.body_box_origin;
    body = MakeCasingObject(spec_.body_size, front);
    if (!body) body = MakeBodyCube(spec_.body_size, front);
  }
  if (!body) return;
  body->SetName("Body");
  parts_.body = root_->InsertFirst(std::move(body));
  ApplyDatabaseMaterial(*parts_.body, document_, spec_.body_material_id, material_mark::kBody, spec_.tint);
  // The slots belong to zones of a mesh, so a body of another type wears just the one material.
  if (parts_.body->Type() == host::type::kPolygon) {
    AddMaterialZones(*parts_.body, document_, spec_.body_slots, emits_, nullptr);
  }
}

std::unique_ptr<host::Object> DatabaseRig::MakeLens() const {
  // Three sources in order of preference: the procedural lens, the mesh of the record, and a plain
  // generator with the fallback shape. A record that has a mesh which can't be built also ends at
  // the plain one.
  if (spec_.build_lens) {
    return MakeLensObject(spec_.procedural_shape, spec_.procedural_placement, spec_.mount + offset_);
  }
  if (auto mesh = spec_.has_lens_mesh ? MakeMesh(spec_.lens_mesh, kLensSmoothing) : nullptr) {
    mesh->SetPosition(ToHost(offset_));
    return mesh;
  }
  auto plain = host::NewObject(kLensGeneratorType);
  if (!plain) return nullptr;
  const CasingPresetCm& shape = spec_.fallback_lens_shape;
  SetLensParameters(*plain, shape.type, shape.diameter, shape.l1, shape.l2, shape.l3);
  plain->SetPosition(ToHost(offset_));
  // In radians, so this is a half turn.
  plain->SetRotation({0, std::numbers::pi, 0});
  return plain;
}

void DatabaseRig::AddLens() {
  host::Object* lens = parts_.lens = root_->InsertFirst(MakeLens());
  if (!lens) return;
  lens->SetName("Lens");
  ApplyDatabaseMaterial(*lens, document_, spec_.lens_material_id);
  if (lens->Type() == host::type::kPolygon) {
    // The material for a lit lens is looked up only while the projector emits.
    AddMaterialZones(*lens, document_, spec_.lens_slots, emits_,
                     emits_ ? LinkedLensOnMaterial(projector_) : nullptr);
  }
}

void DatabaseRig::AddChassis() {
  // A custom frame chosen by the user goes before the one of the record. Without a recorded body
  // centre it sits at half the body's depth: a depth of 40 puts it at z = 20.
  if (FrameChoiceOf(p_) == kCustomFrameChoice) {
    parts_.chassis = root_->InsertLast(MakeCustomChassis(p_, spec_.body_size));
    if (!parts_.chassis) return;
    const Vector3D centre = spec_.has_body_center ? spec_.body_center : Vector3D{0, 0, spec_.body_size.z / 2};
    parts_.chassis->SetPosition(ToHost(offset_ + centre));
  } else if (spec_.has_db_frame) {
    parts_.chassis = root_->InsertLast(MakeMesh(spec_.db_frame_mesh, kBodySmoothing));
    if (!parts_.chassis) return;
    parts_.chassis->SetName("Chassis");
    parts_.chassis->SetPosition(ToHost(offset_));
    ApplyDatabaseMaterial(*parts_.chassis, document_, spec_.db_frame_material_id);
  }
}

void DatabaseRig::AddAccessories() {
  // Pointers into spec_, with the caps first and the chosen accessory after them.
  std::vector<const SpecAccessory*> accessories;
  for (const SpecAccessory& cap : spec_.caps) accessories.push_back(&cap);
  if (spec_.has_chosen_accessory) accessories.push_back(&spec_.chosen_accessory);

  for (const SpecAccessory* accessory : accessories) {
    auto object = MakeMesh(accessory->mesh, kBodySmoothing);
    if (!object) continue;
    // The common parent is made with the first mesh that succeeds, so a rig without accessories
    // has no empty null object. The offset goes on this parent, and its children inherit it.
    if (!parts_.accessories) parts_.accessories = root_->InsertLast(MakeRigNull("Accessories"));
    if (!parts_.accessories) return;
    parts_.accessories->SetPosition(ToHost(offset_));
    object->SetName(accessory->label);
    ApplyDatabaseMaterial(*parts_.accessories->InsertLast(std::move(object)), document_,
                          accessory->material_id, material_mark::kOther, spec_.tint);
  }
}

}  // namespace

ProjectorHierarchy BuildProjectorHierarchy(const host::Object& projector, const ProjectorSpec* spec,
                                           const host::Material* slide) {
  const ProjectorParameters p = ReadParameters(projector.Data());
  // Asked before the record, so a custom projector ignores even one that was found.
  if (IsCustom(p)) return BuildCustomProjectorHierarchy(projector, slide);
  if (spec && spec->projector_found) return DatabaseRig(projector, p, *spec, slide).Build();
  // A spec returned by value lives until the end of this statement, long enough for the references
  // inside DatabaseRig.
  return DatabaseRig(projector, p, SpecOfParameters(p), slide).Build();
}

}  // namespace halvo
