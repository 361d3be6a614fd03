// What every procedural mesh and every reader of a model's points shares.
//
// A builder works in axes of its own, with +z where the host has it. A MeshData has z negated and its faces
// wound the other way round; the host's polygon objects undo both.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/geometry/vector3d.h"
#include "projectordatabase/models/model3d.h"

namespace halvo {

using quern::MeshData;

// Three or four corners; a triangle's last one is -1.
using BuilderFace = quern::ModelFace;

constexpr std::int32_t kNoCorner = -1;

constexpr Vector3D ToVector(const quern::ModelPoint& point) {
  return {point[0], point[1], point[2]};
}

// The working mesh of a builder, in its own units.
struct FaceListMesh {
  std::vector<Vector3D> points;
  std::vector<BuilderFace> faces;
};

MeshData BuilderToMeshData(const FaceListMesh& built, double scale);

struct Bounds {
  Vector3D smallest;
  Vector3D largest;
  bool valid = false;  // false, with both corners zero, for a mesh without points

  Vector3D Extent() const { return largest - smallest; }
  Vector3D Centre() const { return (smallest + largest) * 0.5; }
};

Bounds MeshBounds(const MeshData& mesh);

}  // namespace halvo
