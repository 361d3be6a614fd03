/*
 * Checks the search for lens shifts at which a picture, together with its copies in a stack, stays
 * inside the polygon of an image circle. Shifts are counted in picture widths, so a square picture
 * reaches 0.5 to each side of its centre. Most cases use squares or a diamond, whose answers can
 * be worked out by hand. For bent outlines a slow search over all contacts supplies the distance
 * that the quick one has to match.
 */
#include "engine/lens/shift_fit.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace halvo {
namespace {

ImageCircle Square(double half, double width = 1) {
  return {{{-half, -half}, {half, -half}, {half, half}, {-half, half}}, width, 1};
}

// A round polygon with bays, so that nothing is convex.
ImageCircle Wavy(int points, double waves, double phase) {
  ImageCircle circle;
  circle.aspect = 0.5625;
  for (int i = 0; i < points; ++i) {
    const double angle = 2 * std::numbers::pi * i / points;
    // waves is a depth and not a count: 0.12 lets the radius swing between 0.88 and 1.12, five
    // times around.
    const double radius = 1 + waves * std::sin(5 * angle + phase);
    circle.polygon.push_back({radius * std::cos(angle), radius * std::sin(angle)});
  }
  return circle;
}

double Distance(const Point2& a, const Point2& b) {
  return std::hypot(a.x - b.x, a.y - b.y);
}

TEST(ShiftFit, WalksAsFarAsThePictureFits) {
  const ImageCircle circle = Square(1);
  const PictureFit fit(circle);
  EXPECT_NEAR(FitScaleInPolygon(fit, {}, {1, 0}).x, 0.5, 1e-6);
  // The walk halves its interval 20 times and returns the end known to fit, so even a goal that
  // fits is missed by 2^-20 of the way.
  EXPECT_EQ(FitScaleInPolygon(fit, {}, {0.25, 0}).x, 0.25 * (1 - std::exp2(-20))) << "never the end itself";
  EXPECT_EQ(FitScaleInPolygon(fit, {3, 0}, {4, 0}), (Point2{3, 0})) << "nothing fits: the start comes back";
}

TEST(ShiftFit, FindsSomeCentreWhereverThePolygonLies) {
  ImageCircle circle = Square(0.75);
  // Moved away from the origin, so that the centre can't be found by simply trying zero.
  for (Point2& p : circle.polygon) p = p + Point2{5, 3};
  const auto centre = FindFittingCentre(PictureFit(circle));
  ASSERT_TRUE(centre);
  EXPECT_LT(Distance(*centre, {5, 3}), 1e-9);

  // A square of 0.8 can't hold a picture 1 wide, and each search has to say so in its own way: no
  // value, or a box of zero size.
  const ImageCircle small = Square(0.4);
  EXPECT_FALSE(FindFittingCentre(PictureFit(small)));
  EXPECT_FALSE(NearestFit(PictureFit(small), {}));
  EXPECT_FALSE(FitWithAxisPriority(PictureFit(small), Axis::kHorizontal, {}));
  EXPECT_EQ(FeasibleCentreBoxSize(PictureFit(small)), Point2{});
}

TEST(ShiftFit, EveryCopyOfThePictureMustFit) {
  const ImageCircle circle = Square(1);
  const Point2 offsets[] = {{-0.25, 0}, {0.25, 0}};
  const PictureFit fit(circle, offsets);
  const auto nearest = NearestFit(fit, {3, 0.1});
  ASSERT_TRUE(nearest);
  // The outer copy reaches 0.25 + 0.5 from the common centre, which leaves 0.25 of the 1 to each
  // side. The height of 0.1 fits and is kept.
  EXPECT_LT(Distance(*nearest, {0.25, 0.1}), 1e-6);
  EXPECT_EQ(FeasibleCentreBoxSize(fit), (Point2{0.5, 1}));
}

TEST(ShiftFit, AMarginMakesThePictureSmaller) {
  const ImageCircle circle = Square(0.5);
  // The picture is as large as the square, and touching does not count as fitting until the margin
  // takes a little off.
  EXPECT_FALSE(RectsFitInPolygon(PictureFit(circle), {}));
  EXPECT_TRUE(RectsFitInPolygon(PictureFit(circle, {}, 1e-6), {}));
}

// Every contact is tried in the order of its distance, with nothing left out to save time.
std::optional<double> NearestDistanceByBruteForce(const PictureFit& fit, const Point2& target) {
  struct Segment {
    Point2 start, direction;
  };
  std::vector<Segment> segments;
  // The empty first cell is the picture at the centre itself, which must fit as well as its
  // copies.
  std::vector<Point2> cells{{}};
  cells.insert(cells.end(), fit.offsets.begin(), fit.offsets.end());
  const auto [w, h] = fit.half;
  for (const Point2& cell : cells) {
    for (std::size_t i = 0; i < fit.polygon.size(); ++i) {
      // The polygon is moved against the cell instead of the picture with it, so the contacts of
      // all cells are positions of the same centre.
      const Point2 a = fit.polygon[i] - cell;
      const Point2 b = fit.polygon[(i + 1) % fit.polygon.size()] - cell;
      for (const double x : {-w, w}) {
        // One corner of the picture slides along an edge: the centre then runs along that edge,
        // moved back by the corner.
        for (const double y : {-h, h}) segments.push_back({a - Point2{x, y}, b - a});
        // A vertex of the polygon touches the left or right side of the picture, which leaves the
        // centre 2 * h to move up and down.
        segments.push_back({{a.x + x, a.y - h}, {0, 2 * h}});
      }
      for (const double y : {-h, h}) segments.push_back({{a.x - w, a.y + y}, {2 * w, 0}});
    }
  }
  std::vector<std::pair<double, Point2>> candidates;
  const auto add = [&](const Point2& p) { candidates.push_back({Distance(p, target), p}); };
  for (std::size_t k = 0; k < segments.size(); ++k) {
    const auto& [p, d] = segments[k];
    // The nearest point of the segment itself. The clamp keeps it between the ends.
    add(p + d * std::clamp(Dot(target - p, d) / Dot(d, d), 0.0, 1.0));
    // Two contacts at once can pin the nearest centre in a corner, which no single segment would
    // offer.
    for (std::size_t l = k + 1; l < segments.size(); ++l) {
      const auto& [q, e] = segments[l];
      const double cross = Cross(d, e);
      // Parallel segments have no single crossing, and the division below would fail.
      if (std::abs(cross) < 1e-18) continue;
      const double s = Cross(q - p, e) / cross;
      const double u = Cross(q - p, d) / cross;
      if (std::min(s, u) >= 0 && std::max(s, u) <= 1) add(p + d * s);
    }
  }
  // Sorted by distance, so the first candidate that holds is the nearest. The target itself isn't
  // among them: one that fits already still gets the distance to the nearest contact.
  std::sort(candidates.begin(), candidates.end(), [](auto& a, auto& b) { return a.first < b.first; });
  for (const auto& candidate : candidates) {
    const Point2& p = candidate.second;
    const auto holds = [&](const Point2& c) { return RectInsidePolygon(p + c, fit.half, fit.polygon, true); };
    if (std::all_of(cells.begin(), cells.end(), holds)) return candidate.first;
  }
  return std::nullopt;
}

TEST(ShiftFit, SkippedContactsNeverHideTheNearestOne) {
  // The fixed seed repeats the same polygons and targets on each run, so a failing round can be
  // found again.
  std::mt19937 random(7);
  std::uniform_real_distribution<double> anywhere(-1.5, 1.5);
  const Point2 offsets[] = {{-0.1, -0.05}, {0.1, 0.05}};
  for (int round = 0; round < 40; ++round) {
    const ImageCircle circle = Wavy(14, 0.12, anywhere(random));
    const PictureFit fit(circle, round % 2 ? std::span<const Point2>(offsets) : std::span<const Point2>());
    const Point2 target{anywhere(random), anywhere(random)};
    const auto expected = NearestDistanceByBruteForce(fit, target);
    const auto found = NearestFitByCandidates(fit, target);
    ASSERT_EQ(found.has_value(), expected.has_value()) << round;
    if (found) {
      EXPECT_NEAR(Distance(*found, target), *expected, 2e-8) << round;
    }
  }
}

TEST(ShiftFit, ThePrimaryAxisComesFirst) {
  // A diamond: the further to the right, the less height is left.
  const ImageCircle circle{{{2, 0}, {0, 2}, {-2, 0}, {0, -2}}, 1, 1};
  // The corners reach 0.5 both ways, so the centre must keep |x| + |y| within 2 - 1. A first axis
  // at 0.8 leaves 0.2 for the other.
  const PictureFit fit(circle);
  const auto right = FitWithAxisPriority(fit, Axis::kHorizontal, {0.8, 0.8});
  ASSERT_TRUE(right);
  EXPECT_NEAR(right->x, 0.8, 1e-9);
  EXPECT_NEAR(right->y, 0.2, 1e-6);
  const auto up = FitWithAxisPriority(fit, Axis::kVertical, {0.8, 0.8});
  ASSERT_TRUE(up);
  EXPECT_NEAR(up->x, 0.2, 1e-6);
  EXPECT_NEAR(up->y, 0.8, 1e-9);
}

TEST(ShiftFit, SurvivesTargetsThatAreNoNumbers) {
  const ImageCircle circle = Wavy(14, 0.12, 0);
  // Comparisons with NaN are false, so no distance can win and the search must end empty.
  EXPECT_FALSE(NearestFitByCandidates(PictureFit(circle), {std::nan(""), 0}));
}

}  // namespace
}  // namespace halvo
