/*
 * Turns a host mesh into JSON with counts, bounds and just those elements that a probe asks for,
 * and finds where the glass faces begin. Points are transformed and converted once, and both the
 * bounds and the probed vertices are taken from that list, so they agree.
 */
#include "parity/projector/scene_json.h"

#include <algorithm>
#include <stdexcept>

#include "host/tag.h"

namespace halvo::parity {
namespace {

// Pairs of a position that the probe names and what stands there.
template <class Describe>
json Probe(const json& probe, const char* key, std::size_t count, const char* error,
           const Describe& describe) {
  // The pairs keep the order of the probe, and repeated positions are repeated in the result.
  // Comparing as signed 64-bit numbers catches a negative position before it is cast to an
  // unsigned one.
  json list = json::array();
  for (const json& element : probe.at(key)) {
    const auto index = element.get<std::int64_t>();
    if (index < 0 || index >= static_cast<std::int64_t>(count)) throw std::runtime_error(error);
    list.push_back(json::array({index, describe(static_cast<std::size_t>(index))}));
  }
  return list;
}

// Of every point, from the last polygon that has it.
std::vector<std::array<double, 2>> UvsOfPoints(const host::PolygonObject& mesh, const host::UvwTag& uvw) {
  // A point that no polygon uses keeps (0, 0). If the mesh and the tag differ in length, only the
  // polygons that both have are read.
  std::vector<std::array<double, 2>> uvs(mesh.Points().size());
  const std::size_t count = std::min(mesh.Polygons().size(), uvw.Corners().size());
  for (std::size_t i = 0; i < count; ++i) {
    const host::Polygon& polygon = mesh.Polygons()[i];
    const auto& corners = uvw.Corners()[i];
    const std::int32_t points[] = {polygon.a, polygon.b, polygon.c, polygon.d};
    for (std::size_t c = 0; c < corners.size(); ++c) uvs.at(points[c]) = {corners[c].x, corners[c].y};
  }
  return uvs;
}

}  // namespace

json MeshToJson(const host::PolygonObject& mesh, const json& probe, const host::Matrix& transform) {
  std::vector<std::array<double, 3>> points;
  for (const host::Vector& point : mesh.Points())
    points.push_back(ScenePointToJson(FromHost(transform * point)));

  json output{{"vertex_count", points.size()}, {"face_count", mesh.Polygons().size()}};
  // A mesh without points has no "bounds" key. The search starts from the first point and not from
  // zero, which would pull the origin into the box.
  if (!points.empty()) {
    auto low = points.front();
    auto high = points.front();
    for (const auto& point : points) {
      for (std::size_t c = 0; c < point.size(); ++c) {
        low[c] = std::min(low[c], point[c]);
        high[c] = std::max(high[c], point[c]);
      }
    }
    output["bounds"] = {low, high};
  }
  if (probe.contains("vertices")) {
    output["vertices"] = Probe(probe, "vertices", points.size(), "probe vertex out of range",
                               [&](std::size_t i) { return points[i]; });
  }
  if (probe.contains("faces")) {
    output["faces"] =
        Probe(probe, "faces", mesh.Polygons().size(), "probe face out of range", [&](std::size_t i) {
          const host::Polygon& p = mesh.Polygons()[i];
          // Turning z round mirrors the mesh, so the corners are listed in reverse to keep the
          // faces pointing the same way. The quad 0, 1, 2, 3 is reported as 0, 3, 2, 1 and the
          // triangle 0, 1, 2 as 0, 2, 1, -1.
          return p.IsTriangle() ? json{p.a, p.c, p.b, -1} : json{p.a, p.d, p.c, p.b};
        });
  }
  const auto* uvw = static_cast<const host::UvwTag*>(mesh.FindTag(host::type::kUvwTag));
  // Coordinates are reported one for each point, hence the number of points.
  if (uvw) output["uv_count"] = points.size();
  if (probe.contains("uvs")) {
    // Without a tag the answer is an empty list, and the probed positions aren't checked.
    const auto uvs = uvw ? UvsOfPoints(mesh, *uvw) : std::vector<std::array<double, 2>>();
    output["uvs"] =
        uvw ? Probe(probe, "uvs", uvs.size(), "probe uv out of range", [&](std::size_t i) { return uvs[i]; })
            : json::array();
  }
  return output;
}

std::int32_t GlassFirstFace(const host::PolygonObject& mesh) {
  const host::SelectionTag* glass = mesh.FindSelection("Glass");
  std::int32_t first = -1;
  // With six faces, glass on 4 and 5 gives 4, but glass on 2 and 3 gives -2 as soon as face 4 is
  // reached. Without the selection the loop doesn't run and -1 remains.
  for (std::size_t i = 0; glass && i < mesh.Polygons().size(); ++i) {
    if (glass->Contains(i)) {
      if (first < 0) first = static_cast<std::int32_t>(i);
    } else if (first >= 0) {
      return -2;
    }
  }
  return first;
}

}  // namespace halvo::parity
