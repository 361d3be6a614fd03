// A 3-D model: read from the database, or made by the procedural mesh builders.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "projectordatabase/models/procedural_preset.h"

namespace quern {

using ModelPoint = std::array<double, 3>;
using ModelUv = std::array<double, 2>;
using ModelFace = std::array<std::int32_t, 4>;  // the last is -1 for a triangle

struct NodePoint {
  bool found = false;
  ModelPoint position{};
};

struct ParsedModel3D {
  std::vector<ModelPoint> vertices;  // metres, in the model's own frame
  std::vector<ModelUv> uvs;          // one for each vertex, or none
  std::vector<ModelFace> faces;
  std::vector<std::int32_t> face_materials;  // one for each face, or none; negative: no material
  std::vector<std::string> material_names;
  NodePoint box_origin;
  NodePoint direction_point;
  bool procedural = false;  // a preset, without a mesh
  ProceduralBodyPreset preset;
};

using MeshData = ParsedModel3D;

}  // namespace quern
