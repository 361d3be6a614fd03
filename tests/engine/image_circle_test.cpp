/*
 * Checks the polygon geometry of image circles on a unit square and on a variant with a notch:
 * whether points and rectangles lie inside, how polygons are made convex and cut by lines, and
 * which shifts several units have in common. The shift region builds on the other steps, since it
 * needs a convex outline and cuts it once more for each offset.
 */
#include "engine/lens/image_circle.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

const Polygon2 kSquare{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
const Polygon2 kClockwiseSquare{{0, 1}, {1, 1}, {1, 0}, {0, 0}};
// The notch is 0.02 wide at the top and narrows to its tip at (0.5, 0.3), so it fits between the
// corners of a rectangle.
const Polygon2 kNotched{{0, 0}, {1, 0}, {1, 1}, {0.51, 1}, {0.5, 0.3}, {0.49, 1}, {0, 1}};

// Without tolerance the left side belongs to the square and the right side does not.
TEST(ImageCircle, PointsOnTheBorderCountOnlyWhereAsked) {
  struct Case {
    Point2 p;
    bool strict, tolerant;
  };
  for (const auto& [p, strict, tolerant] : {Case{{0.5, 0.5}, true, true}, Case{{0, 0.5}, true, true},
                                            Case{{1, 0.5}, false, true}, Case{{1.1, 0.5}, false, false}}) {
    EXPECT_EQ(PointInPolygon(p, kSquare), strict) << p.x;
    EXPECT_EQ(PointInPolygon(p, kSquare, true), tolerant) << p.x;
  }
  // Two vertices enclose no area, so even the tolerant check refuses a point on the segment.
  const Polygon2 segment{{0, 0}, {1, 0}};
  EXPECT_FALSE(PointInPolygon({0.5, 0}, segment, true));
}

TEST(ImageCircle, RectanglesMustNotBeCutByTheBorder) {
  EXPECT_TRUE(RectInsidePolygon({0.25, 0.25}, {0.25, 0.25}, kSquare)) << "touches two sides";
  EXPECT_FALSE(RectInsidePolygon({0.75, 0.25}, {0.25, 0.25}, kSquare)) << "touches the right side";
  EXPECT_TRUE(RectInsidePolygon({0.75, 0.25}, {0.25, 0.25}, kSquare, true));
  // The second argument holds half sizes. This rectangle spans y from 0.25 to 0.75 with all
  // corners inside, yet the tip at 0.3 enters it, so checking corners is not enough.
  EXPECT_FALSE(RectInsidePolygon({0.5, 0.5}, {0.2, 0.25}, kNotched))
      << "the notch reaches between the corners";
  EXPECT_TRUE(RectInsidePolygon({0.5, 0.15}, {0.2, 0.1}, kNotched));
}

TEST(ImageCircle, ConvexCopiesTurnCounterClockwise) {
  EXPECT_EQ(ConvexPolygonCcw(kClockwiseSquare), kSquare);
  // An empty polygon is the answer for outlines that are not convex or have no area.
  EXPECT_TRUE(ConvexPolygonCcw(kNotched).empty());
  EXPECT_TRUE(ConvexPolygonCcw(Polygon2{{0, 0}, {1, 1}, {2, 2}}).empty());
}

TEST(ImageCircle, CutsKeepWhatLiesLeftOfTheLine) {
  Polygon2 polygon = kSquare;
  Polygon2 scratch;
  ClipByHalfPlane(polygon, {0.25, 0}, {0.25, 1}, scratch);
  EXPECT_EQ(polygon, (Polygon2{{0, 0}, {0.25, 0}, {0.25, 1}, {0, 1}}));
  // Left depends on the direction of the line: going down at x = -1 keeps the whole square, going
  // up there keeps nothing.
  ClipByHalfPlane(polygon, {-1, 1}, {-1, 0}, scratch);
  EXPECT_EQ(polygon.size(), 4u);
  ClipByHalfPlane(polygon, {-1, 0}, {-1, 1}, scratch);
  EXPECT_TRUE(polygon.empty());
}

TEST(ImageCircle, UnitsShareTheShiftsThatAllOfThemCanTake) {
  const ImageCircle circle{kSquare, 1, 1};
  const Point2 apart[] = {{0, 0}, {0.25, 0}};
  // A shift must keep every offset point inside: x + 0.25 <= 1 leaves x up to 0.75.
  EXPECT_EQ(CommonShiftRegion(circle, apart), (Polygon2{{0, 0}, {0.75, 0}, {0.75, 1}, {0, 1}}));
  const Point2 too_far[] = {{0, 0}, {2, 0}};
  EXPECT_TRUE(CommonShiftRegion(circle, too_far).empty());
  EXPECT_EQ(CommonShiftRegion(circle, {}), kSquare);
  EXPECT_TRUE(CommonShiftRegion({kNotched, 1, 1}, apart).empty());
}

}  // namespace
}  // namespace halvo
