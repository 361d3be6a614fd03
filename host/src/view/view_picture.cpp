#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>

#include "bodies.h"
#include "body_painter.h"
#include "extent.h"
#include "host/font.h"
#include "host/parallel.h"
#include "host/viewport.h"
#include "pictures/text_mask.h"
#include "raster.h"
#include "scene/tree_walk.h"

namespace host {
namespace {

constexpr double kNearest = 1;  // centimetres; anything closer to the camera is cut off

void PaintBodies(const View& view, const Document& document, Raster& raster) {
  const BodyPainter painter(view, document);
  const auto paint_row = [&](size_t row) {
    const int y = static_cast<int>(row);
    for (int x = 0; x < raster.Width(); ++x) {
      const BodyPainter::Spot spot = painter.At(view.frame.left + (x + 0.5) / Raster::kScale,
                                                view.frame.top + (y + 0.5) / Raster::kScale);
      raster.Set(x, y, spot.colour, spot.depth);
    }
  };
  const auto rows = static_cast<size_t>(raster.Height());
  if (ParallelFor(rows, paint_row)) return;
  for (size_t row = 0; row < rows; ++row) paint_row(row);
}

// Hands out stretches of 0 to count, some for each processor.
void InParts(size_t count, const std::function<void(size_t first, size_t last)>& body) {
  constexpr size_t kParts = 32;
  const auto part = [&](size_t i) { body(count * i / kParts, count * (i + 1) / kParts); };
  if (!ParallelFor(kParts, part, 1)) body(0, count);
}

// A point of a primitive before it is brought to the screen: x and y across the camera's view, z ahead.
struct Seen {
  Vector place;
  Vector colour;
  double u = 0, v = 0;
};

Seen Between(const Seen& a, const Seen& b, double t) {
  return {a.place * (1 - t) + b.place * t, a.colour * (1 - t) + b.colour * t, a.u * (1 - t) + b.u * t,
          a.v * (1 - t) + b.v * t};
}

// What of a polygon, or of a line, lies in front of the camera.
std::vector<Seen> InFront(const std::vector<Seen>& points) {
  std::vector<Seen> kept;
  for (size_t i = 0; i < points.size(); ++i) {
    const Seen& a = points[i];
    const Seen& b = points[(i + 1) % points.size()];
    if (a.place.z >= kNearest) kept.push_back(a);
    if ((a.place.z >= kNearest) != (b.place.z >= kNearest)) {
      kept.push_back(Between(a, b, (kNearest - a.place.z) / (b.place.z - a.place.z)));
    }
  }
  return kept;
}

class Painter {
 public:
  Painter(const View& view, Raster& raster)
      : view_(view), raster_(raster), to_camera_(view.CameraMatrix().Inverse()) {
    // Where the camera's axis meets the screen, and what a centimetre covers at a centimetre's distance.
    const Matrix camera = view.CameraMatrix();
    axis_ = view.WorldToScreen(camera * Vector(0, 0, 1));
    focal_ = view.WorldToScreen(camera * Vector(1, 0, 1)).x - axis_.x;
  }

  void Paint(std::span<const Primitive> primitives) {
    std::vector<Shape> shapes;
    for (const Primitive& primitive : primitives) {
      if (primitive.kind == Primitive::kLine || primitive.kind == Primitive::kPolygon) {
        shapes.push_back({primitive.kind, CornersOf(primitive), PaintOf(primitive)});
        continue;
      }
      PaintShapes(shapes);  // they lie below
      shapes.clear();
      if (primitive.kind == Primitive::kQuads) {
        PaintQuads(primitive);
      } else if (primitive.points.empty()) {
        continue;
      } else if (primitive.kind == Primitive::kText) {
        PaintText(primitive);
      } else if (const auto corners = CornersOf(primitive); !corners.empty()) {
        PaintMark(corners.front());
      }
    }
    PaintShapes(shapes);
  }

 private:
  // A line or a polygon where it stands on the raster.
  struct Shape {
    Primitive::Kind kind;
    std::vector<Raster::Corner> corners;
    Raster::Paint paint;
  };

  // Each thread paints some rows, with all shapes in their order.
  void PaintShapes(std::span<const Shape> shapes) {
    if (shapes.empty()) return;
    InParts(static_cast<size_t>(raster_.Height()), [&](size_t first, size_t last) {
      for (const Shape& shape : shapes) {
        Raster::Paint paint = shape.paint;
        paint.first_row = static_cast<int>(first);
        paint.last_row = static_cast<int>(last) - 1;
        if (shape.kind == Primitive::kPolygon) {
          PaintPolygon(shape.corners, paint);
        } else if (shape.corners.size() >= 2) {
          raster_.Line(shape.corners[0], shape.corners[1], paint);
        }
      }
    });
  }

