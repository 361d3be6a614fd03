// The box of a procedural projector casing, and where each of its faces lies in the casing's texture.
#pragma once

#include "rules/meshes/mesh_data.h"
#include "rules/projector/shapes.h"

namespace halvo {

// Sizes that are positive numbers. The offsets of the lens don't count.
bool HasUsableSize(const BodyShape& body);

struct AtlasRect {
  double x0, y0, x1, y1;

  double Width() const { return x1 - x0; }
  double Height() const { return y1 - y0; }
};

// In centimetres of casing surface, from the texture's upper left corner. Each face is shown as seen from
// outside; the upper edge of the top and of the bottom is the casing's back edge.
struct CasingAtlas {
  explicit CasingAtlas(const BodyShape& body);

  double width;
  double height;
  AtlasRect front, back, right, left, top, bottom;
};

// The front lies in z = 0, the back in z = -depth. Metres; empty for unusable sizes.
MeshData BuildCasingMesh(const BodyShape& body);

}  // namespace halvo
