/*
 * Looks for centres at which a rectangle and its offset copies lie inside a polygon, close to a
 * wanted point. The polygon's bounding box gives a first range, a grid over that range yields
 * centres that pass the full test, and bisection or small steps lead from there towards the
 * target. A convex polygon also gets a region of allowed centres, while others go through the
 * candidate search. Nothing is kept between calls.
 */
#include "engine/lens/shift_fit.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/bisection.h"

namespace halvo {
namespace {

constexpr int kSamplesAcross = 48;

// Samples sit in the middle of their grid cells, away from the ends of the range, where the
// picture would only just touch: over 0 to 0.48 they run from 0.005 to 0.475. An empty result
// means that no sample fits, not that no centre does.
std::vector<Point2> SampleFittingCentres(const FitRange& range, const PictureFit& fit) {
  const double step_x = (range.high.x - range.low.x) / kSamplesAcross;
  const double step_y = (range.high.y - range.low.y) / kSamplesAcross;
  std::vector<Point2> samples;
  samples.reserve(kSamplesAcross * kSamplesAcross);
  for (int j = 0; j < kSamplesAcross; ++j) {
    for (int i = 0; i < kSamplesAcross; ++i) {
      const Point2 centre{range.low.x + (i + 0.5) * step_x, range.low.y + (j + 0.5) * step_y};
      if (RectsFitInPolygon(fit, centre)) samples.push_back(centre);
    }
  }
  return samples;
}

Point2 NearestOnBoundary(const Polygon2& polygon, const Point2& target) {
  Point2 nearest = polygon.front();
  double nearest_squared = INFINITY;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    const Point2 p = ClosestOnSegment(target, polygon[i], polygon[(i + 1) % polygon.size()]);
    const double squared = SquaredLength(p - target);
    if (squared < nearest_squared) {
      nearest = p;
      nearest_squared = squared;
    }
  }
  return nearest;
}

// All centres at which the picture and its copies lie in a convex polygon: no corner may leave it.
Polygon2 FittingRegion(const PictureFit& fit) {
  // Testing corners alone is enough only in a convex polygon, as a dent could reach into the
  // picture between them. A dented one therefore gives an empty region.
  const Polygon2 convex = ConvexPolygonCcw(fit.polygon);
  if (convex.empty()) return {};
  std::vector<Point2> corners;
  corners.reserve(4 * (fit.offsets.size() + 1));
  const auto add = [&](const Point2& cell) {
    corners.push_back(cell - fit.half);
    corners.push_back({cell.x + fit.half.x, cell.y - fit.half.y});
    corners.push_back(cell + fit.half);
    corners.push_back({cell.x - fit.half.x, cell.y + fit.half.y});
  };
  add({});
  for (const Point2& offset : fit.offsets) add(offset);
  return CommonAreaWithin(convex, corners);
}

constexpr double kSame = 1e-12;

// The point that comes closest to the target in x, and among those that do so in y.
Point2 NearestOnFirstAxis(const std::vector<Point2>& points, const Point2& target) {
  Point2 best = points.front();
  for (const Point2& p : points) {
    // A positive gain means that p is nearer in x. Gains within kSame either way are a tie, so
    // that rounding doesn't override the choice by y.
    const double gain = std::abs(best.x - target.x) - std::abs(p.x - target.x);
    if (gain > kSame || (gain >= -kSame && std::abs(p.y - target.y) < std::abs(best.y - target.y))) best = p;
  }
  return best;
}

// The furthest fitting value on the way from start to target.
template <class Fits>
double Slide(double start, double target, Fits fits) {
  // Tried first, as the bisection would end a hair before the target even when all of the way
  // fits.
  if (fits(target)) return target;
  const double way = target - start;
  const double part = Bisect(0, 1, 24, [&](double u) { return fits(start + u * way); });
  return part == 0 ? start : start + part * way;
}

}  // namespace

// A margin of 0.01 takes 0.02 off the full width and height.
PictureFit::PictureFit(const ImageCircle& circle, std::span<const Point2> copies, double margin)
    : polygon(circle.polygon),
      offsets(copies),
      half{ImageHalfWidth(circle) - margin, ImageHalfHeight(circle) - margin} {}

bool RectsFitInPolygon(const PictureFit& fit, const Point2& centre) {
  return RectInsidePolygon(centre, fit.half, fit.polygon) &&
         std::all_of(fit.offsets.begin(), fit.offsets.end(), [&](const Point2& offset) {
           return RectInsidePolygon(centre + offset, fit.half, fit.polygon);
         });
}

Point2 FitScaleInPolygon(const PictureFit& fit, const Point2& start, const Point2& target) {
  const Point2 way = target - start;
  // Takes for granted that the way doesn't enter the fitting area again once it has left it. In a
  // dented polygon it may, and the result is then the end of one fitting stretch, not surely the
  // last.
  const double part = Bisect(0, 1, 20, [&](double u) { return RectsFitInPolygon(fit, start + way * u); });
  return part == 0 ? start : start + way * part;
}

std::optional<Point2> FindFittingCentre(const PictureFit& fit) {
  Point2 total;
  for (const Point2& offset : fit.offsets) total = total + offset;
  const double count = std::max<double>(fit.offsets.size(), 1);
  // Puts the mean of the copies on the origin, without counting the picture itself: offsets of 0.4
  // and -0.2 in x have the mean 0.1, so the centre goes to -0.1 and the copies to 0.3 and -0.3.
  const Point2 balanced = Point2{} - Point2{total.x / count, total.y / count};
  if (RectsFitInPolygon(fit, balanced)) return balanced;

  const FitRange range = RangeOfCentres(fit);
  if (!range.valid) return std::nullopt;
  const std::vector<Point2> samples = SampleFittingCentres(range, fit);
  if (samples.empty()) return std::nullopt;
  Point2 sum;
  for (const Point2& sample : samples) sum = sum + sample;
  const Point2 centroid{sum.x / samples.size(), sum.y / samples.size()};
  if (RectsFitInPolygon(fit, centroid)) return centroid;
  // The mean of fitting samples can itself lie in a dent, but the sample nearest to it has passed
  // the test.
  return *std::min_element(samples.begin(), samples.end(), [&](const Point2& a, const Point2& b) {
    return SquaredLength(a - centroid) < SquaredLength(b - centroid);
  });
}