  static Raster::Paint PaintOf(const Primitive& primitive) {
    return {primitive.opacity, primitive.depth_test, primitive.depth_offset * 1e-4, primitive.bitmap.get()};
  }

  void PaintPolygon(std::span<const Raster::Corner> corners, const Raster::Paint& paint) {
    for (size_t i = 2; i < corners.size(); ++i) {
      raster_.Triangle(corners[0], corners[i - 1], corners[i], paint);
    }
  }

  // All corners are brought to the screen first. Then each thread paints some rows, so that every pixel gets
  // its quads in their order.
  void PaintQuads(const Primitive& primitive) {
    if (!primitive.quads || !primitive.quads->corners) return;
    const ColouredQuads& quads = *primitive.quads;
    const std::vector<Vector>& corners = *quads.corners;
    const size_t count = std::min(corners.size(), quads.colours.size()) / 4;
    std::vector<QuadOnRaster> placed(count);
    InParts(count, [&](size_t first, size_t last) {
      for (size_t i = first; i < last; ++i) placed[i] = Place(&corners[i * 4], primitive.on_screen);
    });
    InParts(static_cast<size_t>(raster_.Height()), [&](size_t first, size_t last) {
      Raster::Paint paint = PaintOf(primitive);
      paint.first_row = static_cast<int>(first);
      paint.last_row = static_cast<int>(last) - 1;
      for (size_t i = 0; i < count; ++i) {
        if (placed[i].low > static_cast<float>(last) || placed[i].high < static_cast<float>(first)) continue;
        PaintQuad(placed[i], &corners[i * 4], &quads.colours[i * 4], paint);
      }
    });
  }

  struct QuadOnRaster {
    std::array<Vector, 4> corners;
    bool cut = false;         // reaches behind the camera, so the corners count for nothing
    float low = 0, high = 0;  // rows
  };

  QuadOnRaster Place(const Vector* corners, bool on_screen) const {
    QuadOnRaster quad;
    quad.low = std::numeric_limits<float>::max();
    quad.high = std::numeric_limits<float>::lowest();
    bool visible = false;
    for (size_t i = 0; i < 4; ++i) {
      const Vector place = on_screen ? corners[i] : to_camera_ * corners[i];
      const bool in_front = on_screen || place.z >= kNearest;
      visible |= in_front;
      quad.cut |= !in_front;
      quad.corners[i] = on_screen ? OnRaster({place.x, place.y, 1}) : ToRaster(place);
      quad.low = std::min(quad.low, static_cast<float>(quad.corners[i].y));
      quad.high = std::max(quad.high, static_cast<float>(quad.corners[i].y));
    }
    if (quad.cut) {
      quad.low = visible ? std::numeric_limits<float>::lowest() : std::numeric_limits<float>::max();
      quad.high = std::numeric_limits<float>::max();
    }
    return quad;
  }

  void PaintQuad(const QuadOnRaster& quad, const Vector* corners, const ColouredQuads::Light* colours,
                 const Raster::Paint& paint) {
    if (!quad.cut) {
      std::array<Raster::Corner, 4> placed;
      for (size_t i = 0; i < 4; ++i) placed[i] = {quad.corners[i], ForTheEye(colours[i])};
      return PaintPolygon(placed, paint);
    }
    std::vector<Seen> points;
    for (size_t i = 0; i < 4; ++i) points.push_back({to_camera_ * corners[i], ForTheEye(colours[i])});
    std::vector<Raster::Corner> placed;
    for (const Seen& point : InFront(points)) placed.push_back({ToRaster(point.place), point.colour});
    PaintPolygon(placed, paint);
  }

  static Vector ForTheEye(const ColouredQuads::Light& light) {
    const auto brighten = [](float part) { return part > 0 ? std::pow(part, 1 / 2.2f) : 0; };
    return {brighten(light.r), brighten(light.g), brighten(light.b)};
  }

  // From a place in front of the camera.
  Vector ToRaster(const Vector& place) const {
    return OnRaster({axis_.x + focal_ * place.x / place.z, axis_.y - focal_ * place.y / place.z, place.z});
  }

