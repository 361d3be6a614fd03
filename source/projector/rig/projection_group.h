// What a machine throws: its light, and a box before the lens that carries the slide.
#pragma once

#include <vector>

#include "engine/geometry/point2.h"
#include "engine/geometry/projection_cone.h"
#include "host/material.h"
#include "host/object.h"

namespace halvo {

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
  const host::Material* slide = nullptr;
};

// Below the rig's root or one machine of a stack, as its first children.
void BuildProjectionGroup(const ProjectionContext& context, host::Object& machine, const Point2& shift);

// Gives the box its front face, on which the picture is as large as the beam there. The material is that of
// the slide, if it has one.
void BuildSlideObject(host::Object& box, bool slide_on, const LensImage& image,
                      const host::Material* slide = nullptr);

}  // namespace halvo
