#include "raster.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace host {
namespace {

// Which side of the line from a to b a pixel is on, and how far. Both directions of a line give the same
// number to the last bit, so that neighbours share a border without a gap.
double Edge(const Vector& a, const Vector& b, double x, double y) {
  if (std::pair(b.x, b.y) < std::pair(a.x, a.y)) return -Edge(b, a, x, y);
  return (b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x);
}

// A pixel right on a border belongs to one of the two triangles there.
bool IsInside(double side, const Vector& a, const Vector& b) {
  return side > 0 || (side == 0 && std::pair(a.x, a.y) < std::pair(b.x, b.y));
}

struct Span {
  double left, right;
};

// The pixels of a row that may lie inside a triangle, with one to spare on either side: whether each does is
// for Edge to say. Its corners go round the way that makes Edge positive inside.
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

Raster::Raster(int width, int height)
    : width_(width * kScale),
      height_(height * kScale),
      // Not cleared: the threads that paint it touch its many pages together.
      pixels_(std::make_unique_for_overwrite<Pixel[]>(static_cast<size_t>(width_) *
                                                      static_cast<size_t>(height_))) {}

void Raster::Set(int x, int y, const Vector& colour, double depth) {
  pixels_[Index(x, y)] = {static_cast<float>(colour.x), static_cast<float>(colour.y),
                          static_cast<float>(colour.z), static_cast<float>(depth)};
}

void Raster::Blend(int x, int y, const Vector& colour, double opacity) {
  if (x < 0 || y < 0 || x >= width_ || y >= height_) return;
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
  if (!Cut(from, to, &Vector::y, -kMargin, height_ + kMargin)) return;

  const double dx = to.place.x - from.place.x, dy = to.place.y - from.place.y;
  const bool is_flat = std::abs(dx) >= std::abs(dy);
  const double steps = std::ceil(std::max(std::abs(dx), std::abs(dy)));
  const int top = std::max(paint.first_row, 0), bottom = std::min(paint.last_row, height_ - 1);
  double step = 0, last = steps;
  if (dy != 0) {
    const auto [enter, leave] = std::minmax(
        {(top - kMargin - from.place.y) / dy * steps, (bottom + 1 + kMargin - from.place.y) / dy * steps});
    step = std::max(step, std::floor(enter));
    last = std::min(last, std::ceil(leave));
  }
  for (; step <= last; ++step) {
    const double t = steps == 0 ? 0 : step / steps;
    const Corner at = Between(from, to, t);
    const int x = static_cast<int>(std::floor(at.place.x)), y = static_cast<int>(std::floor(at.place.y));
    for (int side = 0; side < kScale; ++side) {
      const int px = is_flat ? x : x + side, py = is_flat ? y + side : y;
      if (px < 0 || py < top || px >= width_ || py > bottom || !IsVisible(px, py, at.place.z, paint))
        continue;
      Blend(px, py, at.colour, paint.opacity);
    }
  }
}

void Raster::Triangle(const Corner& a, const Corner& b, const Corner& c, const Paint& paint) {
  const double area = Edge(a.place, b.place, c.place.x, c.place.y);
  if (area < 0) return Triangle(a, c, b, paint);
  if (area == 0 || !std::isfinite(area)) return;
  const auto [low_x, high_x] = std::minmax({a.place.x, b.place.x, c.place.x});
  const auto [low_y, high_y] = std::minmax({a.place.y, b.place.y, c.place.y});
  const double left = std::clamp(std::floor(low_x), 0.0, width_ - 1.0);
  const double right = std::clamp(std::ceil(high_x), 0.0, width_ - 1.0);
  const int top =
      std::max(static_cast<int>(std::clamp(std::floor(low_y), 0.0, height_ - 1.0)), paint.first_row);
  const int bottom =
      std::min(static_cast<int>(std::clamp(std::ceil(high_y), 0.0, height_ - 1.0)), paint.last_row);
  for (int y = top; y <= bottom; ++y) {
    const Span span = SpanOf({a.place, b.place, c.place}, y + 0.5, {left, right});
    if (span.left > span.right) continue;  // by more than an int holds, where an edge is almost level
    for (int x = static_cast<int>(span.left); x <= span.right; ++x) {
      const double px = x + 0.5, py = y + 0.5;
      const double side_a = Edge(b.place, c.place, px, py);
      const double side_b = Edge(c.place, a.place, px, py);
      const double side_c = Edge(a.place, b.place, px, py);
      if (!IsInside(side_a, b.place, c.place) || !IsInside(side_b, c.place, a.place) ||
          !IsInside(side_c, a.place, b.place)) {
        continue;
      }
      // The corners' shares in space, not on the screen.
      const double wa = side_a / area / a.place.z;
      const double wb = side_b / area / b.place.z;
      const double wc = side_c / area / c.place.z;
      const double depth = 1 / (wa + wb + wc);
      if (!IsVisible(x, y, depth, paint)) continue;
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
      Blend(x, y, colour, opacity);
    }
  }
}

std::unique_ptr<Bitmap> Raster::ToBitmap() const {
  auto bitmap = Bitmap::Create(width_ / kScale, height_ / kScale);
  if (!bitmap) return nullptr;
  for (int y = 0; y < bitmap->Height(); ++y) {
    for (int x = 0; x < bitmap->Width(); ++x) {
      Vector sum;
      for (int dy = 0; dy < kScale; ++dy) {
        for (int dx = 0; dx < kScale; ++dx) {
          const Pixel& pixel = pixels_[Index(x * kScale + dx, y * kScale + dy)];
          sum += Vector(pixel.r, pixel.g, pixel.b);
        }
      }
      sum = sum * (1.0 / (kScale * kScale));
      bitmap->SetPixel(x, y, {ToByte(sum.x), ToByte(sum.y), ToByte(sum.z)});
    }
  }
  return bitmap;
}

}  // namespace host
