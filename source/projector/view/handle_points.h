// The points by which the user takes a projector, in its own axes.
#pragma once

#include <optional>

#include "host/plugin.h"
#include "projector/state/beam_geometry.h"

namespace halvo {

constexpr int kHandleCount = placement_handle::kScaleResize + 1;

// Around the picture's middle; the handle on it shows which way is up in the picture.
struct BankingRing {
  host::Vector centre;
  host::Vector right;  // of the picture, as those behind the projector see it
  host::Vector up;
  host::Vector normal;
  double radius = 1;

  host::Vector Knob() const { return centre + up * radius; }
};

class HandlePoints {
 public:
  explicit HandlePoints(ConstProjector projector);

  // Invalid while the projector has no such handle. Those of the card and of the throw-ratio scale have no
  // place in the scene: they stand at the projector.
  host::Handle Of(int id) const;
  // None while the user doesn't want it, or nothing says where up is.
  std::optional<BankingRing> Ring() const;
  const BeamGeometry& Beam() const { return beam_; }

 private:
  host::Vector PictureTop() const;
  host::Vector AcrossBeam() const;

  const ConstProjector projector_;
  const BeamGeometry beam_;
  const host::Matrix to_projector_;
};

}  // namespace halvo
