// The search for the nearest lens shift, beside one test of the same picture in the same polygon.
#include "engine/lens/shift_fit.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

namespace halvo {
namespace {

constexpr Point2 kStackOffsets[] = {{-0.1, -0.08}, {0.1, -0.08}, {-0.1, 0.08}, {0.1, 0.08}};
// About 1.75 from the middle, while the polygons reach 1.03 at most. The wish itself can't be met,
// so a search has to find another place.
constexpr Point2 kWish{1.5, 0.9};

// A circle of 100 points; with waves it isn't convex.
ImageCircle Circle(double waves) {
  ImageCircle circle;
  circle.aspect = 0.5625;
  for (int i = 0; i < 100; ++i) {
    const double angle = 2 * std::numbers::pi * i / 100;
    // Seven waves around the circle: with 0.03 the radius runs between 0.97 and 1.03, with 0 it is
    // 1 throughout.
    const double radius = 1 + waves * std::sin(7 * angle);
    circle.polygon.push_back({radius * std::cos(angle), radius * std::sin(angle)});
  }
  return circle;
}

void OneTest(benchmark::State& state) {
  const ImageCircle circle = Circle(0.03);
  // Prepared outside the loop, so only the test is timed.
  const PictureFit fit(circle, kStackOffsets);
  Point2 centre{0.01, 0.02};
  for (auto _ : state) {
    // Makes the compiler take the centre as changed in each pass; otherwise it could move the test
    // out of the loop.
    benchmark::DoNotOptimize(centre);
    benchmark::DoNotOptimize(RectsFitInPolygon(fit, centre));
  }
}
BENCHMARK(OneTest);

void NearestInWavyCircle(benchmark::State& state) {
  const ImageCircle circle = Circle(0.03);
  const PictureFit fit(circle, kStackOffsets);
  for (auto _ : state) benchmark::DoNotOptimize(NearestFit(fit, kWish));
}
BENCHMARK(NearestInWavyCircle)->Unit(benchmark::kMicrosecond);

// The same wish and offsets as in the wavy circle, so the difference in time comes from the shape
// alone.
void NearestInConvexCircle(benchmark::State& state) {
  const ImageCircle circle = Circle(0);
  const PictureFit fit(circle, kStackOffsets);
  for (auto _ : state) benchmark::DoNotOptimize(NearestFit(fit, kWish));
}
BENCHMARK(NearestInConvexCircle)->Unit(benchmark::kMicrosecond);

void AxisPriorityInConvexCircle(benchmark::State& state) {
  const ImageCircle circle = Circle(0);
  const PictureFit fit(circle, kStackOffsets);
  for (auto _ : state) benchmark::DoNotOptimize(FitWithAxisPriority(fit, Axis::kHorizontal, kWish));
}
BENCHMARK(AxisPriorityInConvexCircle)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace halvo
