// Searches for a lens shift at which the whole picture lies inside the image circle.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/lens/image_circle.h"

namespace halvo {

// What has to fit where: the picture, and a copy of it at each offset from its centre.
// Only refers to the polygon and the offsets, so both must outlive it.
struct PictureFit {
  std::span<const Point2> polygon;
  std::span<const Point2> offsets;
  Point2 half;  // sizes of the picture

  // The margin makes the picture smaller on every side.
  explicit PictureFit(const ImageCircle& circle, std::span<const Point2> copies = {}, double margin = 0);
  explicit PictureFit(ImageCircle&&, std::span<const Point2> = {}, double = 0) = delete;
};

bool RectsFitInPolygon(const PictureFit& fit, const Point2& centre);

// The furthest fitting point on the way from start to target, a hair before it when all of the way fits.
// The start itself is not tested: it comes back when nothing fits.
Point2 FitScaleInPolygon(const PictureFit& fit, const Point2& start, const Point2& target);

// Any fitting centre, well inside where possible.
std::optional<Point2> FindFittingCentre(const PictureFit& fit);

// The fitting centre nearest to the target.
std::optional<Point2> NearestFit(const PictureFit& fit, const Point2& target);

// The same for any polygon, by trying every place at which the picture touches it.
std::optional<Point2> NearestFitByCandidates(const PictureFit& fit, const Point2& target);

enum class Axis { kHorizontal, kVertical };

// The fitting centre that comes closest to the target on the primary axis, and then on the other one.
std::optional<Point2> FitWithAxisPriority(const PictureFit& fit, Axis primary, const Point2& target);

// The centres that the polygon's bounding box allows; invalid when there are none.
struct FitRange {
  Point2 low;
  Point2 high;
  bool valid = false;
};
FitRange RangeOfCentres(const PictureFit& fit);

// Width and height of that range, 0 when it is invalid.
Point2 FeasibleCentreBoxSize(const PictureFit& fit);

}  // namespace halvo
