/*
 * Finds the colour of a point on the card by painting one element after another over the
 * background, each with a coverage that comes from the distance to its shape. Callers first get a
 * Line for the column and one for the row, then combine them in ColourAt. The frame is left out
 * there, so PaintFrame has to follow once everything below it is drawn. A pattern keeps a
 * reference to its parameters, which must outlive it.
 */
#include "rules/test_card/card_pattern.h"

#include <algorithm>
#include <cmath>

namespace halvo {
namespace {

using Params = TestPatternCardParams;

double Limited(double coverage) {
  return std::clamp(coverage, 0.0, 1.0);
}

// Projects p onto the line through a and b and limits t to the segment, so beyond an end the
// distance is that to the end point. The tiny minimum avoids a division by zero when a and b
// coincide; t is then 0 and the distance is that to a.
double SegmentDistance(const Point2& a, const Point2& b, const Point2& p) {
  const Point2 side{b.x - a.x, b.y - a.y};
  const Point2 to{p.x - a.x, p.y - a.y};
  const double squared = std::max(side.x * side.x + side.y * side.y, 1e-12);
  const double t = Limited((to.x * side.x + to.y * side.y) / squared);
  const double dx = to.x - t * side.x;
  const double dy = to.y - t * side.y;
  return std::sqrt(dx * dx + dy * dy);
}

// The cross product of a to b and a to p: its sign tells on which side of the line p lies, and 0
// means on it.
double Side(const Point2& a, const Point2& b, const Point2& p) {
  return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x);
}

}  // namespace

double TriangleDistance(const Point2& a, const Point2& b, const Point2& c, const Point2& p) {
  const double distance =
      std::min({SegmentDistance(a, b, p), SegmentDistance(b, c, p), SegmentDistance(c, a, p)});
  const double ab = Side(a, b, p);
  const double bc = Side(b, c, p);
  const double ca = Side(c, a, p);
  // Inside, p is on the same side of all three edges. Which side that is depends on the winding,
  // so both signs are accepted.
  const bool inside = (ab >= 0 && bc >= 0 && ca >= 0) || (ab <= 0 && bc <= 0 && ca <= 0);
  return inside ? -distance : distance;
}

// Members are initialised in the order of their declaration: Snap reads odd_lines_, so that must
// stay declared before axes_. With a 1920 x 1080 card, a grid step of 100 and a circle_skip of 1,
// circles are 200 apart; half the diagonal is about 1101, or 5.5 spacings, so the last circle is
// the 6th.
CardPattern::CardPattern(const TestPatternCardParams& params, double filter)
    : params_(params),
      filter_(filter),
      odd_lines_(std::fmod(std::max(std::round(params.line_width), 1.0), 2) == 1),
      has_grid_(params.grid_step >= 1),
      centre_{params.width / 2, params.height / 2},
      axes_{Snap(centre_.x), Snap(centre_.y)},
      diagonal_(std::max(std::hypot(params.width, params.height), 1e-9)),
      circle_spacing_(params.grid_step * (params.circle_skip < 1 ? 1.0 : params.circle_skip + 1.0)),
      last_circle_(std::ceil(diagonal_ / 2 / circle_spacing_)) {}

// Falls from 1 to 0 over one filter width, with 0.5 right at the line's edge. For a width and
// filter of 1, distances of 0, 0.5 and 1 give 1, 0.5 and 0. A line thinner than the filter never
// gets full coverage: width 1 with filter 2 peaks at 0.75.
double CardPattern::LineCoverage(double distance) const {
  return Limited((params_.line_width / 2 - distance) / filter_ + 0.5);
}

// Lines of an odd width stand on the middle of a pixel, even ones between two.
double CardPattern::Snap(double v) const {
  // An axis at 960 moves to 960.5 for a width of 1 and so fills the pixel from 960 to 961; for a
  // width of 2 it stays and fills 959 to 961.
  return odd_lines_ ? std::floor(v) + 0.5 : std::round(v);
}