  std::vector<Raster::Corner> CornersOf(const Primitive& primitive) const {
    std::vector<Seen> points;
    for (size_t i = 0; i < primitive.points.size(); ++i) {
      Seen point{primitive.points[i], primitive.colours[std::min(i, primitive.colours.size() - 1)]};
      if (!primitive.on_screen) point.place = to_camera_ * point.place;
      if (i < primitive.uvs.size()) {
        point.u = primitive.uvs[i].x;
        point.v = primitive.uvs[i].y;
      }
      points.push_back(point);
    }
    if (!primitive.on_screen) points = InFront(points);
    std::vector<Raster::Corner> corners;
    for (const Seen& point : points) {
      const Vector pixel =
          primitive.on_screen ? OnRaster({point.place.x, point.place.y, 1}) : ToRaster(point.place);
      corners.push_back({pixel, point.colour, point.u, point.v});
    }
    return corners;
  }

  Vector OnRaster(const Vector& pixel) const {
    return {(pixel.x - view_.frame.left) * Raster::kScale, (pixel.y - view_.frame.top) * Raster::kScale,
            pixel.z};
  }

  void PaintMark(const Raster::Corner& corner) {
    constexpr int kReach = 3 * Raster::kScale;
    const int x = Raster::PixelAt(corner.place.x), y = Raster::PixelAt(corner.place.y);
    for (int dy = -kReach; dy <= kReach; ++dy) {
      for (int dx = -kReach; dx <= kReach; ++dx) raster_.Blend(x + dx, y + dy, corner.colour, 1);
    }
  }

  void PaintText(const Primitive& primitive) {
    const TextMask mask = MakeTextMask(primitive.text, Font(11.0 * Raster::kScale));
    const Vector corner = OnRaster(primitive.points.front());
    const int left = Raster::PixelAt(corner.x) + mask.left, top = Raster::PixelAt(corner.y);
    for (int y = 0; y < mask.height; ++y) {
      for (int x = 0; x < mask.width; ++x) {
        const uint8_t coverage = mask.coverage[static_cast<size_t>(y * mask.stride + x)];
        raster_.Blend(left + x, top + y, primitive.colours.front(), primitive.opacity * coverage / 255.0);
      }
    }
  }

  const View& view_;
  Raster& raster_;
  const Matrix to_camera_;
  Vector axis_;
  double focal_ = 0;
};

}  // namespace

std::unique_ptr<Bitmap> View::Paint() const {
  const auto lock = document_.Lock();
  if (frame.Width() < 1 || frame.Height() < 1) return nullptr;
  Raster raster(frame.Width(), frame.Height());
  PaintBodies(*this, document_, raster);
  Painter(*this, raster).Paint(primitives_);
  return raster.ToBitmap();
}

std::vector<Object*> View::Pick(int x, int y) const {
  const auto lock = document_.Lock();
  const Eye eye = Eyes(*this).Through(x + 0.5, y + 0.5);
  Bodies bodies;
  CollectBodies(document_, bodies, {.along = &eye});
  std::vector<TriangleScene::Hit> hits = bodies.scene.All(eye.place, eye.direction, 1e20);
  std::sort(hits.begin(), hits.end(), [](const auto& a, const auto& b) { return a.distance < b.distance; });
  std::vector<Object*> objects;
  for (const auto& hit : hits) {
    Object* object = bodies.meshes[static_cast<size_t>(hit.triangle.mesh)].object;
    if (std::find(objects.begin(), objects.end(), object) == objects.end()) objects.push_back(object);
  }
  return objects;
}

void View::ShowAll() {
  const Matrix to_camera = editor_camera.Inverse();
  std::vector<Vector> corners;  // of all bounding boxes, as the camera is turned
  ForEachObject(document_.FirstObject(), [&](Object& object) {
    const BoundingBox box = object.Bounds();
    if (box.half_size == Vector()) return;
    const Matrix matrix = to_camera * object.Global();
    for (const Vector& corner : CornersOf(box)) corners.push_back(matrix * corner);
  });
  if (corners.empty()) return;

  Extent extent;
  for (const Vector& corner : corners) extent.Add(corner);
  const Vector middle = extent.Box().centre;
  const double half_width = 0.45;  // at a distance of 1, with a margin
  const double half_height = half_width * frame.Height() / frame.Width();
  double distance = kNearest;
  for (const Vector& corner : corners) {
    const Vector away = corner - middle;
    distance = std::max({distance, std::abs(away.x) / half_width - away.z,
                         std::abs(away.y) / half_height - away.z, 2 * kNearest - away.z});
  }
  editor_camera.off = editor_camera * (middle - Vector(0, 0, distance));
  SetSceneCamera({});
}

}  // namespace host
