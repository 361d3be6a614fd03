/*
 * Works out the colours and strength of a projector's light from its data and its manager's state,
 * storing nothing.
 */
#include "projector/state/beam_colour.h"

#include <algorithm>

#include "rules/projector/parameters.h"
#include "scene/manager_state.h"

namespace halvo {

host::Vector BeamColour(const host::Object& projector) {
  const ProjectorManagerState state = ReadProjectorManagerState(projector);
  return state.projects_slide ? projector.Data().GetVector(param::kColour, host::Vector(1))
                              : state.flat_colour;
}

host::Vector ScreenColour(const host::Object& projector) {
  const host::Container& data = projector.Data();
  const bool own_colours =
      data.GetBool(param::kShowsSlide, true) && !data.GetFileName(param::kSlideFile).empty();
  // A slide file brings its own colours, so tinting it would be wrong; a test card takes the
  // beam's colour.
  if (own_colours || !data.GetBool(param::kSlideOn, true)) return host::Vector(1);
  return BeamColour(projector);
}

double SlideIntensity(const host::Object& projector) {
  // A missing intensity counts as 1, a negative one as 0.
  return std::max(0.0, projector.Data().GetReal(param::kSlideIntensity, 1.0));
}

}  // namespace halvo
