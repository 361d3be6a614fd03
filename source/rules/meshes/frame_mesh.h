// A tube frame, the cage in which projectors are stacked or hung: twelve square tubes with chamfered edges,
// joined by chamfered corner blocks.
#pragma once

#include "rules/meshes/mesh_data.h"

namespace halvo {

struct FrameMeshResult {
  MeshData mesh;
  double smooth_angle_deg = 40;
  bool ok = false;
};

// Outer sizes and tube width in metres. A tube that doesn't fit becomes a quarter of the smallest size. An
// axis too short for its tubes has none: its corner blocks meet in the middle.
FrameMeshResult BuildFrameMesh(double width, double height, double depth, double thickness);

}  // namespace halvo
