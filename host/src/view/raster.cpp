#include "raster.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace host {
namespace {

// A side of a triangle, in a row of pixels.
class Side {
 public:
  // Both directions of a line give the same numbers to the last bit, so that neighbours share a border
  // without a gap.
  Side(const Vector& a, const Vector& b)
      : is_turned_(std::pair(b.x, b.y) < std::pair(a.x, a.y)), from_(is_turned_ ? b : a) {
    const Vector& to = is_turned_ ? a : b;
    dx_ = to.x - from_.x;
    dy_ = to.y - from_.y;
  }
  void GoToRow(double y) { row_ = dx_ * (y - from_.y); }

  // Above zero on the inner side, and growing with the distance.
  double At(double x) const {
    const double side = row_ - dy_ * (x - from_.x);
    return is_turned_ ? -side : side;
  }
  // A pixel right on a border belongs to one of the two triangles there.
  bool Holds(double x) const {
    const double side = At(x);
    return side > 0 || (side == 0 && !is_turned_);
  }

 private:
  bool is_turned_;
  Vector from_;
  double dx_, dy_;
  double row_ = 0;
};

struct Span {
  double left, right;
};

// The pixels of a row that may lie inside a triangle, with one to spare on either side: whether each does is
// for the sides to say.
Span SpanOf(const std::array<Vector, 3>& corners, double y, Span span) {
  for (size_t i = 0; i < 3; ++i) {
    const Vector& from = corners[i];
    const Vector& to = corners[(i + 1) % 3];
    if (from.y == to.y) continue;
    const double crossing = from.x + (to.x - from.x) * (y - from.y) / (to.y - from.y);
    if (to.y < from.y) {
      span.left = std::max(span.left, std::floor(crossing) - 1);
    } else {
      span.right = std::min(span.right, std::ceil(crossing) + 1);
    }
  }
  return span;
}

// On a line, with the depth that it has there in space.
Raster::Corner Between(const Raster::Corner& a, const Raster::Corner& b, double t) {
  return {{a.place.x + (b.place.x - a.place.x) * t, a.place.y + (b.place.y - a.place.y) * t,
           1 / ((1 - t) / a.place.z + t / b.place.z)},
          a.colour * (1 - t) + b.colour * t};
}

// Leaves what of a line lies between two bounds along an axis. False: nothing.
bool Cut(Raster::Corner& from, Raster::Corner& to, double Vector::*axis, double low, double high) {
  const double start = from.place.*axis, end = to.place.*axis;
  if (!std::isfinite(end - start) || std::min(start, end) > high || std::max(start, end) < low) return false;
  const Raster::Corner whole_from = from, whole_to = to;
  const auto hold = [&](Raster::Corner& corner) {
    const double place = corner.place.*axis, held = std::clamp(place, low, high);
    if (place == held) return;
    corner = Between(whole_from, whole_to, (held - start) / (end - start));
    corner.place.*axis = held;  // exactly, however long the line is
  };
  hold(from);
  hold(to);
  return true;
}

int TexelAt(double part, int count) {
  return part > 0 ? static_cast<int>(std::min(part * count, count - 1.0)) : 0;
}

uint8_t ToByte(double part) {
  return static_cast<uint8_t>(std::lround(std::clamp(part, 0.0, 1.0) * 255));
}

}  // namespace

Raster::Raster(int width, int first, int end)
    : width_(width * kScale),
      top_(first * kScale),
      bottom_(end * kScale - 1),
      pixels_(std::make_unique_for_overwrite<Pixel[]>(Index(0, bottom_ + 1))) {}

void Raster::Set(int x, int y, const Vector& colour, double depth) {
  pixels_[Index(x, y)] = {static_cast<float>(colour.x), static_cast<float>(colour.y),
                          static_cast<float>(colour.z), static_cast<float>(depth)};
}

void Raster::Blend(int x, int y, const Vector& colour, double opacity) {
  if (IsOn(x, y)) Mix(x, y, colour, opacity);
}

void Raster::Mix(int x, int y, const Vector& colour, double opacity) {
  Pixel& pixel = pixels_[Index(x, y)];
  const auto mix = [&](float under, double over) {
    return static_cast<float>(under * (1 - opacity) + over * opacity);
  };
  pixel.r = mix(pixel.r, colour.x);
  pixel.g = mix(pixel.g, colour.y);
  pixel.b = mix(pixel.b, colour.z);
}

bool Raster::IsVisible(int x, int y, double depth, const Paint& paint) const {
  if (!paint.depth_test) return true;
  // What lies on a surface is part of it.
  return depth * (1 - paint.nearer - 1e-3) <= pixels_[Index(x, y)].depth;
}

