// How the body and the lens of a catalogue model stand to each other, from their meshes or their procedural
// presets. Metres, in the model's own frame; "body_box_origin" is the centre of the body's front face.
#pragma once

#include <optional>

#include "rules/meshes/lens_placement.h"
#include "rules/meshes/mesh_data.h"

namespace halvo {

// The lens of a casing that brings none of its own.
constexpr LensShape kCasingLens{.l1 = 0.05};

struct ProceduralCasing {
  BodyShape body;
  LensShape lens = kCasingLens;
  LensPlacement placement;
  bool build_body = false;
  bool build_lens = false;
  Vector3D mount;
  Vector3D body_center;
  Vector3D body_base;
  Vector3D body_box_origin;
  bool has_mesh_shift = false;
  Vector3D mesh_shift;
  bool has_proj_dir = false;
  Vector3D proj_dir;
  double lens_diameter = 0;
  double lens_protrusion = 0;
};

// `fallback_body_size` stands in for a missing body preset.
ProceduralCasing ResolveProceduralDbCasing(const std::optional<BodyShape>& body_preset,
                                           const std::optional<LensShape>& lens_preset,
                                           const Vector3D& fallback_body_size,
                                           const std::optional<Vector3D>& body_center,
                                           const std::optional<Bounds>& lens_mesh_bounds, bool has_lens_mesh);

struct ModelCasing {
  Vector3D body_size{0.8, 0.4, 1.1};  // width, height, depth
  bool has_body_mesh = false;
  bool has_body_center = false;
  Vector3D body_center;
  bool has_body_base = false;
  Vector3D body_base;          // centre of the bottom
  bool fallback_body = false;  // the body has no usable mesh
  Vector3D body_box_origin;
  Vector3D base_pivot;  // the point on which the body stands
  bool has_lens_mesh = false;
  bool has_lens_geometry = false;
  double lens_diameter = 0;
  double lens_protrusion = 0;
  bool has_mount = false;
  Vector3D mount;
  bool has_mesh_shift = false;
  Vector3D mesh_shift;  // brings the lens exit to the origin
  bool has_proj_dir = false;
  Vector3D proj_dir{0, 0, 1};
  bool has_procedural_body = false;
  bool has_procedural_lens = false;
  ProceduralCasing procedural;
  bool fallback_lens = false;  // neither a mesh nor a preset gives a lens
  LensShape fallback_lens_params = kCasingLens;
  LensPlacement fallback_lens_frame;
};

// Either model may be missing.
ModelCasing ResolveModelCasing(const MeshData* body, const MeshData* lens);

}  // namespace halvo
