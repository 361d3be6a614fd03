// A catalogue model's mesh, ready to become a polygon object of the host.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/geometry/vector3d.h"
#include "projectordatabase/models/model3d.h"

namespace halvo {

struct SpecMesh {
  using Polygon = std::array<std::int32_t, 4>;  // a triangle repeats its third point

  std::vector<Vector3D> points;
  std::vector<Polygon> polygons;
  std::vector<Vector3D> uvs;  // one for each point, or none
};

// Null stands for an empty mesh. Meshes may have millions of points: they are shared, never copied.
using SharedSpecMesh = std::shared_ptr<const SpecMesh>;

// Turns the model into the host's frame, whose z axis points the other way, and so every face around.
// A scale of 100 gives centimetres.
SpecMesh ModelToSpecMesh(const quern::ParsedModel3D& model, double scale);

}  // namespace halvo
