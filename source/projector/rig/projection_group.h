// What a machine throws: its light, and a box before the lens that carries the slide.
#pragma once

#include <vector>

#include "engine/geometry/point2.h"
#include "engine/geometry/projection_cone.h"
#include "host/object.h"

namespace halvo {

// The projector has no light of its own: cameras show its slide on what stands in the beam.
bool SlidesAreLuminousFor(const host::Object& projector);

struct ProjectionContext {
  const char* box_name;
  host::Vector direction;    // of the beam, in the rig's axes
  bool emits = false;        // lamp on, lens mounted
  bool shows_slide = false;  // switched on, lens mounted
  bool slide_on = true;
  double throw_ratio = 1;
  double aspect = 1;
  Point2 lens_centre = {};                              // added to the slide's shift
  std::vector<const host::Object*> machine_parts = {};  // that the light passes by
};

// Below the rig's root or one machine of a stack, as its first children.
void BuildProjectionGroup(const ProjectionContext& context, host::Object& machine, const Point2& shift);

// Gives the box its front face, on which the picture is as large as the beam there.
void BuildSlideObject(host::Object& box, bool slide_on, const LensImage& image);

}  // namespace halvo
