#include "rules/meshes/open_box_mesh.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>

namespace halvo {
namespace {

// A rectangle across the beam, around (y, z).
struct Rectangle {
  double x;
  double half_width;
  double half_height;
  double y;
  double z;
};

Rectangle SlideRectangle(const OpenBoxParams& p, double scale) {
  return {p.depth * scale, p.width * scale / 2, p.height * scale / 2, p.offset_right * scale,
          p.offset_up * scale};
}

// Returns the index of its first point; the four run around the rectangle from the lower left.
std::int32_t AddRectangle(FaceListMesh& mesh, const Rectangle& r) {
  const auto first = static_cast<std::int32_t>(mesh.points.size());
  mesh.points.push_back({r.x, r.y - r.half_width, r.z - r.half_height});
  mesh.points.push_back({r.x, r.y + r.half_width, r.z - r.half_height});
  mesh.points.push_back({r.x, r.y + r.half_width, r.z + r.half_height});
  mesh.points.push_back({r.x, r.y - r.half_width, r.z + r.half_height});
  return first;
}

void BridgeRectangles(FaceListMesh& mesh, std::int32_t a, std::int32_t b) {
  mesh.faces.push_back({a, a + 1, b + 1, b});
  mesh.faces.push_back({a + 2, a + 3, b + 3, b + 2});
  mesh.faces.push_back({a + 3, a, b, b + 3});
  mesh.faces.push_back({a + 1, a + 2, b + 2, b + 1});
}

void AddSlide(FaceListMesh& mesh, const Rectangle& slide) {
  const std::int32_t first = AddRectangle(mesh, slide);
  mesh.faces.push_back({first, first + 1, first + 2, first + 3});
}

FaceListMesh BuildBox(const OpenBoxParams& p) {
  const Rectangle slide = SlideRectangle(p, 1);

  // The walls keep clear of the beam, and the box isn't deeper than it is wide.
  const double half_width = std::max(1.6 * slide.half_width + std::abs(slide.y), 2 * slide.half_width);
  const double half_height = std::max(1.6 * slide.half_height + std::abs(slide.z), 2 * slide.half_height);
  const double size = std::max(half_width, half_height);
  const double front_x = std::min(size, p.depth);

  FaceListMesh mesh;
  const std::int32_t back = AddRectangle(mesh, {-size / 2, half_width, half_height, 0, 0});
  const std::int32_t front = AddRectangle(mesh, {front_x, half_width, half_height, 0, 0});

  // The opening is where the beam, which fills the slide at its depth, passes the front.
  const double taper = front_x / p.depth;
  const std::int32_t opening = AddRectangle(
      mesh, {front_x, slide.half_width * taper, slide.half_height * taper, slide.y * taper, slide.z * taper});
  mesh.faces.push_back({back + 3, back + 2, back + 1, back});
  BridgeRectangles(mesh, back, front);
  mesh.faces.push_back({front, front + 1, opening + 1, opening});
  mesh.faces.push_back({front + 1, front + 2, opening + 2, opening + 1});
  mesh.faces.push_back({front + 2, front + 3, opening + 3, opening + 2});
  mesh.faces.push_back({front + 3, front, opening, opening + 3});

  // A slide beyond the front is reached through a tunnel along the beam.
  if (taper < 0.999) BridgeRectangles(mesh, opening, AddRectangle(mesh, slide));
  if (p.show_slide) AddSlide(mesh, slide);
  return mesh;
}

// A corner of the collar as it is seen from the lens: its direction around the middle of the slide.
struct SeenCorner {
  std::int32_t point;
  double angle;
};
using SeenRectangle = std::array<SeenCorner, 4>;

// The angle of a corner that is counted on beyond a full turn.
double AngleAt(const SeenRectangle& corners, int i) {
  return corners[i % 4].angle + 2 * std::numbers::pi * (i / 4);
}

// Both ends of the collar, each in order around the beam. Nothing when they don't lie in front of the lens.
std::optional<std::pair<SeenRectangle, SeenRectangle>> ViewFromLens(const std::vector<Vector3D>& points) {
  Vector3D sum;
  for (int i = 4; i < 8; ++i) {
    if (!(points[i].Length() > 1e-12)) return {};
    sum = sum + points[i].Normalized();
  }
  if (!(sum.Length() > 1e-9)) return {};
  const Vector3D axis = sum.Normalized();
  for (int i = 0; i < 8; ++i) {
    if (!(Dot(points[i], axis) > 1e-9)) return {};
  }

  const Vector3D aside = std::abs(axis.x) < 0.9 ? Vector3D{1, 0, 0} : Vector3D{0, 1, 0};
  const Vector3D u = (aside - axis * Dot(aside, axis)).Normalized();
  const Vector3D v = Cross(axis, u);
  std::array<double, 8> across;
  std::array<double, 8> up;
  for (int i = 0; i < 8; ++i) {
    across[i] = Dot(points[i], u) / Dot(points[i], axis);
    up[i] = Dot(points[i], v) / Dot(points[i], axis);
  }
  const double centre_across = (across[0] + across[1] + across[2] + across[3]) / 4;
  const double centre_up = (up[0] + up[1] + up[2] + up[3]) / 4;

  const auto sorted = [&](int first) {
    SeenRectangle corners;
    for (int i = 0; i < 4; ++i) {
      const int point = first + i;
      corners[i] = {point, std::atan2(up[point] - centre_up, across[point] - centre_across)};
    }
    std::ranges::stable_sort(corners, {}, &SeenCorner::angle);
    return corners;
  };
  return std::pair{sorted(0), sorted(4)};
}

// Walks around both ends at once and always goes on with the corner that comes next.
void JoinByAngle(FaceListMesh& mesh, const SeenRectangle& slide, const SeenRectangle& cone) {
  int start = 0;
  while (start < 4 && cone[start].angle < slide[0].angle) ++start;

  int i = 0;
  int j = 0;
  while (i < 4 || j < 4) {
    const std::int32_t at_slide = slide[i % 4].point;
    const std::int32_t at_cone = cone[(start + j) % 4].point;
    const bool slide_is_next = i < 4 && !(AngleAt(cone, start + j + 1) < AngleAt(slide, i + 1));
    if (j == 4 || slide_is_next) {
      mesh.faces.push_back({at_slide, at_cone, slide[++i % 4].point, kNoCorner});
    } else {
      mesh.faces.push_back({at_slide, at_cone, cone[(start + ++j) % 4].point, kNoCorner});
    }
  }
}

void TurnAwayFromLens(FaceListMesh& mesh) {
  for (BuilderFace& face : mesh.faces) {
    const Vector3D& a = mesh.points[face[0]];
    const Vector3D& b = mesh.points[face[1]];
    const Vector3D& c = mesh.points[face[2]];
    if (Dot(a + b + c, Cross(b - a, c - a)) > 0) continue;
    std::reverse(face.begin() + 1, face[3] == kNoCorner ? face.end() - 1 : face.end());
  }
}

FaceListMesh BuildCollar(const OpenBoxParams& p) {
  const Rectangle slide = SlideRectangle(p, std::clamp(p.collar_scale, 0.001, 1000.0));
  FaceListMesh mesh;
  AddRectangle(mesh, slide);
  mesh.points.insert(mesh.points.end(), p.cone_corners.begin(), p.cone_corners.end());

  if (const auto ends = ViewFromLens(mesh.points)) {
    JoinByAngle(mesh, ends->first, ends->second);
  } else {
    for (std::int32_t i = 0; i < 4; ++i) {
      const std::int32_t next = (i + 1) % 4;
      mesh.faces.push_back({4 + i, 4 + next, next, i});
    }
  }
  if (p.show_slide) AddSlide(mesh, slide);
  TurnAwayFromLens(mesh);
  return mesh;
}

bool HasConeCorners(const OpenBoxParams& p) {
  return std::ranges::all_of(p.cone_corners, [](const Vector3D& corner) {
    return std::abs(corner.x) + std::abs(corner.y) + std::abs(corner.z) >= 1e-9;
  });
}

}  // namespace

OpenBoxMeshResult BuildOpenBoxMesh(const OpenBoxParams& params) {
  OpenBoxMeshResult result;
  if (!(params.width > 0 && params.height > 0 && params.depth > 0)) return result;

  result.collar = params.collar && HasConeCorners(params);
  FaceListMesh box = result.collar ? BuildCollar(params) : BuildBox(params);
  for (Vector3D& p : box.points) p = {-p.y, p.z, -p.x};
  result.mesh = BuilderToMeshData(box, 1);

  if (params.show_slide) {
    result.slide_face = static_cast<std::int32_t>(box.faces.size()) - 1;
    result.mesh.uvs.resize(box.points.size());
    std::ranges::copy(std::array<quern::ModelUv, 4>{{{0, 1}, {1, 1}, {1, 0}, {0, 0}}},
                      result.mesh.uvs.end() - 4);
  }
  return result;
}

}  // namespace halvo