void Raster::Line(const Corner& whole_from, const Corner& whole_to, const Paint& paint) {
  // Only what is on the picture is walked: the line can be longer than any number of steps.
  constexpr double kMargin = kScale;
  Corner from = whole_from, to = whole_to;
  if (!Cut(from, to, &Vector::x, -kMargin, width_ + kMargin)) return;
  if (!Cut(from, to, &Vector::y, top_ - kMargin, bottom_ + 1 + kMargin)) return;
  // The whole line says how it is drawn, or it would change where the rows of another raster begin.
  const bool is_flat =
      std::abs(whole_to.place.x - whole_from.place.x) >= std::abs(whole_to.place.y - whole_from.place.y);
  const auto along = is_flat ? &Vector::x : &Vector::y, across = is_flat ? &Vector::y : &Vector::x;
  const double start = from.place.*along, way = to.place.*along - start;
  const int first = static_cast<int>(std::floor(std::min(start, start + way)));
  const int last = static_cast<int>(std::floor(std::max(start, start + way)));
  for (int i = first; i <= last; ++i) {
    const Corner at = Between(from, to, way == 0 ? 0 : std::clamp((i + 0.5 - start) / way, 0.0, 1.0));
    const int j = static_cast<int>(std::floor(at.place.*across));
    for (int side = 0; side < kScale; ++side) {
      const int x = is_flat ? i : j + side, y = is_flat ? j + side : i;
      if (IsOn(x, y) && IsVisible(x, y, at.place.z, paint)) Mix(x, y, at.colour, paint.opacity);
    }
  }
}

void Raster::Triangle(const Corner& a, const Corner& b, const Corner& c, const Paint& paint) {
  const double area =
      (b.place.x - a.place.x) * (c.place.y - a.place.y) - (b.place.y - a.place.y) * (c.place.x - a.place.x);
  if (area < 0) return Triangle(a, c, b, paint);
  if (area == 0 || !std::isfinite(area)) return;
  const auto [low_x, high_x] = std::minmax({a.place.x, b.place.x, c.place.x});
  const auto [low_y, high_y] = std::minmax({a.place.y, b.place.y, c.place.y});
  if (high_y < top_ || low_y > bottom_ + 1) return;
  const double left = std::clamp(std::floor(low_x), 0.0, width_ - 1.0);
  const double right = std::clamp(std::ceil(high_x), 0.0, width_ - 1.0);
  const int top = static_cast<int>(std::clamp<double>(std::floor(low_y), top_, bottom_));
  const int bottom = static_cast<int>(std::clamp<double>(std::ceil(high_y), top_, bottom_));
  Side side_a(b.place, c.place), side_b(c.place, a.place), side_c(a.place, b.place);
  const double share_a = 1 / (area * a.place.z), share_b = 1 / (area * b.place.z),
               share_c = 1 / (area * c.place.z);
  const bool is_plain = !paint.bitmap && a.colour == b.colour && a.colour == c.colour;
  for (int y = top; y <= bottom; ++y) {
    for (Side* side : {&side_a, &side_b, &side_c}) side->GoToRow(y + 0.5);
    const auto is_inside = [&](int x) {
      return side_a.Holds(x + 0.5) && side_b.Holds(x + 0.5) && side_c.Holds(x + 0.5);
    };
    const Span span = SpanOf({a.place, b.place, c.place}, y + 0.5, {left, right});
    if (span.left > span.right) continue;  // by more than an int holds, where an edge is almost level
    int x = static_cast<int>(span.left), last = static_cast<int>(span.right);
    while (x <= last && !is_inside(x)) ++x;
    while (x <= last && !is_inside(last)) --last;
    for (; x <= last; ++x) {
      // The corners' shares in space, not on the screen.
      const double wa = side_a.At(x + 0.5) * share_a;
      const double wb = side_b.At(x + 0.5) * share_b;
      const double wc = side_c.At(x + 0.5) * share_c;
      const double depth = 1 / (wa + wb + wc);
      if (!IsVisible(x, y, depth, paint)) continue;
      if (is_plain) {
        Mix(x, y, a.colour, paint.opacity);
        continue;
      }
      Vector colour = (a.colour * wa + b.colour * wb + c.colour * wc) * depth;
      double opacity = paint.opacity;
      if (paint.bitmap) {
        const double u = (a.u * wa + b.u * wb + c.u * wc) * depth,
                     v = (a.v * wa + b.v * wb + c.v * wc) * depth;
        const int column = TexelAt(u, paint.bitmap->Width()), row = TexelAt(v, paint.bitmap->Height());
        const Rgb8 texel = paint.bitmap->Pixel(column, row);
        colour = {colour.x * texel.r / 255, colour.y * texel.g / 255, colour.z * texel.b / 255};
        if (paint.bitmap->HasAlpha()) opacity *= paint.bitmap->Alpha(column, row) / 255.0;
      }
      Mix(x, y, colour, opacity);
    }
  }
}

void Raster::WriteTo(Bitmap& picture) const {
  for (int y = top_; y <= bottom_; y += kScale) {
    const auto row = picture.Row(y / kScale);
    for (int x = 0; x < width_; x += kScale) {
      Vector sum;
      for (int dy = 0; dy < kScale; ++dy) {
        for (int dx = 0; dx < kScale; ++dx) {
          const Pixel& pixel = pixels_[Index(x + dx, y + dy)];
          sum += Vector(pixel.r, pixel.g, pixel.b);
        }
      }
      sum = sum * (1.0 / (kScale * kScale));
      const auto first = static_cast<size_t>(x / kScale) * 3;
      row[first] = ToByte(sum.x);
      row[first + 1] = ToByte(sum.y);
      row[first + 2] = ToByte(sum.z);
    }
  }
}

}  // namespace host
