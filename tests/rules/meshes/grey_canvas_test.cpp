/*
 * Compares strokes on a small grey canvas with the exact distance to their centre line, pixel by
 * pixel. Rectangles and rings each supply a distance formula to one shared check; segments,
 * skipped strokes and clipping are tested on chosen pixels. Paper is 255 and full ink 0.
 */
#include "rules/meshes/grey_canvas.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>

namespace halvo {
namespace {

constexpr std::int32_t kSize = 64;

// The distance of a pixel from the middle of the stroke decides its shade, wherever it lies.
void ExpectStroke(const GreyImage& image, double width,
                  const std::function<double(double x, double y)>& distance) {
  int faults = 0;
  for (std::int32_t y = 0; y < kSize; ++y) {
    for (std::int32_t x = 0; x < kSize; ++x) {
      // Coverage falls from 1 to 0 over one pixel at the stroke's edge. At width 1 a pixel centre
      // on the line is black, one 0.5 away is half covered and gets 128, and one 1 away stays
      // white.
      const double coverage = std::clamp(width / 2 + 0.5 - std::abs(distance(x + 0.5, y + 0.5)), 0.0, 1.0);
      // Faults are counted instead of reported one by one, which could mean 4096 messages for a
      // single wrong stroke.
      faults += image.pixels[y * kSize + x] != std::lround((1 - coverage) * 255);
    }
  }
  EXPECT_EQ(faults, 0);
}

TEST(GreyCanvas, ARoundedRectangleIsStrokedInsideItsEdges) {
  struct Case {
    PixelPoint from, to;
    double width, radius;
  };
  const Case cases[] = {
      {{4, 4}, {60, 40}, 1, 0},  {{4.3, 5.6}, {59.1, 41.7}, 3, 9}, {{4, 4}, {60, 60}, 2, 100},
      {{4, 4}, {10, 9}, 2, 1.5}, {{-20, -20}, {40, 50}, 2, 4},     {{10.5, 10.5}, {50.5, 14}, 1, 0.8},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(&c - cases);
    GreyCanvas canvas(kSize, kSize);
    canvas.StrokeRoundedRect(c.from, c.to, c.width, c.radius);
    // The centre line runs half a stroke inside the edges, and its corner radius shrinks by the
    // same half. A radius of 100 on the 56 wide square is cut to 27, which makes a circle.
    const double half_x = (c.to.x - c.from.x) / 2 - c.width / 2;
    const double half_y = (c.to.y - c.from.y) / 2 - c.width / 2;
    const double radius = std::clamp(c.radius - c.width / 2, 0.0, std::min(half_x, half_y));
    ExpectStroke(canvas.image(), c.width, [&](double x, double y) {
      const double dx = std::abs(x - (c.from.x + c.to.x) / 2) - (half_x - radius);
      const double dy = std::abs(y - (c.from.y + c.to.y) / 2) - (half_y - radius);
      // Signed distance to a rounded box: the first term counts inside, the second outside beyond
      // the corners.
      return std::min(std::max(dx, dy), 0.0) + std::hypot(std::max(dx, 0.0), std::max(dy, 0.0)) - radius;
    });
  }
}

TEST(GreyCanvas, ARingIsStrokedInsideItsRadius) {
  for (const double radius : {1.2, 7.0, 25.5, 60.0}) {
    SCOPED_TRACE(radius);
    GreyCanvas canvas(kSize, kSize);
    canvas.StrokeRing({30.2, 33.9}, radius, 2);
    // With a width of 2 the centre line is at radius - 1. For 60 it passes outside every pixel, so
    // the canvas has to stay blank.
    ExpectStroke(canvas.image(), 2,
                 [&](double x, double y) { return std::hypot(x - 30.2, y - 33.9) - (radius - 1); });
  }
}

TEST(GreyCanvas, StrokesThatWouldFillTheirShapeAreLeftOut) {
  GreyCanvas canvas(kSize, kSize);
  // The stroke is as wide as the rectangle, which leaves a centre line of no width; the ring's
  // centre line likewise has radius 0.
  canvas.StrokeRoundedRect({10, 10}, {12, 40}, 2, 0);
  canvas.StrokeRing({30, 30}, 1, 2);
  EXPECT_EQ(canvas.image(), GreyCanvas(kSize, kSize).image());
}

TEST(GreyCanvas, SegmentsHaveRoundEndsAndMayBePoints) {
  GreyCanvas canvas(kSize, kSize);
  canvas.StrokeSegment({10.5, 20.5}, {30.5, 20.5}, 3);
  canvas.StrokeSegment({50.5, 20.5}, {50.5, 20.5}, 3);
  const auto at = [&](int x, int y) { return canvas.image().pixels[y * kSize + x]; };
  // A width of 3 reaches 1.5 from y = 20.5: row 19 is 1 away and fully black, row 18 is 2 away and
  // gets 1.5 + 0.5 - 2 = 0.
  EXPECT_EQ(at(20, 19), 0);
  EXPECT_EQ(at(20, 18), 255);
  EXPECT_EQ(at(9, 20), 0);
  EXPECT_EQ(at(8, 20), 255);
  EXPECT_EQ(at(50, 20), 0);
  EXPECT_EQ(at(52, 20), 255);
}

TEST(GreyCanvas, NothingIsPaintedOutsideTheClip) {
  GreyCanvas canvas(kSize, kSize);
  canvas.SetClip({0, 0, 32, 16});
  // The ring is centred on the clip's corner, so it would cross both edges. The huge and NaN
  // coordinates below must neither reach outside nor keep the painter from finishing.
  canvas.StrokeRing({32, 16}, 12, 3);
  canvas.StrokeSegment({-1e300, 8}, {1e300, 8}, 1);
  canvas.StrokeRing({std::numeric_limits<double>::quiet_NaN(), 5}, 4, 1);
  for (std::int32_t y = 0; y < kSize; ++y) {
    for (std::int32_t x = 0; x < kSize; ++x) {
      const bool outside = x >= 32 || y >= 16;
      ASSERT_TRUE(!outside || canvas.image().pixels[y * kSize + x] == 255);
    }
  }
}

}  // namespace
}  // namespace halvo
