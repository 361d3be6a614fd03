#pragma once

#include "triangle_scene.h"

namespace host {

// A place on a polygon, by the texture coordinates at its corners. They run from the top left.
Vector TexturePoint(const PolygonObject& mesh, const TriangleScene::Triangle& triangle, const Vector& place);

}  // namespace host
