#include <algorithm>
#include <cmath>

#include "engine/lens/shift_fit.h"

namespace halvo {
namespace {

// An upright box that a little more than touching counts as meeting.
struct Box {
  Point2 low;
  Point2 high;

  bool Meets(const Box& other) const {
    constexpr double kTouch = 1e-8;
    return low.x <= other.high.x + kTouch && other.low.x <= high.x + kTouch &&
           low.y <= other.high.y + kTouch && other.low.y <= high.y + kTouch;
  }
};

// A line of centres at which the picture, or a copy of it, touches the polygon.
struct ContactSegment {
  Point2 start;
  Point2 direction;
  Point2 foot;          // its point nearest to the target
  double foot_squared;  // the distance from the target to there
  Box box;
  std::size_t order;
};

Box RangeBox(const PictureFit& fit) {
  const FitRange range = RangeOfCentres(fit);
  return {range.low, range.high};
}

class ContactSegments {
 public:
  ContactSegments(const PictureFit& fit, const Point2& target) : target_(target), range_(RangeBox(fit)) {
    segments_.reserve(8 * fit.polygon.size() * (fit.offsets.size() + 1));
    AddContactsOf({}, fit);
    for (const Point2& offset : fit.offsets) AddContactsOf(offset, fit);
  }

  std::vector<ContactSegment> Sorted() && {
    std::sort(segments_.begin(), segments_.end(), [](const ContactSegment& a, const ContactSegment& b) {
      return a.foot_squared < b.foot_squared;
    });
    return std::move(segments_);
  }

 private:
  void AddContactsOf(const Point2& cell, const PictureFit& fit) {
    const auto& [w, h] = fit.half;
    const std::size_t n = fit.polygon.size();
    for (std::size_t i = 0; i < n; ++i) {
      const Point2& a = fit.polygon[i];
      const Point2& b = fit.polygon[(i + 1) % n];
      // A corner of the picture on the polygon's edge.
      for (const Point2& corner : {Point2{-w, -h}, Point2{w, -h}, Point2{w, h}, Point2{-w, h}}) {
        Add(a - (cell + corner), b - (cell + corner));
      }
      // A side of the picture on the polygon's corner.
      const Point2 v = a - cell;
      Add({v.x + w, v.y - h}, {v.x + w, v.y + h});
      Add({v.x - w, v.y - h}, {v.x - w, v.y + h});
      Add({v.x - w, v.y + h}, {v.x + w, v.y + h});
      Add({v.x - w, v.y - h}, {v.x + w, v.y - h});
    }
  }

  void Add(const Point2& a, const Point2& b) {
    const Box box{{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
    if (!box.Meets(range_)) return;
    const Point2 foot = ClosestOnSegment(target_, a, b);
    const double squared = SquaredLength(foot - target_);
    if (std::isnan(squared)) return;
    segments_.push_back({a, b - a, foot, squared, box, segments_.size()});
  }

  Point2 target_;
  Box range_;
  std::vector<ContactSegment> segments_;
};

std::optional<Point2> CrossingOf(const ContactSegment& a, const ContactSegment& b) {
  if (!a.box.Meets(b.box)) return std::nullopt;
  // The earlier segment leads, so that the last digits don't depend on the target.
  const ContactSegment& k = a.order < b.order ? a : b;
  const ContactSegment& l = a.order < b.order ? b : a;
  const double cross = Cross(k.direction, l.direction);
  if (std::abs(cross) < 1e-18) return std::nullopt;
  const Point2 between = l.start - k.start;
  const double s = Cross(between, l.direction) / cross;
  const double u = Cross(between, k.direction) / cross;
  constexpr double kLow = -1e-12;
  constexpr double kHigh = 1.000000000001;
  if (!(s >= kLow && s <= kHigh && u >= kLow && u <= kHigh)) return std::nullopt;
  return k.start + k.direction * s;
}

// The fit test for candidates, where the picture may touch the polygon.
class TouchingFit {
 public:
  explicit TouchingFit(const PictureFit& fit) : fit_(fit), range_(RangeBox(fit)) {}

  bool operator()(const Point2& centre) const {
    return range_.Meets({centre, centre}) && Holds(centre) &&
           std::all_of(fit_.offsets.begin(), fit_.offsets.end(),
                       [&](const Point2& offset) { return Holds(centre + offset); });
  }

 private:
  bool Holds(const Point2& centre) const { return RectInsidePolygon(centre, fit_.half, fit_.polygon, true); }

  const PictureFit& fit_;
  Box range_;
};

// The picture touches the polygon at a candidate; step off it where there is room.
Point2 NudgedInside(const PictureFit& fit, const Point2& candidate) {
  constexpr Point2 kDirections[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}};
  for (const Point2& direction : kDirections) {
    const Point2 inside = candidate + direction * 1e-8;
    if (RectsFitInPolygon(fit, inside)) return inside;
  }
  return candidate;
}

}  // namespace

// The nearest fitting centre is either a segment's nearest point or the crossing of two segments.
// There are millions of crossings, so each one is only looked at while it may still be the nearest.
std::optional<Point2> NearestFitByCandidates(const PictureFit& fit, const Point2& target) {
  if (fit.polygon.size() < 3) return std::nullopt;
  const std::vector<ContactSegment> segments = ContactSegments(fit, target).Sorted();
  const TouchingFit fits(fit);

  std::optional<Point2> nearest;
  double nearest_squared = INFINITY;
  for (const ContactSegment& segment : segments) {
    if (!fits(segment.foot)) continue;
    nearest = segment.foot;
    nearest_squared = segment.foot_squared;
    break;
  }

  // A crossing may lie beyond its segments' ends by a rounding error, hence the allowance.
  constexpr double kAllowance = 1e-9;
  const auto too_far = [&](const ContactSegment& s) { return s.foot_squared > nearest_squared + kAllowance; };
  for (std::size_t l = 0; l < segments.size() && !too_far(segments[l]); ++l) {
    for (std::size_t k = 0; k < l; ++k) {
      const std::optional<Point2> crossing = CrossingOf(segments[k], segments[l]);
      if (!crossing) continue;
      const double squared = SquaredLength(*crossing - target);
      if (squared >= nearest_squared || !fits(*crossing)) continue;
      nearest = crossing;
      nearest_squared = squared;
    }
  }
  if (!nearest) return std::nullopt;
  return NudgedInside(fit, *nearest);
}

}  // namespace halvo
