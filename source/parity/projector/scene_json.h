// Points, directions and meshes of the scene as the lot of procedural meshes reports them: in metres, with z
// the other way round.
#pragma once

#include "host/math.h"
#include "host/object.h"
#include "parity/toolkit/operations.h"
#include "scene/convert.h"

namespace halvo::parity {

inline json ScenePointToJson(const Vector3D& p) {
  return {p.x * 0.01, p.y * 0.01, p.z * -0.01};
}
inline json SceneDirectionToJson(const Vector3D& d) {
  return {d.x, d.y, -d.z};
}

// The counts and bounds of a mesh, and those of its points, faces and texture coordinates that the probe
// names by their positions.
json MeshToJson(const host::PolygonObject& mesh, const json& probe, const host::Matrix& transform = {});

// Where the glass begins, which goes on to the last face: -1 without glass, -2 when there is a gap in it.
std::int32_t GlassFirstFace(const host::PolygonObject& mesh);

}  // namespace halvo::parity
