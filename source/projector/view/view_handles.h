// Where a view shows the handles of a projector, and where it takes the mouse for one.
#pragma once

#include <optional>
#include <vector>

#include "host/viewport.h"
#include "projector/view/handle_points.h"

namespace halvo {

// Selected, or drawn always. One that is switched off shows its machine alone.
bool IsDrawn(const host::Object& projector);

// Whether the view's camera is the projector's own.
bool LooksThrough(const host::View& view, const host::Object& projector);

struct HandleInView {
  int id = 0;
  Point2 place;      // pixels
  double turn = 0;   // of its icon, clockwise in radians
  double reach = 0;  // how far from there the mouse still takes it, across and down

  bool HasIcon() const { return id != placement_handle::kProjector; }
  bool IsAt(double x, double y) const;
};

// In the order in which the mouse looks for them. Icons that would cover each other move apart.
std::vector<HandleInView> LayoutViewHandles(const HandlePoints& points, const host::Object& projector,
                                            const host::View& view);

}  // namespace halvo
