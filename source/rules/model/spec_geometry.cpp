/*
 * Copies the casing worked out from a projector's body and lens models into its record, changing
 * units and axes on the way. ResolveModelCasing makes the decisions; the code here converts
 * points, directions and plain sizes each in their own way. A value is written when its flag is
 * set, so readers have to check the flag first, and a reused record would keep old values behind a
 * cleared one.
 */
#include "rules/model/spec_geometry.h"

#include <memory>

#include "engine/geometry/units.h"
#include "rules/meshes/model_casing.h"
#include "rules/model/casing.h"

namespace halvo {
namespace {

// From the model's frame into the host's, whose z axis points the other way.
Vector3D HostDirection(const Vector3D& v) {
  // Not scaled, so a direction keeps its length.
  return {v.x, v.y, -v.z};
}
// Offsets such as the mesh shift go through here as well, since they need the flipped axis; sizes
// are just scaled, as a negative depth would make no sense.
Vector3D HostPoint(const Vector3D& p) {
  return {p.x * kCentimetres, p.y * kCentimetres, -p.z * kCentimetres};
}

SharedSpecMesh HostMesh(const quern::ParsedModel3D& model) {
  return std::make_shared<const SpecMesh>(ModelToSpecMesh(model, kCentimetres));
}

}  // namespace

void FillSpecGeometry(ProjectorSpec& spec, const quern::ParsedModel3D* body,
                      const quern::ParsedModel3D* lens) {
  const ModelCasing casing = ResolveModelCasing(body, lens);

  spec.has_body_mesh = casing.has_body_mesh;
  // The pointer isn't tested again: the casing may report a mesh only for a model that was passed
  // in.
  if (spec.has_body_mesh) spec.body_mesh = HostMesh(*body);
  spec.has_lens_mesh = casing.has_lens_mesh;
  if (spec.has_lens_mesh) spec.lens_mesh = HostMesh(*lens);

  spec.body_size = casing.body_size * kCentimetres;
  spec.has_body_center = casing.has_body_center;
  if (spec.has_body_center) spec.body_center = HostPoint(casing.body_center);
  spec.has_body_base = casing.has_body_base;
  if (spec.has_body_base) spec.body_base = HostPoint(casing.body_base);
  spec.body_box_origin = HostPoint(casing.body_box_origin);
  spec.base_pivot = HostPoint(casing.base_pivot);

  spec.has_lens_geometry = casing.has_lens_geometry;
  if (spec.has_lens_geometry) {
    spec.lens_diameter = casing.lens_diameter * kCentimetres;
    spec.lens_protrusion = casing.lens_protrusion * kCentimetres;
  }
  spec.has_mesh_shift = casing.has_mesh_shift;
  if (spec.has_mesh_shift) spec.mesh_shift = HostPoint(casing.mesh_shift);
  spec.has_proj_dir = casing.has_proj_dir;
  if (spec.has_proj_dir) spec.proj_dir = HostDirection(casing.proj_dir);

  spec.has_procedural_body = casing.has_procedural_body;
  spec.has_procedural_lens = casing.has_procedural_lens;
  // One shape holds both parts, so it is built as soon as either the body or the lens is
  // procedural.
  if (spec.has_procedural_body || spec.has_procedural_lens) {
    spec.procedural_shape = MakeCasingPreset(casing.procedural.body, casing.procedural.lens);
    spec.procedural_placement = ToCentimetres(casing.procedural.placement);
    spec.mount = HostPoint(casing.procedural.mount);
    spec.build_lens = casing.procedural.build_lens;
  }
  spec.fallback_lens = casing.fallback_lens;
  if (spec.fallback_lens) {
    // Just the lens parameters are passed on; the body part is left at its defaults.
    spec.fallback_lens_shape = MakeCasingPreset({}, casing.fallback_lens_params);
    spec.fallback_lens_shape.depth = CasingPresetCm().depth;  // 1.1 m rounds to a little more
  }
}

}  // namespace halvo