std::optional<Point2> NearestFit(const PictureFit& fit, const Point2& target) {
  if (RectsFitInPolygon(fit, target)) return target;

  const Polygon2 region = FittingRegion(fit);
  if (region.empty()) {
    if (const auto nearest = NearestFitByCandidates(fit, target)) return nearest;
  }
  const std::optional<Point2> centre = FindFittingCentre(fit);
  if (!centre) return std::nullopt;
  if (region.empty()) return FitScaleInPolygon(fit, *centre, target);

  // The region's border is where the picture touches the polygon: step off it by a hair.
  const Point2 border = NearestOnBoundary(region, target);
  // Both are fractions of the way to the centre; the smaller comes first to stay nearer to the
  // target.
  for (const double step : {1e-9, 1e-7}) {
    const Point2 inside = border + (*centre - border) * step;
    if (RectsFitInPolygon(fit, inside)) return inside;
  }
  return FitScaleInPolygon(fit, *centre, border);
}

std::optional<Point2> FitWithAxisPriority(const PictureFit& fit, Axis primary_axis, const Point2& target) {
  // A point as (primary, secondary), and back.
  const auto turned = [primary_axis](const Point2& p) {
    return primary_axis == Axis::kHorizontal ? p : Point2{p.y, p.x};
  };
  const auto fits = [&](double primary, double secondary) {
    return RectsFitInPolygon(fit, turned({primary, secondary}));
  };
  const Point2 turned_target = turned(target);
  const double primary_target = turned_target.x, secondary_target = turned_target.y;
  const auto missed = [primary_target](double primary) { return std::abs(primary - primary_target); };

  // A dented polygon may fit the picture in places that no sample meets.
  std::optional<Point2> fallback;
  if (ConvexPolygonCcw(fit.polygon).empty()) fallback = NearestFitByCandidates(fit, target);

  // Start from the sample that serves the primary axis best, and slide along that axis as far as it goes.
  const FitRange range = RangeOfCentres(fit);
  if (!range.valid) return fallback;
  std::vector<Point2> samples = SampleFittingCentres(range, fit);
  if (samples.empty()) return fallback;
  for (Point2& sample : samples) sample = turned(sample);
  const Point2 start = NearestOnFirstAxis(samples, turned_target);
  double primary = start.x, secondary = start.y;
  // Reads primary anew at each call, so a slide starts from the best value so far. That value has
  // to fit at the given secondary, which advance checks beforehand.
  const auto slide_primary = [&](double at) {
    return Slide(primary, primary_target, [&](double p) { return fits(p, at); });
  };
  primary = slide_primary(secondary);

  // Move sideways as long as that lets the primary coordinate come closer.
  double step = turned(range.high - range.low).y / kSamplesAcross;
  // A step is kept while it helps and halved when neither direction does. From 0.01 it takes 24
  // halvings to get below 1e-9, which leaves 16 of the 40 passes for moves.
  for (int i = 0; i < 40 && step > 1e-9 && missed(primary) > kSame; ++i) {
    const auto advance = [&](double move) {
      if (!fits(primary, secondary + move)) return false;
      const double further = slide_primary(secondary + move);
      // Asking for a gain above kSame keeps the search from swinging back and forth, and the
      // negated form also turns down NaN.
      if (!(missed(further) < missed(primary) - kSame)) return false;
      primary = further;
      secondary += move;
      return true;
    };
    if (!advance(step) && !advance(-step)) step *= 0.5;
  }

  // What the primary axis leaves open goes to the other one.
  secondary = Slide(secondary, secondary_target, [&](double at) { return fits(primary, at); });
  // The sampled result wins ties: the fallback needs a real gain on the primary axis, and the
  // other axis isn't compared.
  if (fallback && missed(primary) > missed(turned(*fallback).x) + kSame) return fallback;
  return turned({primary, secondary});
}

FitRange RangeOfCentres(const PictureFit& fit) {
  if (fit.polygon.size() < 3) return {};
  Point2 low = fit.polygon.front();
  Point2 high = low;
  for (const Point2& p : fit.polygon) {
    low = {std::min(low.x, p.x), std::min(low.y, p.y)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y)};
  }
  low = low + fit.half;
  high = high - fit.half;

  FitRange range{low, high};
  // Each copy narrows the range by its offset: a box from -1 to 1 and a half width of 0.4 allow
  // -0.6 to 0.6, and a copy at 0.5 cuts that to -0.6 to 0.1.
  for (const Point2& offset : fit.offsets) {
    range.low = {std::max(range.low.x, low.x - offset.x), std::max(range.low.y, low.y - offset.y)};
    range.high = {std::min(range.high.x, high.x - offset.x), std::min(range.high.y, high.y - offset.y)};
  }
  // Equal ends are valid and leave a single position on that axis. A centre in range may still not
  // fit, as the polygon need not fill its bounding box.
  range.valid = range.low.x <= range.high.x && range.low.y <= range.high.y;
  return range;
}

Point2 FeasibleCentreBoxSize(const PictureFit& fit) {
  const FitRange range = RangeOfCentres(fit);
  return range.valid ? range.high - range.low : Point2{};
}

}  // namespace halvo