CardPattern::Line CardPattern::LineAt(double v, double centre, double axis) const {
  Line line{v, 0, 0, LineCoverage(std::abs(v - axis))};
  if (has_grid_) {
    // Steps are counted from the centre, which keeps the grid aligned with the axes. With centre
    // 960 and step 100, v = 1130 is 1.7 steps away, rounds to 2 and gives 1160, or 1160.5 for odd
    // lines.
    line.grid_line = Snap(std::round((v - centre) / params_.grid_step) * params_.grid_step + centre);
    line.grid_coverage = LineCoverage(std::abs(v - line.grid_line));
  }
  return line;
}

Colour CardPattern::ColourAt(const Line& column, const Line& row) const {
  const double x = column.at;
  const double y = row.at;
  Colour colour = ColourOf(Params::kBackground);
  if (Shows(Params::kGrid) && has_grid_) {
    // The larger coverage is taken, so a crossing is painted once and is no stronger than the
    // lines themselves.
    Paint(colour, ColourOf(Params::kGridColour), std::max(column.grid_coverage, row.grid_coverage));
  }
  if (Shows(Params::kCircles) && has_grid_) DrawCircles(colour, x, y);
  if (Shows(Params::kDiagonals)) DrawDiagonals(colour, x, y);
  if (Shows(Params::kAxes)) {
    Paint(colour, ColourOf(Params::kAxesColour), std::max(column.axis_coverage, row.axis_coverage));
  }

  // Arrows stand at the edges alone.
  const double band = params_.arrow_border + params_.arrow_height + filter_;
  // Sized for the axis arrows; the grid arrows are half as high, so this band holds them too.
  // Points further in return early and are spared the triangle distances.
  const bool near_side = x < band || x > params_.width - band;
  const bool near_end = y < band || y > params_.height - band;
  if (!near_side && !near_end) return colour;
  if (Shows(Params::kGridArrows) && has_grid_) DrawGridArrows(colour, column, row);
  if (Shows(Params::kAxisArrows)) DrawAxisArrows(colour, x, y);
  if (Shows(Params::kDiagonalArrows) && near_side && near_end) DrawCornerArrow(colour, x, y);
  return colour;
}

void CardPattern::PaintFrame(Colour& colour, double x, double y) const {
  if (!Shows(Params::kFrame)) return;
  const double edge = std::min({x, params_.width - x, y, params_.height - y});
  // The band is a full line width deep, measured inwards from the nearest edge. With width 3 and
  // filter 1, coverage is 1 up to 2.5 pixels in, 0.5 at 3 and 0 from 3.5 on.
  Paint(colour, ColourOf(Params::kFrameColour), Limited((params_.line_width - edge) / filter_ + 0.5));
}

void CardPattern::DrawCircles(Colour& colour, double x, double y) const {
  const double dx = x - centre_.x;
  const double dy = y - centre_.y;
  const double radius = std::sqrt(dx * dx + dy * dy);
  // The number of the nearest circle: at spacing 200, a radius of 510 gives 2.55 + 0.5, cut to 3.
  // Number 0 would be the centre itself and is skipped.
  const auto n = static_cast<std::int64_t>(radius / circle_spacing_ + 0.5);
  if (n < 1 || static_cast<double>(n) > last_circle_) return;
  // The three colours take turns, so circles 1 and 4 share the first.
  Paint(colour, ColourOf(Params::kFirstCircle + (n - 1) % 3),
        LineCoverage(std::abs(radius - static_cast<double>(n) * circle_spacing_)));
}

void CardPattern::DrawDiagonals(Colour& colour, double x, double y) const {
  const double w = params_.width;
  const double h = params_.height;
  // Each term is a cross product with a diagonal; dividing by the diagonal's length turns it into
  // a distance in card pixels.
  const double distance = std::min(std::abs(w * y - h * x), std::abs(h * x + w * y - w * h)) / diagonal_;
  Paint(colour, ColourOf(Params::kDiagonalColour), LineCoverage(distance));
}

