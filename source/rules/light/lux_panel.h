// The small panel that tells how much light falls on a point: its texts, and where it stands. Pixels, y
// downwards.
#pragma once

#include <string>
#include <vector>

#include "engine/geometry/pixel_rect.h"
#include "engine/geometry/point2.h"

namespace halvo {

// What one projector gives. Centimetres from the lens, and 0 mm while the size of a pixel isn't known.
struct LuxReading {
  std::string name;
  double lux = 0;
  double distance = 0;
  double pixel_size_mm = 0;

  friend bool operator==(const LuxReading&, const LuxReading&) = default;
};

struct LuxPanelOptions {
  bool lux = true;
  bool distance = true;
  bool pixel_size = false;

  friend bool operator==(const LuxPanelOptions&, const LuxPanelOptions&) = default;
};

// The total first, where several projectors light the point.
std::vector<std::string> LuxPanelLines(const std::vector<LuxReading>& readings, double total,
                                       const LuxPanelOptions& options);

// Left of the anchor and below it, as far as the frame lets it.
PixelRect PlaceLuxPanel(const PixelRect& frame, const Point2& anchor, double width, double height);

// Clockwise, with round corners where there is room for them.
std::vector<Point2> RoundedOutline(const PixelRect& box, double radius);

}  // namespace halvo
