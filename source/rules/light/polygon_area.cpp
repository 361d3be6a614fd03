/*
 * Computes the area of one polygon from its corners, and that of several by cutting their union
 * into vertical slabs. Each polygon becomes an outline of edges with its horizontal extent, and
 * the outlines are sorted by their left ends. The x of corners and crossings bound the slabs; a
 * sweep line then gives the covered length in the middle of a slab, which times the width is the
 * slab's area. Both the search for crossings and the sweep rely on that sorting.
 */
#include "rules/light/polygon_area.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <tuple>

#include "engine/geometry/parallel.h"

namespace halvo {
namespace {

struct Edge {
  Point2 from;
  Point2 to;

  double Left() const { return std::min(from.x, to.x); }
  double Right() const { return std::max(from.x, to.x); }
  double Bottom() const { return std::min(from.y, to.y); }
  double Top() const { return std::max(from.y, to.y); }
};

struct Outline {
  std::vector<Edge> edges;
  double left = std::numeric_limits<double>::infinity();
  double right = -std::numeric_limits<double>::infinity();
};

Outline MakeOutline(const Polygon2& polygon) {
  Outline outline;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    const Edge edge{polygon[i], polygon[(i + 1) % polygon.size()]};
    outline.edges.push_back(edge);
    outline.left = std::min(outline.left, edge.Left());
    outline.right = std::max(outline.right, edge.Right());
  }
  return outline;
}

void AppendCrossing(const Edge& e, const Edge& f, std::vector<double>& abscissae) {
  if (e.Right() < f.Left() || f.Right() < e.Left() || e.Top() < f.Bottom() || f.Top() < e.Bottom()) return;
  const Point2 r{e.to.x - e.from.x, e.to.y - e.from.y};
  const Point2 s{f.to.x - f.from.x, f.to.y - f.from.y};
  const double cross = r.x * s.y - r.y * s.x;
  // Parallel edges have no single crossing, and where they overlap, their ends are listed as
  // corners anyway. Written as a negation, the test turns away NaN too.
  if (!(std::abs(cross) >= 1e-18)) return;
  const Point2 between{f.from.x - e.from.x, f.from.y - e.from.y};
  const double t = (between.x * s.y - between.y * s.x) / cross;
  const double u = (between.x * r.y - between.y * r.x) / cross;
  // Strict bounds, because a crossing at an end of an edge has the x of a corner, which is listed
  // already. For (0,0)-(2,2) and (0,2)-(2,0), cross is -8, t and u are both 0.5, and x is 1.
  if (t > 0 && t < 1 && u > 0 && u < 1) abscissae.push_back(e.from.x + t * r.x);
}

// Where the picture changes from left to right: at corners and crossings.
std::vector<double> BreakAbscissae(const std::vector<Outline>& by_left) {
  std::vector<double> abscissae;
  for (std::size_t i = 0; i < by_left.size(); ++i) {
    for (const Edge& edge : by_left[i].edges) abscissae.push_back(edge.from.x);
    // Sorted by left ends, so the first outline that starts beyond this one's right end rules out
    // the rest as well.
    for (std::size_t j = i + 1; j < by_left.size() && by_left[j].left <= by_left[i].right; ++j) {
      for (const Edge& e : by_left[i].edges) {
        for (const Edge& f : by_left[j].edges) AppendCrossing(e, f, abscissae);
      }
    }
  }
  std::ranges::sort(abscissae);
  return abscissae;
}

// The heights that the polygons cover along a vertical line that moves to the right.
class SweepLine {
 public:
  explicit SweepLine(std::span<const Outline> by_left) : waiting_(by_left) {}

