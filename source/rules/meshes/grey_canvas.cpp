/*
 * Draws smooth dark strokes on a white grey-scale picture. Each kind of stroke walks the rows it
 * can touch and gives PaintRow a function that tells a pixel's coverage from its distance to the
 * middle line of the stroke. PaintRow turns coverage into a shade and keeps the darker value. Rows
 * and columns are limited to clip_, which is all that keeps writes inside the picture.
 */
#include "rules/meshes/grey_canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/clamped.h"

namespace halvo {
namespace {

// How far from its middle a stroke still covers part of a pixel.
double Reach(double half_width) {
  return half_width + 0.5;
}

// A pixel in [first, last]. It is clamped before it becomes a whole number: a stroke may lie anywhere.
std::int32_t PixelAt(double position, std::int32_t first, std::int32_t last) {
  // Converting a double outside the range of std::int32_t would be undefined behaviour.
  return static_cast<std::int32_t>(Clamped(std::floor(position), first, last));
}

std::uint8_t Shade(double coverage) {
  // Half coverage gives 127.5, rounded to 128. Coverage must not be negative here, or the result
  // would exceed 255; PaintRow sees to that.
  return coverage >= 1 ? 0 : static_cast<std::uint8_t>(std::lround((1 - coverage) * 255));
}

// Half the chord of a circle at a distance from its centre.
double HalfChord(double radius, double distance) {
  // Rows beyond the circle get 0 instead of the root of a negative number.
  return std::sqrt(std::max(0.0, radius * radius - distance * distance));
}

}  // namespace

GreyCanvas::GreyCanvas(std::int32_t width, std::int32_t height) : clip_{0, 0, width, height} {
  image_.width = width;
  image_.height = height;
  // 255 is white, and strokes can only darken it.
  image_.pixels.assign(static_cast<std::size_t>(width) * static_cast<std::size_t>(height), 255);
}

// Paints the pixels of a row that touch [from, to]. The coverage is asked for at the middle of each.
template <class Coverage>
void GreyCanvas::PaintRow(std::int32_t row, double from, double to, const Coverage& coverage) {
  std::uint8_t* pixels = image_.pixels.data() + static_cast<std::size_t>(row) * image_.width;
  // One past the last pixel, like clip_.x1. From 2.3 to 5.1 the loop covers the pixels 2 to 5.
  const std::int32_t end = PixelAt(to + 1, clip_.x0, clip_.x1);
  for (std::int32_t x = PixelAt(from, clip_.x0, clip_.x1); x < end; ++x) {
    const double covered = coverage(x + 0.5);
    // Taking the minimum makes the order of strokes irrelevant and lets a pixel be painted twice
    // without harm, which StrokeRing relies on.
    if (covered > 0) pixels[x] = std::min(pixels[x], Shade(covered));
  }
}

void GreyCanvas::StrokeRoundedRect(const PixelPoint& from, const PixelPoint& to, double width,
                                   double corner_radius) {
  const double half = width / 2;
  const double reach = Reach(half);
  const PixelPoint centre{(from.x + to.x) / 2, (from.y + to.y) / 2};

  // The line in the middle of the stroke.
  const PixelPoint extent{(to.x - from.x) / 2 - half, (to.y - from.y) / 2 - half};
  // The given rectangle is the stroke's outer edge. From 0 to 10 with a width of 2, the middle
  // line runs at 1 and 9. Rectangles too small for the stroke, or reversed, end here, which also
  // keeps the upper bound of the clamp below above 0.
  if (!(extent.x > 0 && extent.y > 0)) return;
  const double radius = std::clamp(corner_radius - half, 0.0, std::min(extent.x, extent.y));

  const std::int32_t end = PixelAt(centre.y + extent.y + reach + 1, clip_.y0, clip_.y1);
  for (std::int32_t row = PixelAt(centre.y - extent.y - reach, clip_.y0, clip_.y1); row < end; ++row) {
    const double across_y = std::abs(row + 0.5 - centre.y);
    const double corner_y = across_y - (extent.y - radius);
    // Offsets count from the centre of the nearest corner arc. Beyond it in both directions the
    // distance is the straight line to that centre; elsewhere the larger offset decides, which
    // gives the straight edges.
    const auto coverage = [&](double x) {
      const double corner_x = std::abs(x - centre.x) - (extent.x - radius);
      double distance = std::max(corner_x, corner_y);
      if (corner_x > 0 && corner_y > 0) distance = std::sqrt(corner_x * corner_x + corner_y * corner_y);
      return reach - std::abs(distance - radius);
    };

    // Between its upper and its lower edge, a row meets the stroke at both sides only.
    const double left = centre.x - extent.x;
    const double right = centre.x + extent.x;
    // Wide enough for the corner arc as well as for the inner half of the stroke.
    const double inset = std::max(radius, reach);
    // Rows that touch the upper or lower edge need their whole length. So do narrow shapes, whose
    // two side spans would overlap.
    if (across_y > extent.y - reach || extent.x <= inset) {
      PaintRow(row, left - reach, right + reach, coverage);
    } else {
      PaintRow(row, left - reach, left + inset, coverage);
      PaintRow(row, right - inset, right + reach, coverage);
    }
  }
}

void GreyCanvas::StrokeRing(const PixelPoint& centre, double radius, double width) {
  const double half = width / 2;
  const double reach = Reach(half);
  // The radius, too, is that of the outer edge.
  const double middle = radius - half;
  if (!(middle > 0)) return;

  const std::int32_t end = PixelAt(centre.y + middle + reach + 1, clip_.y0, clip_.y1);
  for (std::int32_t row = PixelAt(centre.y - middle - reach, clip_.y0, clip_.y1); row < end; ++row) {
    const double y = row + 0.5 - centre.y;
    const auto coverage = [&](double x) {
      return reach - std::abs(std::sqrt((x - centre.x) * (x - centre.x) + y * y) - middle);
    };
    const double outer = HalfChord(middle + reach, y);
    // Leaves out the hole. Rows above or below it get 0, and the two spans then meet in the
    // middle.
    const double inner = HalfChord(std::max(0.0, middle - reach), y);
    PaintRow(row, centre.x - outer, centre.x - inner, coverage);
    PaintRow(row, centre.x + inner, centre.x + outer, coverage);
  }
}

void GreyCanvas::StrokeSegment(const PixelPoint& from, const PixelPoint& to, double width) {
  const double reach = Reach(width / 2);
  const PixelPoint along{to.x - from.x, to.y - from.y};
  const double length_squared = along.x * along.x + along.y * along.y;

  const std::int32_t end = PixelAt(std::max(from.y, to.y) + reach + 1, clip_.y0, clip_.y1);
  for (std::int32_t row = PixelAt(std::min(from.y, to.y) - reach, clip_.y0, clip_.y1); row < end; ++row) {
    const double y = row + 0.5 - from.y;
    PaintRow(row, std::min(from.x, to.x) - reach, std::max(from.x, to.x) + reach, [&](double px) {
      const double x = px - from.x;
      // The nearest point of the segment, as a fraction of its length. Clamping it rounds the
      // ends: on a segment from 0 to 10, a pixel at 12 has t = 1 and a distance of 2. A segment
      // without length would divide by zero; with t = 0 it becomes a dot.
      const double t =
          length_squared > 0 ? std::clamp((x * along.x + y * along.y) / length_squared, 0.0, 1.0) : 0;
      const double dx = x - t * along.x;
      const double dy = y - t * along.y;
      return reach - std::sqrt(dx * dx + dy * dy);
    });
  }
}

}  // namespace halvo
