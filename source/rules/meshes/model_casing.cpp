/*
 * Works out the size, position and direction of a projector's body and lens from their meshes and
 * procedural presets. ResolveModelCasing measures the models, hands the results and the presets to
 * ResolveProceduralDbCasing, copies the parts to be built over the measured ones and then fills in
 * what is still open. The steps share one ModelCasing and depend on this order, as later ones read
 * the flags that earlier ones set.
 */
#include "rules/meshes/model_casing.h"

#include <algorithm>

namespace halvo {
namespace {

constexpr double kSmallestSize = 0.01;
constexpr double kSmallestProtrusion = 1e-5;

constexpr std::int32_t kBodyPreset = 0;
constexpr std::int32_t kLensPreset = 1;

bool HasMesh(const MeshData* model) {
  return model && !model->vertices.empty() && !model->faces.empty();
}

bool IsPreset(const MeshData* model, std::int32_t kind) {
  return model && model->procedural && model->preset.kind == kind;
}

// A size must exceed 0.01 to count. Given 0 and measured 0.35 yield 0.35; when both are too small
// the fallback is taken unchecked.
double FirstUsableSize(double given, double measured, double fallback) {
  if (given > kSmallestSize) return given;
  return measured > kSmallestSize ? measured : fallback;
}

// The models of lenses look along their x axis: a quarter turn about the vertical brings them to z.
Vector3D TurnLensPoint(const quern::ModelPoint& p) {
  constexpr double kCosine = 6.123233995736766e-17;  // of a quarter turn, in double precision
  // {1, 2, 3} becomes {-3, 2, 1} but for rounding.
  return {p[0] * kCosine - p[2], p[1], p[2] * kCosine + p[0]};
}

// Both return the bounds of the mesh, if the model has one.
std::optional<Bounds> MeasureBody(const MeshData* body, ModelCasing& casing) {
  Vector3D given;
  // The flag must be set beforehand: it also vouches that `body` isn't null.
  if (casing.has_procedural_body) {
    given = {body->preset.body.width, body->preset.body.height, body->preset.body.depth};
  }
  std::optional<Bounds> bounds;
  Vector3D measured;
  if (HasMesh(body)) {
    bounds = MeshBounds(*body);
    measured = bounds->Extent();
    casing.has_body_mesh = casing.has_body_center = casing.has_body_base = true;
    casing.body_center = bounds->Centre();
    casing.body_base = {casing.body_center.x, bounds->smallest.y, casing.body_center.z};
  }
  const BodyShape fallback;
  // The sides are chosen one by one, so the width may come from the preset and the depth from the
  // mesh.
  casing.body_size = {FirstUsableSize(given.x, measured.x, fallback.width),
                      FirstUsableSize(given.y, measured.y, fallback.height),
                      FirstUsableSize(given.z, measured.z, fallback.depth)};
  return bounds;
}

std::optional<Bounds> MeasureLens(const MeshData* lens, ModelCasing& casing) {
  std::optional<Bounds> bounds;
  if (HasMesh(lens)) {
    bounds = MeshBounds(*lens);
    const Vector3D extent = bounds->Extent();
    casing.has_lens_mesh = casing.has_lens_geometry = true;
    casing.lens_diameter = std::max(kSmallestSize, std::min(extent.x, extent.y));
    casing.lens_protrusion = std::max(kSmallestProtrusion, extent.z);
  }
  if (lens && lens->box_origin.found) {
    casing.has_mount = casing.has_mesh_shift = true;
    casing.mount = TurnLensPoint(lens->box_origin.position);
    casing.mesh_shift = -casing.mount;
    if (lens->direction_point.found) {
      const Vector3D ahead = TurnLensPoint(lens->direction_point.position) - casing.mount;
      // Points no more than a millionth of a metre apart give no direction; proj_dir then keeps
      // its default of +z and has_proj_dir stays false.
      if (SquaredLength(ahead) > 1e-12) {
        casing.has_proj_dir = true;
        casing.proj_dir = ahead.Normalized();
      }
    }
  }
  return bounds;
}

// Parts that aren't built keep what was measured. For a built one the mesh flag is cleared, so
// that the built shape takes the place of a mesh.
void TakeProceduralParts(ModelCasing& casing) {
  const ProceduralCasing& procedural = casing.procedural;
  if (procedural.build_body) {
    casing.has_body_mesh = false;
    casing.has_body_center = casing.has_body_base = true;
    casing.body_center = procedural.body_center;
    casing.body_base = procedural.body_base;
  }
  if (procedural.build_lens) {
    casing.has_lens_mesh = false;
    casing.has_mesh_shift = casing.has_proj_dir = casing.has_lens_geometry = true;
    casing.mesh_shift = procedural.mesh_shift;
    casing.proj_dir = procedural.proj_dir;
    casing.lens_diameter = procedural.lens.diameter;
    casing.lens_protrusion = procedural.lens_protrusion;
  }
}

// The axes are those that PlaceLensOnBody gives for a roll of 0, and the lens begins at the
// model's origin.
void AddFallbackLens(ModelCasing& casing) {
  constexpr double kLength = 0.05;
  casing.fallback_lens = true;
  casing.fallback_lens_params = {.diameter = 0.1, .l1 = kLength, .l2 = kLength, .l3 = kLength};
  casing.fallback_lens_frame = {.l1_eff = kLength,
                                .lens_exit = {0, 0, kLength},
                                .proj_dir = {0, 0, 1},
                                .lens_origin = {},
                                .lens_axis_x = {1, 0, 0},
                                .lens_axis_y = {0, -1, 0},
                                .lens_axis_z = {0, 0, -1}};
}

}  // namespace

ProceduralCasing ResolveProceduralDbCasing(const std::optional<BodyShape>& body_preset,
                                           const std::optional<LensShape>& lens_preset,
                                           const Vector3D& fallback_body_size,
                                           const std::optional<Vector3D>& body_center,
                                           const std::optional<Bounds>& lens_mesh_bounds,
                                           bool has_lens_mesh) {
  ProceduralCasing casing;
  casing.body =
      body_preset.value_or(BodyShape{fallback_body_size.x, fallback_body_size.y, fallback_body_size.z, 0, 0});
  casing.lens = lens_preset.value_or(kCasingLens);
  casing.build_body = body_preset.has_value();
  // A lens preset is always built. A body preset alone gets kCasingLens, unless a lens mesh is
  // there to stand in front of it.
  casing.build_lens = lens_preset || (body_preset && !has_lens_mesh);
  SanitizeCustomBody(casing.body, casing.lens);
  casing.placement = PlaceLensOnBody(casing.body, casing.lens);

  // A body that is built stands behind its mount; the mount lies where the lens begins.
  const double half_depth = casing.body.depth / 2;
  if (casing.build_body) {
    // The back of the lens mesh has to meet the held offset on the face: a lens centre at x 0.3
    // and a cx of 0.1 put the middle of the face at 0.2. If the lens is built too, the mount stays
    // at the origin.
    if (!casing.build_lens && lens_mesh_bounds) {
      const Vector3D centre = lens_mesh_bounds->Centre();
      casing.mount = {centre.x - casing.placement.cx, centre.y - casing.placement.cy,
                      lens_mesh_bounds->smallest.z};
    }
    const Vector3D& mount = casing.mount;
    casing.body_box_origin = mount;
    casing.body_center = {mount.x, mount.y, mount.z - half_depth};
    casing.body_base = {mount.x, mount.y - casing.body.height / 2, mount.z - half_depth};
  } else if (body_center) {
    casing.mount = {body_center->x, body_center->y, body_center->z + half_depth};
  }

  if (casing.build_lens) {
    casing.has_mesh_shift = casing.has_proj_dir = true;
    // The exit is measured from the mount, so both are undone: a mount at z 0.5 and an exit at
    // 0.05 give a shift of -0.55.
    casing.mesh_shift = -(casing.mount + casing.placement.lens_exit);
    casing.proj_dir = casing.placement.proj_dir;
    casing.lens_diameter = casing.lens.diameter;
    casing.lens_protrusion = std::max(kSmallestProtrusion, casing.placement.l1_eff);
  }
  return casing;
}

ModelCasing ResolveModelCasing(const MeshData* body, const MeshData* lens) {
  ModelCasing casing;
  casing.has_procedural_body = IsPreset(body, kBodyPreset);
  casing.has_procedural_lens = IsPreset(lens, kLensPreset);

  const std::optional<Bounds> body_bounds = MeasureBody(body, casing);
  std::optional<Bounds> lens_bounds;
  // A preset lens is built anew, so a mesh that comes with it isn't measured.
  if (!casing.has_procedural_lens) lens_bounds = MeasureLens(lens, casing);

  if (casing.has_procedural_body || casing.has_procedural_lens) {
    std::optional<BodyShape> body_preset;
    std::optional<LensShape> lens_preset;
    std::optional<Vector3D> body_center;
    if (casing.has_procedural_body) body_preset = body->preset.body;
    if (casing.has_procedural_lens) lens_preset = lens->preset.lens;
    // Without a mesh casing.body_center is merely zero and would pass for a measured centre.
    if (body_bounds) body_center = casing.body_center;
    casing.procedural = ResolveProceduralDbCasing(body_preset, lens_preset, casing.body_size, body_center,
                                                  lens_bounds, lens_bounds.has_value());
    TakeProceduralParts(casing);
  }

  const auto& [width, height, depth] = casing.body_size;
  // Also true for a body that is built, as TakeProceduralParts has cleared has_body_mesh.
  casing.fallback_body = !casing.has_body_mesh;
  if (casing.has_body_center) {
    casing.body_box_origin = {casing.body_center.x, casing.body_center.y, casing.body_center.z + depth / 2};
  }
  // Without a known base the front face is taken to be centred on the origin: a height of 0.4 and
  // a depth of 1.1 give {0, -0.2, -0.55}.
  casing.base_pivot = casing.has_body_base ? casing.body_base : Vector3D{0, -height / 2, -depth / 2};

  if (!lens_bounds && !casing.procedural.build_lens) AddFallbackLens(casing);
  return casing;
}

}  // namespace halvo
