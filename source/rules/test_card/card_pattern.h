// The lines of a test card: every colour from an exact distance, so that the card is sharp at any size.
#pragma once

#include "engine/geometry/point2.h"
#include "rules/test_card/card_params.h"

namespace halvo {

// Negative inside; the winding doesn't matter.
double TriangleDistance(const Point2& a, const Point2& b, const Point2& c, const Point2& p);

// Draws an element over a colour.
inline void Paint(Colour& colour, const Colour& element, double coverage) {
  if (!(coverage > 0)) return;
  for (int c = 0; c < 3; ++c) colour[c] += coverage * (element[c] - colour[c]);
}

// A card at one filter width: the footprint of a pixel or sample, in card pixels.
class CardPattern {
 public:
  CardPattern(const TestPatternCardParams& params, double filter);

  // What of the grid and the axes depends on one coordinate alone, to be shared by a whole row or column.
  struct Line {
    double at = 0;
    double grid_line = 0;      // the nearest one
    double grid_coverage = 0;  // of that line
    double axis_coverage = 0;
  };
  Line Column(double x) const { return LineAt(x, centre_.x, axes_.x); }
  Line Row(double y) const { return LineAt(y, centre_.y, axes_.y); }

  Colour ColourAt(const Line& column, const Line& row) const;

  // The band along the edges, which lies above everything else on the card.
  void PaintFrame(Colour& colour, double x, double y) const;

 private:
  bool Shows(TestPatternCardParams::Element element) const { return params_.shows[element]; }
  const Colour& ColourOf(std::size_t paint) const { return params_.colors[paint]; }
  // Of a band of the lines' width, at a distance from its middle.
  double LineCoverage(double distance) const;
  double Snap(double v) const;
  Line LineAt(double v, double centre, double axis) const;
  void DrawCircles(Colour& colour, double x, double y) const;
  void DrawDiagonals(Colour& colour, double x, double y) const;
  void DrawGridArrows(Colour& colour, const Line& column, const Line& row) const;
  void DrawAxisArrows(Colour& colour, double x, double y) const;
  void DrawCornerArrow(Colour& colour, double x, double y) const;
  void DrawArrow(Colour& colour, const Colour& fill, const Point2& tip, const Point2& b, const Point2& c,
                 const Point2& p) const;

  const TestPatternCardParams& params_;
  double filter_;
  bool odd_lines_;
  bool has_grid_;
  Point2 centre_;
  Point2 axes_;
  double diagonal_;
  double circle_spacing_;
  double last_circle_;
};

Colour CardBaseColour(const TestPatternCardParams& params, double x, double y, double filter);

}  // namespace halvo