  // From call to call x must not decrease: outlines that the line has passed are dropped and don't
  // come back.
  double CoveredLength(double x) {
    std::erase_if(reached_, [&](const Interval& interval) { return interval.outline->right <= x; });
    for (; !waiting_.empty() && waiting_.front().left <= x; waiting_ = waiting_.subspan(1)) {
      // A line that starts in the middle of the picture meets outlines that have ended already;
      // they are taken from the queue but not kept.
      if (waiting_.front().right > x) reached_.push_back({0, 0, &waiting_.front()});
    }
    for (Interval& interval : reached_) Cut(interval, x);
    SortAlmostSorted();

    double covered = 0;
    double low = 0;
    double high = 0;
    bool open = false;
    // Merges overlapping intervals in order of their lower ends. [0,2], [1,3] and [5,6] become
    // [0,3] and [5,6], so 4 is covered.
    for (const Interval& interval : reached_) {
      if (!(interval.high > interval.low)) continue;
      if (open && interval.low <= high) {
        high = std::max(high, interval.high);
        continue;
      }
      if (open) covered += high - low;
      low = interval.low;
      high = interval.high;
      open = true;
    }
    return open ? covered + (high - low) : 0;
  }

 private:
  struct Interval {
    double low = 0;
    double high = 0;
    const Outline* outline = nullptr;

    bool operator<(const Interval& other) const {
      return std::tie(low, high) < std::tie(other.low, other.high);
    }
  };

  static void Cut(Interval& interval, double x) {
    // Inside out until an edge is met, so that an outline which the line misses is skipped by the
    // caller.
    interval.low = std::numeric_limits<double>::infinity();
    interval.high = -interval.low;
    for (const auto& [m, o] : interval.outline->edges) {
      // Only edges with ends on different sides of x count. This leaves out vertical edges, so the
      // division below is never by zero.
      if ((m.x <= x) == (o.x <= x)) continue;
      const double y = m.y + (x - m.x) * (o.y - m.y) / (o.x - m.x);
      interval.low = std::min(interval.low, y);
      interval.high = std::max(interval.high, y);
    }
  }

  // From one slab to the next only few intervals change places.
  void SortAlmostSorted() {
    // Insertion sort, nearly linear here because the list keeps its order between calls.
    for (std::size_t i = 1; i < reached_.size(); ++i) {
      const Interval interval = reached_[i];
      std::size_t place = i;
      for (; place > 0 && interval < reached_[place - 1]; --place) reached_[place] = reached_[place - 1];
      reached_[place] = interval;
    }
  }

  std::span<const Outline> waiting_;
  std::vector<Interval> reached_;
};

}  // namespace

double SignedArea(const Polygon2& polygon) {
  double sum = 0;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    const Point2& p = polygon[i];
    const Point2& next = polygon[(i + 1) % polygon.size()];
    sum += p.x * next.y - next.x * p.y;
  }
  return sum / 2;
}

double UnionAreaOfConvexPolygons(const std::vector<Polygon2>& polygons) {
  if (polygons.empty()) return 0;
  // The sign only tells the winding.
  if (polygons.size() == 1) return std::abs(SignedArea(polygons.front()));

  std::vector<Outline> by_left;
  for (const Polygon2& polygon : polygons) by_left.push_back(MakeOutline(polygon));
  std::ranges::sort(by_left, {}, &Outline::left);
  const std::vector<double> abscissae = BreakAbscissae(by_left);
  // Polygons without corners leave no abscissae, and the size below would wrap around.
  if (abscissae.empty()) return 0;

  // Between two neighbouring abscissae no edges cross, so the length in the middle is the mean length.
  std::vector<double> slabs(abscissae.size() - 1);
  // Each call has a sweep line of its own and writes only the slabs of its stretch, so separate
  // stretches share nothing that changes.
  const auto measure = [&](std::size_t begin, std::size_t end) {
    SweepLine line(by_left);
    for (std::size_t i = begin; i < end; ++i) {
      const double width = abscissae[i + 1] - abscissae[i];
      // Repeated corners give slabs of no width, which keep their 0.
      if (width >= 1e-12) slabs[i] = line.CoveredLength((abscissae[i] + abscissae[i + 1]) / 2) * width;
    }
  };
  constexpr std::size_t kSlabsWorthATask = 512;
  if (slabs.size() <= kSlabsWorthATask) {
    measure(0, slabs.size());
  } else {
    ForStretches(slabs.size(), kSlabsWorthATask, measure);
  }

  double area = 0;
  for (const double slab : slabs) area += slab;
  return area;
}

}  // namespace halvo
