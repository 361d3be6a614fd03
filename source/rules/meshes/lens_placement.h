// A projector drawn as a box with a procedural lens on its front face: which sizes are possible, and where
// the lens ends up. Metres; the face lies in z = 0 and looks along +z, the body fills z from -depth to 0.
#pragma once

#include "engine/geometry/vector3d.h"
#include "rules/projector/shapes.h"

namespace halvo {

struct LensPlacement {
  double cx = 0;  // the mount on the front face
  double cy = 0;
  double roll_rad = 0;  // of the direction in which the lens bends
  double l1_eff = 0;    // length of the first straight part, up to the middle of a 90 degree bend
  Vector3D lens_exit;
  Vector3D proj_dir;
  Vector3D lens_origin;
  Vector3D lens_axis_x{1, 0, 0};
  Vector3D lens_axis_y{0, 1, 0};
  Vector3D lens_axis_z{0, 0, 1};
};

// Brings every size into its limits. The length rules follow the lens type as it was given.
void SanitizeCustomBody(BodyShape& body, LensShape& lens);

// Keeps the lens on the front face while the user edits one of both, and a lens bent through 180 degrees
// clear of the body.
void ClampLensMount(BodyShape& body, LensShape& lens);

// Expects sanitised sizes.
LensPlacement PlaceLensOnBody(const BodyShape& body, const LensShape& lens);

}  // namespace halvo
