/*
 * Checks the lit area from its parts up to the whole: the union of convex polygons, the clipping
 * of a polygon by planes, and the surface that beams light on a receiver. Surface lit by several
 * beams must count once, and a shadow removes surface only where no other beam reaches it. Areas
 * are simple enough to be worked out by hand, apart from the star of turned squares, which has a
 * closed formula.
 */
#include "rules/light/coverage.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "rules/light/polygon_area.h"

namespace halvo {
namespace {

Polygon2 Box(double left, double bottom, double right, double top) {
  return {{left, bottom}, {right, bottom}, {right, top}, {left, top}};
}

// The cross is two bars of 3 that share a square of 1, so 3 + 3 - 1 = 5. The crossing triangles
// have 2 each and share 1, which leaves 3. Winding must not change the sign.
TEST(UnionArea, CountsWhatIsCoveredTwiceOnce) {
  const Polygon2 square = Box(0, 0, 1, 1);
  const struct {
    const char* what;
    std::vector<Polygon2> polygons;
    double area;
  } cases[] = {
      {"nothing", {}, 0},
      {"an empty ring", {{}}, 0},
      {"a clockwise square", {{{0, 0}, {0, 1}, {1, 1}, {1, 0}}}, 1},
      {"half overlapping", {square, Box(0.5, 0, 1.5, 1)}, 1.5},
      {"the same twice", {square, square}, 1},
      {"apart", {square, Box(3, 5, 4, 7)}, 3},
      {"one above the other", {square, Box(0, 2, 1, 3)}, 2},
      {"a cross", {Box(0, 1, 3, 2), Box(1, 0, 2, 3)}, 5},
      {"crossing triangles", {{{0, 0}, {2, 0}, {0, 2}}, {{0, 0}, {2, 0}, {2, 2}}}, 3},
      {"one inside the other", {Box(0, 0, 4, 4), {{1, 1}, {2, 1}, {1, 2}}}, 16},
  };
  for (const auto& c : cases) EXPECT_NEAR(UnionAreaOfConvexPolygons(c.polygons), c.area, 1e-12) << c.what;
}

// Enough slabs to be measured by several threads at once.
TEST(UnionArea, ManyTurnedSquaresFillADisc) {
  std::vector<Polygon2> squares;
  constexpr int kSquares = 90;
  for (int i = 0; i < kSquares; ++i) {
    Polygon2 square;
    for (int corner = 0; corner < 4; ++corner) {
      const double angle = (corner + static_cast<double>(i) / kSquares) * std::numbers::pi / 2;
      square.push_back({std::cos(angle), std::sin(angle)});
    }
    squares.push_back(square);
  }
  // A star of 360 points on the unit circle, whose notches lie where neighbouring sides cross.
  const double step = std::numbers::pi / 2 / kSquares;
  // A side lies cos 45° from the centre. Neighbouring tips are 1° apart, so the sides cross half a
  // degree from a tip, 44.5° from the side's normal, at a radius of cos 45° / cos 44.5°.
  const double notch = std::cos(std::numbers::pi / 4) / std::cos(std::numbers::pi / 4 - step / 2);
  // The star consists of 720 triangles between tip, notch and centre, each with an area of notch *
  // sin(step / 2) / 2.
  const double expected = 4 * kSquares * notch * std::sin(step / 2);
  EXPECT_NEAR(UnionAreaOfConvexPolygons(squares), expected, 1e-9);
}

TEST(ClipPolygon, KeepsWhatLiesInside) {
  // A point is inside where a plane's sum is not positive: x - 1 and -x - 1 keep x between -1 and
  // 1, likewise for y. The plane of zeros cuts nothing off.
  const std::array<ClipPlane, 5> planes = {
      {{1, 0, 0, -1}, {-1, 0, 0, -1}, {0, 1, 0, -1}, {0, -1, 0, -1}, {}}};
  const std::vector<Vector3D> inside = {{0, 0, 5}, {1, 0, 5}, {0, 1, 5}};
  EXPECT_EQ(ClipPolygonToFrustum(inside, planes), inside);
  // The corner at x = 2 is replaced by the two points where its edges cross x = 1.
  EXPECT_EQ(ClipPolygonToFrustum({{0, 0, 0}, {2, 0, 0}, {0, 1, 0}}, planes),
            (std::vector<Vector3D>{{0, 0, 0}, {1, 0, 0}, {1, 0.5, 0}, {0, 1, 0}}));
  EXPECT_TRUE(ClipPolygonToFrustum({{2, 0, 0}, {3, 0, 0}, {2, 1, 0}}, planes).empty());
}

// 8 m wide and 8 m high at 4 m, along +Y.
BeamModel WideBeam(double shift_h = 0) {
  // The image reaches 4 to either side of the axis at the wall's depth of 4.
  return MakeBeamModel("", {0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 1, 0}, 8, 1, 0.5, 4, shift_h, 0, 1000, 0);
}

CoverageReceiver Wall(std::vector<Vector3D> points) {
  return {std::move(points), {{0, 1, 2}}};
}

constexpr CoverageBudgets kBudgets{6000, 400, 30000};

TEST(LitSurfaceArea, CountsLitSurfaceOnce) {
  const CoverageReceiver small = Wall({{0, 4, 0}, {2, 4, 0}, {0, 4, 2}});
  // This triangle has an area of 16. Beyond x = 4 on either side lies a tip of 4 * 1 / 2 = 2, so
  // one centred beam lights 12, and a second one shifted to the right adds one tip for 14.
  const CoverageReceiver wide = Wall({{-8, 4, 0}, {8, 4, 0}, {0, 4, 2}});
  CoverageReceiver broken = small;
  // Only the last triangle is usable. The others have an index past the end, a negative one or a
  // repeated corner, and must be skipped without spoiling the sum.
  broken.triangles = {{0, 1, 3}, {-1, 1, 2}, {0, 0, 2}, {0, 1, 1}, {0, 1, 2}};
  BeamModel unsized = WideBeam();
  unsized.aspect = 0;
  const struct {
    const char* what;
    std::vector<BeamModel> beams;
    CoverageReceiver receiver;
    double area;
  } cases[] = {
      {"no beam", {}, small, 0},
      {"a beam without a size", {unsized}, small, 0},
      {"nothing to light", {WideBeam()}, {}, 0},
      {"wholly inside", {WideBeam()}, small, 2},
      {"by two beams", {WideBeam(), unsized, WideBeam()}, small, 2},
      // The beams end at x = 4 and, shifted by half a width, at x = 0 and 8.
      {"cut at both sides", {WideBeam()}, wide, 12},
      {"right half", {WideBeam(0.5)}, wide, 8},
      {"overlapping beams", {WideBeam(), WideBeam(0.5)}, wide, 14},
      {"behind the lens", {WideBeam()}, Wall({{0, -4, 0}, {2, -4, 0}, {0, -4, 2}}), 0},
      {"indices out of range and triangles without area", {WideBeam()}, broken, 2},
  };
  for (const auto& c : cases) {
    const LitAreaResult result = LitSurfaceArea(c.beams, {c.receiver}, {}, kBudgets);
    EXPECT_NEAR(result.lit_area, c.area, 1e-9) << c.what;
    EXPECT_FALSE(result.test_budget_reached) << c.what;
  }
}

TEST(LitSurfaceArea, ShadowsTakeTheirShare) {
  const std::vector<CoverageReceiver> wall = {Wall({{-2, 4, 0}, {2, 4, 0}, {0, 4, 2}})};
  const auto everything = [](auto&&...) { return true; };
  EXPECT_EQ(LitSurfaceArea({WideBeam()}, wall, everything, kBudgets).lit_area, 0);

  const auto left_half = [](std::size_t, const BeamModel&, const Vector3D& p) { return p.x < 0; };
  // The shadow's border is found by sampling, hence the wide tolerance around half of the area of
  // 4.
  EXPECT_NEAR(LitSurfaceArea({WideBeam()}, wall, left_half, kBudgets).lit_area, 2, 0.15);

  const auto first_beam = [](std::size_t beam, auto&&...) { return beam == 0; };
  // The second beam still lights what the first one can't reach, so nothing is lost.
  EXPECT_NEAR(LitSurfaceArea({WideBeam(), WideBeam()}, wall, first_beam, kBudgets).lit_area, 4, 1e-9);

  // Without any shadow tests to spend, the surface counts as lit although everything would block
  // it, and the result says that the budget ran out.
  const LitAreaResult untested = LitSurfaceArea({WideBeam()}, wall, everything, {6000, 400, 0});
  EXPECT_NEAR(untested.lit_area, 4, 1e-9);
  EXPECT_TRUE(untested.test_budget_reached);
}

}  // namespace
}  // namespace halvo
