/*
 * Lays the six faces of a box out in one texture and builds the box with texture coordinates to
 * match. BuildCasingMesh takes the rectangle of each face from CasingAtlas, so a picture painted
 * by the same atlas lands on the right faces.
 */
#include "rules/meshes/casing_mesh.h"

#include <algorithm>
#include <cmath>

namespace halvo {

bool HasUsableSize(const BodyShape& body) {
  // Infinity would pass the comparison with 0, hence the separate test.
  const auto usable = [](double length) { return std::isfinite(length) && length > 0; };
  return usable(body.width) && usable(body.height) && usable(body.depth);
}

// Two columns with 2 cm around and between the faces. For 0.3 x 0.2 x 0.5 m, a = 30, b = 20 and c
// = 50: the atlas is 30 + 50 + 6 = 86 wide and 40 + 50 + 8 = 98 high.
CasingAtlas::CasingAtlas(const BodyShape& body) {
  const double a = 100 * body.width;
  const double b = 100 * body.height;
  const double c = 100 * body.depth;
  width = a + std::max(a, c) + 6;
  height = 2 * b + c + 8;

  front = {2, 2, a + 2, b + 2};
  back = {2, b + 4, a + 2, 2 * b + 4};
  right = {a + 4, 2, a + c + 4, b + 2};
  left = {a + 4, b + 4, a + c + 4, 2 * b + 4};
  top = {2, 2 * b + 6, a + 2, 2 * b + c + 6};
  bottom = {a + 4, 2 * b + 6, 2 * a + 4, 2 * b + c + 6};
}

MeshData BuildCasingMesh(const BodyShape& body) {
  MeshData mesh;
  if (!HasUsableSize(body)) return mesh;
  mesh.vertices.reserve(24);
  mesh.uvs.reserve(24);
  mesh.faces.reserve(6);

  const CasingAtlas atlas(body);
  // Corners run counterclockwise as seen from outside, and the texture corners keep the same
  // order. Faces share no vertices, because a corner of the box has another place in the texture
  // on each of its three faces.
  const auto add = [&](const AtlasRect& rect, const quern::ModelPoint& top_left,
                       const quern::ModelPoint& bottom_left, const quern::ModelPoint& bottom_right,
                       const quern::ModelPoint& top_right) {
    const auto first = static_cast<std::int32_t>(mesh.vertices.size());
    mesh.vertices.insert(mesh.vertices.end(), {top_left, bottom_left, bottom_right, top_right});
    const double u0 = rect.x0 / atlas.width;
    const double u1 = rect.x1 / atlas.width;
    const double v0 = rect.y0 / atlas.height;
    const double v1 = rect.y1 / atlas.height;
    mesh.uvs.insert(mesh.uvs.end(), {{u0, v0}, {u0, v1}, {u1, v1}, {u1, v0}});
    mesh.faces.push_back({first, first + 1, first + 2, first + 3});
  };

  const double x = body.width / 2;
  const double y = body.height / 2;
  const double z = -body.depth;
  add(atlas.front, {-x, y, 0}, {-x, -y, 0}, {x, -y, 0}, {x, y, 0});
  add(atlas.back, {x, y, z}, {x, -y, z}, {-x, -y, z}, {-x, y, z});
  add(atlas.right, {x, y, 0}, {x, -y, 0}, {x, -y, z}, {x, y, z});
  add(atlas.left, {-x, y, z}, {-x, -y, z}, {-x, -y, 0}, {-x, y, 0});
  add(atlas.top, {-x, y, z}, {-x, y, 0}, {x, y, 0}, {x, y, z});
  add(atlas.bottom, {x, -y, z}, {x, -y, 0}, {-x, -y, 0}, {-x, -y, z});
  return mesh;
}

}  // namespace halvo