void CardPattern::DrawGridArrows(Colour& colour, const Line& column, const Line& row) const {
  const double height = params_.arrow_height / 2;
  const double half_base = height / 3;
  const double band = params_.arrow_border + height + filter_;
  const Colour& fill = ColourOf(Params::kGridArrowFill);
  const Point2 p{column.at, row.at};
  const double w = params_.width;
  const double h = params_.height;
  // Only the arrow of the nearest grid line is tried. Lines that fall on the card's own edge get
  // none.
  if ((p.y < band || p.y > h - band) && column.grid_line > 0.5 && column.grid_line < w - 0.5) {
    const bool top = p.y < h / 2;
    const double base = top ? height : h - height;
    DrawArrow(colour, fill, {column.grid_line, top ? 0 : h}, {column.grid_line - half_base, base},
              {column.grid_line + half_base, base}, p);
  }
  if ((p.x < band || p.x > w - band) && row.grid_line > 0.5 && row.grid_line < h - 0.5) {
    const bool left = p.x < w / 2;
    const double base = left ? height : w - height;
    DrawArrow(colour, fill, {left ? 0 : w, row.grid_line}, {base, row.grid_line - half_base},
              {base, row.grid_line + half_base}, p);
  }
}

void CardPattern::DrawAxisArrows(Colour& colour, double x, double y) const {
  const double height = params_.arrow_height;
  const double half_base = height / 3;
  const double band = params_.arrow_border + height + filter_;
  const Colour& fill = ColourOf(Params::kArrowFill);
  const double w = params_.width;
  const double h = params_.height;
  if (y < band || y > h - band) {
    const bool top = y < h / 2;
    const double base = top ? height : h - height;
    // The tip touches the edge at the snapped axis, so the arrow stays centred on the drawn line.
    DrawArrow(colour, fill, {axes_.x, top ? 0 : h}, {axes_.x - half_base, base}, {axes_.x + half_base, base},
              {x, y});
  }
  if (x < band || x > w - band) {
    const bool left = x < w / 2;
    const double base = left ? height : w - height;
    DrawArrow(colour, fill, {left ? 0 : w, axes_.y}, {base, axes_.y - half_base}, {base, axes_.y + half_base},
              {x, y});
  }
}

void CardPattern::DrawCornerArrow(Colour& colour, double x, double y) const {
  // The quarter in which the point lies picks the corner, so one triangle is tested instead of
  // four.
  const Point2 corner{x < centre_.x ? 0 : params_.width, y < centre_.y ? 0 : params_.height};
  const Point2 from_centre{corner.x - centre_.x, corner.y - centre_.y};
  const double length = std::max(std::hypot(from_centre.x, from_centre.y), 1e-9);
  const Point2 out{from_centre.x / length, from_centre.y / length};
  const double height = params_.arrow_height;
  const double half_base = height / 3;
  const Point2 base{corner.x - height * out.x, corner.y - height * out.y};
  // The base ends lie to both sides of the diagonal, along (-out.y, out.x), which is perpendicular
  // to it.
  DrawArrow(colour, ColourOf(Params::kArrowFill), corner,
            {base.x - half_base * out.y, base.y + half_base * out.x},
            {base.x + half_base * out.y, base.y - half_base * out.x}, {x, y});
}

void CardPattern::DrawArrow(Colour& colour, const Colour& fill, const Point2& tip, const Point2& b,
                            const Point2& c, const Point2& p) const {
  const double distance = TriangleDistance(tip, b, c, p);
  // Beyond this distance both coverages below are 0.
  if (distance > filter_ + params_.arrow_border) return;
  // The border colour also covers the inside, so the fill must come second; what remains visible
  // is a rim outside the triangle.
  Paint(colour, ColourOf(Params::kArrowBorder), Limited((params_.arrow_border - distance) / filter_ + 0.5));
  Paint(colour, fill, Limited(0.5 - distance / filter_));
}

// For single points: it sets up a pattern on every call, and the frame is not included.
Colour CardBaseColour(const TestPatternCardParams& params, double x, double y, double filter) {
  const CardPattern pattern(params, filter);
  return pattern.ColourAt(pattern.Column(x), pattern.Row(y));
}

}  // namespace halvo
