// What a projector throws, and what its lens could: the shapes that the viewport shows.
//
// Everything is in the beam's own frame: the light leaves the origin along -Z, and +X is to the left.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/geometry/projected_rect.h"
#include "projector/state/projector_state.h"
#include "rules/projector/lens_choice.h"

namespace halvo {

// From the top left of the picture, clockwise.
using BeamCorners = std::array<host::Vector, 4>;

struct UnitBeam {
  host::Vector apex;
  BeamCorners corners;
  bool falls_short = false;  // its lens shift doesn't reach the shared picture
};

class BeamGeometry {
 public:
  explicit BeamGeometry(ConstProjector projector);
  BeamGeometry(const BeamGeometry&) = delete;
  BeamGeometry& operator=(const BeamGeometry&) = delete;

  const ProjectorParameters& Parameters() const { return p_; }
  ProjectorSources Sources() const { return model_.Sources(); }
  const host::Matrix& Frame() const { return frame_; }  // in the scene
  const std::optional<host::Vector>& ScreenPoint() const { return screen_point_; }
  const ProjectionParams& Projection() const { return projection_; }
  double Distance() const { return distance_; }

  BeamCorners Screen() const;               // as wide as the user wants it
  BeamCorners Image() const;                // as wide as it gets at that distance
  std::vector<UnitBeam> UnitBeams() const;  // of a stack; none for a single machine
  LensReach Reach() const { return LensReachOf(p_, Sources(), projection_.screen_width); }
  // The picture at both ends of the reach, at the same distance or as wide as now.
  std::array<BeamCorners, 2> PicturesAtEnds(const LensReach& reach, bool holds_distance) const;

 private:
  const ProjectorParameters p_;
  const ResolvedModel model_;
  const ProjectorSpec* const spec_;
  const std::optional<host::Vector> screen_point_;
  host::Matrix frame_;
  ProjectionParams projection_;
  double distance_ = 0;
};

}  // namespace halvo
