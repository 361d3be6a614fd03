// The mesh of a projector's lens: a round tube that runs straight, bends once or bends into a U, and ends in
// a flange, a rim and a domed glass.
#pragma once

#include <cstdint>
#include <string>

#include "rules/meshes/mesh_data.h"
#include "rules/projector/shapes.h"

namespace halvo {

struct LensMeshResult {
  MeshData mesh;                       // metres
  std::int32_t glass_first_face = -1;  // every face from this one on is glass
  Vector3D lens_exit;                  // centre of the front
  Vector3D proj_dir;
  double smooth_angle_deg = 40;
  bool ok = false;
  std::string error;  // why there is no mesh
};

// The shape's rotation and its own segment counts aren't read. At least 3 segments run around the tube; a
// bend of fewer than 2 segments is mitred.
LensMeshResult BuildLensMesh(const LensShape& shape, std::int32_t segments, std::int32_t bend_segments);

// Raises the lengths of a bent lens that leave no room for its diameter.
void ClampLensLengths(LensShape& shape);

}  // namespace halvo
