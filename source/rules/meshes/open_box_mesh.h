// A projection gate: a box around a projector's lens that is open along the beam, with the slide in it.
//
// Centimetres. The box has axes of its own: x forward along the beam, y right, z up, the lens at the origin.
#pragma once

#include <array>
#include <cstdint>

#include "rules/meshes/mesh_data.h"

namespace halvo {

struct OpenBoxParams {
  double width = 1;  // of the slide
  double height = 1;
  double depth = 1;  // of the slide, from the lens
  double offset_right = 0;
  double offset_up = 0;
  bool show_slide = true;
  bool collar = false;                     // instead of the box, a funnel to the corners of the beam
  std::array<Vector3D, 4> cone_corners{};  // without all four of them there is no collar
  double collar_scale = 1;                 // of the slide that the collar reaches
};

struct OpenBoxMeshResult {
  MeshData mesh;                 // looks along the host's -z, still in centimetres; empty for unusable sizes
  std::int32_t slide_face = -1;  // the mesh has texture coordinates only when there is one
  bool collar = false;
};

OpenBoxMeshResult BuildOpenBoxMesh(const OpenBoxParams& params);

}  // namespace halvo
