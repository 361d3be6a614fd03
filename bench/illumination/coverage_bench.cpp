// The area that 200 overlapping images cover, beside counting it on a picture of 2048 x 2048 pixels.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "rules/light/polygon_area.h"

namespace halvo {
namespace {

// The fixed seed gives both benchmarks the same images. Centres keep 2 away from the edges of a 20
// x 20 square and no corner lies further than that from its centre along either axis, so no image
// is cut off by the picture in CountingPixels.
std::vector<Polygon2> Images() {
  std::mt19937 random(7);
  std::uniform_real_distribution<double> position(2, 18);
  std::uniform_real_distribution<double> turn(-0.2, 0.2);
  std::vector<Polygon2> images;
  for (int i = 0; i < 200; ++i) {
    const Point2 centre{position(random), position(random)};
    const double c = std::cos(turn(random));
    const double s = std::sin(turn(random));
    Polygon2 image;
    for (const auto& [x, y] : {Point2{-1.6, -1}, Point2{1.6, -1}, Point2{1.6, 1}, Point2{-1.6, 1}}) {
      image.push_back({centre.x + x * c - y * s, centre.y + x * s + y * c});
    }
    images.push_back(image);
  }
  return images;
}

void UnionOf200Polygons(benchmark::State& state) {
  const std::vector<Polygon2> images = Images();
  double area = 0;
  for (auto _ : state) benchmark::DoNotOptimize(area = UnionAreaOfConvexPolygons(images));
  // Shown by both benchmarks, so that the exact area can be compared with the counted one.
  state.counters["area"] = area;
}
BENCHMARK(UnionOf200Polygons)->Unit(benchmark::kMillisecond)->UseRealTime();

void CountingPixels(benchmark::State& state) {
  constexpr int kPixels = 2048;
  constexpr double kPixel = 20.0 / kPixels;
  const std::vector<Polygon2> images = Images();
  std::ptrdiff_t count = 0;
  for (auto _ : state) {
    std::vector<char> covered(static_cast<std::size_t>(kPixels) * kPixels);
    for (const Polygon2& image : images) {
      for (int row = 0; row < kPixels; ++row) {
        const double y = (row + 0.5) * kPixel;
        // An empty span to begin with: a row that the image doesn't cross keeps left at 20 and
        // right at 0, which gives from 2048 and to 0, and nothing is filled.
        double left = 20;
        double right = 0;
        for (std::size_t i = 0; i < image.size(); ++i) {
          const Point2& m = image[i];
          const Point2& o = image[(i + 1) % image.size()];
          // Only edges with one end above the row's centre line cross it. This also leaves out
          // level edges, for which the division below would be by zero.
          if ((m.y <= y) == (o.y <= y)) continue;
          const double x = m.x + (y - m.y) * (o.x - m.x) / (o.y - m.y);
          left = std::min(left, x);
          right = std::max(right, x);
        }
        // A pixel counts when its centre is inside. With left at 0.05, left / kPixel is 5.12 and
        // the first column is 5, whose centre is at about 0.054. The column in to is the first one
        // no longer covered.
        const auto from = static_cast<std::ptrdiff_t>(std::max(std::ceil(left / kPixel - 0.5), 0.0));
        const auto to = static_cast<std::ptrdiff_t>(std::min(std::ceil(right / kPixel - 0.5), kPixels + 0.0));
        if (from < to) std::fill(&covered[row * kPixels + from], &covered[row * kPixels] + to, 1);
      }
    }
    // Overlapping images set the same pixel to 1 again, so it counts once.
    count = std::ranges::count(covered, 1);
  }
  state.counters["area"] = static_cast<double>(count) * kPixel * kPixel;
}
BENCHMARK(CountingPixels)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace halvo
