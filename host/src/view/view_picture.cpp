/*
 * Paints what a view shows, picks the objects under a pixel, and moves the editor camera until
 * everything is in sight. Painting goes by bands of rows, in parallel: the bodies set the colour
 * and depth of each raster pixel, then the view's primitives are painted over them, and the band
 * is written to its rows of the picture. Drawing projects the primitives once, before the first
 * band, and is only read afterwards, which lets all bands share it.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>

#include "bodies.h"
#include "body_painter.h"
#include "extent.h"
#include "headless/parallel.h"
#include "host/font.h"
#include "host/object_walk.h"
#include "host/viewport.h"
#include "pictures/text_mask.h"
#include "raster.h"

namespace host {
namespace {

constexpr double kNearest = 1;  // centimetres; anything closer to the camera is cut off

void PaintBodies(const BodyPainter& painter, const View::Frame& frame, Raster& raster) {
  static_assert(Raster::kScale == BodyPainter::kParts);
  // A pixel of the picture is a block of two by two on the raster. Spot 3 of pixel (5, 4) goes to
  // column 10 + 1 and row 8 + 1, that is (11, 9).
  for (int y = raster.Top(); y <= raster.Bottom(); y += Raster::kScale) {
    for (int x = 0; x < raster.Width(); x += Raster::kScale) {
      const BodyPainter::Pixel pixel =
          painter.At(frame.left + x / Raster::kScale, frame.top + y / Raster::kScale);
      for (int i = 0; const BodyPainter::Spot& spot : pixel) {
        raster.Set(x + i % Raster::kScale, y + i / Raster::kScale, spot.colour, spot.depth);
        ++i;
      }
    }
  }
}

// Hands out stretches of 0 to count, some for each processor.
void InParts(size_t count, const std::function<void(size_t first, size_t last)>& body) {
  constexpr size_t kParts = 32;
  // The end of a part is computed just like the start of the next, so there are no gaps: of 100,
  // the first parts are 0 to 3 and 3 to 6. With a count below 32 some parts are empty.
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
    // The list is closed to a ring. A line with one end cut off thus meets the plane twice and
    // comes back with three points, of which the first two are the stretch in sight.
    const Seen& b = points[(i + 1) % points.size()];
    if (a.place.z >= kNearest) kept.push_back(a);
    if ((a.place.z >= kNearest) != (b.place.z >= kNearest)) {
      // An edge from z = 3 to z = -1 is cut at t = (1 - 3) / (-1 - 3) = 0.5, where z is 1. The two
      // depths lie on different sides, so the divisor isn't zero.
      kept.push_back(Between(a, b, (kNearest - a.place.z) / (b.place.z - a.place.z)));
    }
  }
  return kept;
}

// The list of a view, brought to the screen once for all the rasters that paint a part of it.
class Drawing {
 public:
  explicit Drawing(const View& view) : view_(view), to_camera_(view.CameraMatrix().Inverse()) {
    // Where the camera's axis meets the screen, and what a centimetre covers at a centimetre's distance.
    const Matrix camera = view.CameraMatrix();
    eye_ = camera.off;
    axis_ = view.WorldToScreen(camera * Vector(0, 0, 1));
    focal_ = view.WorldToScreen(camera * Vector(1, 0, 1)).x - axis_.x;
    // Two rounds: primitives given in screen pixels come after those in space and so cover them.
    // Within a round the order of the list stays.
    for (const bool on_screen : {false, true}) {
      for (const Primitive& primitive : view.Primitives()) {
        if (primitive.on_screen == on_screen) Add(primitive);
      }
    }
  }

  void PaintOn(Raster& raster) const {
    for (const Shape& shape : shapes_) {
      // Rows are taken as stretches here: the last one reaches from Bottom() to Bottom() + 1.
      if (shape.rows.high < raster.Top() || shape.rows.low > raster.Bottom() + 1) continue;
      switch (shape.source->kind) {
        case Primitive::kLine:
          // A line of a single point has nothing to join.
          if (shape.corners.size() >= 2)
            raster.Line(shape.corners[0], shape.corners[1], PaintOf(*shape.source));
          break;
        case Primitive::kPolygon:
          PaintPolygon(raster, shape.corners, PaintOf(*shape.source));
          break;
        case Primitive::kQuads:
          PaintQuads(raster, shape);
          break;
        case Primitive::kText:
          PaintText(raster, shape);
          break;
      }
    }
  }

 private:
  // Starts upside down, so the first row added sets both ends, and a range without rows fails the
  // test in PaintOn.
  struct Rows {
    double low = std::numeric_limits<double>::max(), high = std::numeric_limits<double>::lowest();
    void Add(double row) {
      low = std::min(low, row);
      high = std::max(high, row);
    }
  };
  struct Quad {
    std::array<Vector, 4> corners;
    bool cut = false;         // reaches behind the camera, so the corners count for nothing
    float low = 0, high = 0;  // rows
  };
  // A primitive where it stands on the raster.
  struct Shape {
    // Points into the view's list, which must stay as it is while the Drawing is in use.
    const Primitive* source;
    Rows rows;
    std::vector<Raster::Corner> corners = {};
    std::vector<Quad> quads = {};
    TextMask text = {};
  };

  void Add(const Primitive& primitive) {
    Shape shape{&primitive, {}};
    double margin = Raster::kScale;  // lines are that thick
    if (primitive.kind == Primitive::kQuads) {
      if (!primitive.quads || !primitive.quads->corners) return;
      shape.quads = Placed(*primitive.quads, primitive.on_screen);
      for (const Quad& quad : shape.quads) {
        shape.rows.Add(quad.low);
        shape.rows.Add(quad.high);
      }
    } else {
      shape.corners = CornersOf(primitive);
      // Nothing of it is in front of the camera.
      if (shape.corners.empty()) return;
      for (const Raster::Corner& corner : shape.corners) shape.rows.Add(corner.place.y);
    }
    if (primitive.kind == Primitive::kText) {
      // The font is scaled like the raster, so the text has its right size once the picture is
      // brought back down.
      shape.text = MakeTextMask(primitive.text, Font(11.0 * Raster::kScale));
      // Text hangs down from its corner by its whole height, farther than a line's thickness.
      margin = shape.text.height;
    }
    shape.rows.low -= margin;
    shape.rows.high += margin;
    shapes_.push_back(std::move(shape));
  }

  static Raster::Paint PaintOf(const Primitive& primitive) {
    // A depth_offset of 5 brings the primitive forward by 0.0005 of its distance.
    return {primitive.opacity, primitive.depth_test, primitive.depth_offset * 1e-4, primitive.bitmap.get()};
  }

  static void PaintPolygon(Raster& raster, std::span<const Raster::Corner> corners,
                           const Raster::Paint& paint) {
    // A fan around the first corner: four corners give 0 1 2 and 0 2 3, and fewer than three give
    // nothing. This fits convex outlines.
    for (size_t i = 2; i < corners.size(); ++i)
      raster.Triangle(corners[0], corners[i - 1], corners[i], paint);
  }

  std::vector<Quad> Placed(const ColouredQuads& quads, bool on_screen) const {
    const std::vector<Vector>& corners = *quads.corners;
    // The shorter list decides, and a rest of less than four is dropped: 10 corners with 8 colours
    // make 2 quads.
    std::vector<Quad> placed(std::min(corners.size(), quads.colours.size()) / 4);
    InParts(placed.size(), [&](size_t first, size_t last) {
      for (size_t i = first; i < last; ++i) {
        // Each part writes only its own elements, so the threads need no lock.
        placed[i] = Place(&corners[i * 4], on_screen);
        const bool is_hidden = quads.one_sided && !on_screen && !IsSeenFromTheFront(&corners[i * 4]);
        // A lowest row this large lies below every band, so PaintQuads passes the quad over.
        if (is_hidden) placed[i].low = placed[i].high = std::numeric_limits<float>::max();
      }
    });
    return placed;
  }

  bool IsSeenFromTheFront(const Vector* corners) const {
    const Vector across = corners[2] - corners[0];
    // The sum of the normals of both halves, so a bent quad is judged by its mean direction. For
    // corners (0, 0), (1, 0), (1, 1), (0, 1) at z = 0 it is (0, 0, 2), and the front is seen from
    // z above 0. Seen exactly edge on, the quad counts as hidden.
    const Vector normal = Cross(corners[1] - corners[0], across) + Cross(across, corners[3] - corners[0]);
    return Dot(eye_ - corners[0], normal) > 0;
  }

  Quad Place(const Vector* corners, bool on_screen) const {
    Quad quad;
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
    // A corner behind the camera projects to a meaningless row, so those found above are replaced.
    // A quad partly in sight is given all rows; one wholly behind gets a lowest row that no band
    // reaches.
    if (quad.cut) {
      quad.low = visible ? std::numeric_limits<float>::lowest() : std::numeric_limits<float>::max();
      quad.high = std::numeric_limits<float>::max();
    }
    return quad;
  }

  void PaintQuads(Raster& raster, const Shape& shape) const {
    const ColouredQuads& quads = *shape.source->quads;
    const Raster::Paint paint = PaintOf(*shape.source);
    const auto top = static_cast<float>(raster.Top()), end = static_cast<float>(raster.Bottom() + 1);
    for (size_t i = 0; i < shape.quads.size(); ++i) {
      // The shape as a whole was tested in PaintOn, but a large mesh crosses many bands, and each
      // needs only a few of its quads.
      if (shape.quads[i].low > end || shape.quads[i].high < top) continue;
      PaintQuad(raster, shape.quads[i], &(*quads.corners)[i * 4], &quads.colours[i * 4], paint);
    }
  }

  void PaintQuad(Raster& raster, const Quad& quad, const Vector* corners, const ColouredQuads::Light* colours,
                 const Raster::Paint& paint) const {
    if (!quad.cut) {
      std::array<Raster::Corner, 4> placed;
      for (size_t i = 0; i < 4; ++i) placed[i] = {quad.corners[i], ForTheEye(colours[i])};
      return PaintPolygon(raster, placed, paint);
    }
    // A cut quad is clipped from its corners in space, for each band anew. With one corner behind
    // the camera, four points become five. Quads given in screen pixels are never cut.
    std::vector<Seen> points;
    for (size_t i = 0; i < 4; ++i) points.push_back({to_camera_ * corners[i], ForTheEye(colours[i])});
    std::vector<Raster::Corner> placed;
    for (const Seen& point : InFront(points)) placed.push_back({ToRaster(point.place), point.colour});
    PaintPolygon(raster, placed, paint);
  }

  static Vector ForTheEye(const ColouredQuads::Light& light) {
    // Lifts linear light to screen values: 0.5 becomes about 0.73. Zero and less give 0, since the
    // power of a negative number would be NaN.
    const auto brighten = [](float part) { return part > 0 ? std::pow(part, 1 / 2.2f) : 0; };
    return {brighten(light.r), brighten(light.g), brighten(light.b)};
  }

  // From a place in front of the camera.
  Vector ToRaster(const Vector& place) const {
    // Rows count downwards while the camera's y points up, hence the minus. With the axis at
    // column 100 and focal_ 500, x = 2 at z = 10 lands on 100 + 500 * 2 / 10 = 200. The distance
    // stays in z for the depth test.
    return OnRaster({axis_.x + focal_ * place.x / place.z, axis_.y - focal_ * place.y / place.z, place.z});
  }

  std::vector<Raster::Corner> CornersOf(const Primitive& primitive) const {
    std::vector<Seen> points;
    for (size_t i = 0; i < primitive.points.size(); ++i) {
      // Points beyond the list of colours take the last one, so a single colour does for a whole
      // primitive.
      Seen point{primitive.points[i], primitive.colours[std::min(i, primitive.colours.size() - 1)]};
      if (!primitive.on_screen) point.place = to_camera_ * point.place;
      if (i < primitive.uvs.size()) {
        point.u = primitive.uvs[i].x;
        point.v = primitive.uvs[i].y;
      }
      points.push_back(point);
    }
    // Has to come before ToRaster, which divides by z. Points on the screen have no depth to clip
    // by.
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
    // From pixels of the screen to those of the raster: with the frame's left at 10, column 110
    // becomes 200.
    return {(pixel.x - view_.frame.left) * Raster::kScale, (pixel.y - view_.frame.top) * Raster::kScale,
            pixel.z};
  }

  static void PaintText(Raster& raster, const Shape& shape) {
    const TextMask& mask = shape.text;
    const Raster::Corner& corner = shape.corners.front();
    const int left = Raster::PixelAt(corner.place.x) + mask.left, top = Raster::PixelAt(corner.place.y);
    for (int y = 0; y < mask.height; ++y) {
      for (int x = 0; x < mask.width; ++x) {
        // A row of the mask can be longer than its visible width, so rows are stepped by the
        // stride.
        const uint8_t coverage = mask.coverage[static_cast<size_t>(y * mask.stride + x)];
        // Blend takes no depth, so text shows through bodies in front of it. Half opacity with a
        // coverage of 51 gives 0.5 * 51 / 255 = 0.1.
        raster.Blend(left + x, top + y, corner.colour, shape.source->opacity * coverage / 255.0);
      }
    }
  }

  const View& view_;
  const Matrix to_camera_;
  Vector eye_;
  Vector axis_;
  double focal_ = 0;
  std::vector<Shape> shapes_;  // later ones cover earlier ones
};

}  // namespace

std::unique_ptr<Bitmap> View::Paint() const {
  // Held to the end, since the painter and the drawing read the document and the view from several
  // threads.
  const auto lock = document_.Lock();
  if (frame.Width() < 1 || frame.Height() < 1) return nullptr;
  auto picture = Bitmap::Create(frame.Width(), frame.Height());
  if (!picture) return nullptr;
  const BodyPainter bodies(*this, document_);
  const Drawing drawing(*this);
  // Few rows at a time: they stay in the processor's cache, and the whole picture at twice its size never
  // needs room.
  constexpr int kRows = 16;
  const auto paint_rows = [&](size_t part) {
    const int first = static_cast<int>(part) * kRows;
    Raster raster(frame.Width(), first, std::min(first + kRows, frame.Height()));
    // The bodies come first: they set each pixel and its depth, which the primitives are then
    // tested against and mixed with.
    PaintBodies(bodies, frame, raster);
    drawing.PaintOn(raster);
    raster.WriteTo(*picture);
  };
  // Rounded up: 100 rows make 7 bands, the last with 4 rows. Bands share no rows, so they can
  // write to the picture at the same time.
  const auto parts = static_cast<size_t>((frame.Height() + kRows - 1) / kRows);
  if (!ParallelFor(parts, paint_rows, 1)) {
    for (size_t part = 0; part < parts; ++part) paint_rows(part);
  }
  return picture;
}

std::vector<Object*> View::Pick(int x, int y) const {
  const auto lock = document_.Lock();
  // Through the middle of the pixel, not its corner.
  const Eye eye = Eyes(*this).Through(x + 0.5, y + 0.5);
  Bodies bodies;
  CollectBodies(document_, bodies, {.along = &eye});
  std::vector<TriangleScene::Hit> hits = bodies.scene.All(eye.place, eye.direction, 1e20);
  std::sort(hits.begin(), hits.end(), [](const auto& a, const auto& b) { return a.distance < b.distance; });
  std::vector<Object*> objects;
  for (const auto& hit : hits) {
    Object* object = bodies.meshes[static_cast<size_t>(hit.triangle.mesh)].object;
    // The hits run from near to far, so an object is listed once, at the place of its nearest hit.
    if (std::find(objects.begin(), objects.end(), object) == objects.end()) objects.push_back(object);
  }
  return objects;
}

void View::ShowAll() {
  const Matrix to_camera = editor_camera.Inverse();
  std::vector<Vector> corners;  // of all bounding boxes, as the camera is turned
  ForEachPart(document_.FirstObject(), Sight::kView, [&](const Object& part) {
    const BoundingBox box = part.Bounds();
    // A part without extent, such as an empty group, would otherwise pull its bare origin into
    // sight.
    if (box.half_size == Vector()) return;
    const Matrix matrix = to_camera * part.Global();
    for (const Vector& corner : CornersOf(box)) corners.push_back(matrix * corner);
  });
  // With nothing to show, the camera stays where it is.
  if (corners.empty()) return;

  Extent extent;
  for (const Vector& corner : corners) extent.Add(corner);
  const Vector middle = extent.Box().centre;
  const double half_width = 0.45;  // at a distance of 1, with a margin
  const double half_height = half_width * frame.Height() / frame.Width();
  double distance = kNearest;
  for (const Vector& corner : corners) {
    const Vector away = corner - middle;
    // Seen from `distance` before the middle, a corner is distance + away.z ahead and must lie
    // within half_width times that. A corner with away (9, 0, 5) thus asks for 9 / 0.45 - 5 = 15.
    // The last term keeps the corner at twice the near limit or farther.
    distance = std::max({distance, std::abs(away.x) / half_width - away.z,
                         std::abs(away.y) / half_height - away.z, 2 * kNearest - away.z});
  }
  // The middle is in the camera's own axes, so the old matrix carries the new position back into
  // space. The camera keeps its direction.
  editor_camera.off = editor_camera * (middle - Vector(0, 0, distance));
  SetSceneCamera({});
}

}  // namespace host
