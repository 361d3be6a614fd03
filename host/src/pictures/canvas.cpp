/*
 * Draws shapes, pictures and text on a Cairo surface and reads the pixels back. The pen keeps its
 * colour and clip between calls and has hard edges by default; methods that want soft edges hold a
 * Smooth, which also undoes whatever other pen settings they change. Whole-number corners name
 * pixels and are inclusive, while an Area gives plain coordinates. Text arrives as a coverage
 * mask, through which the current colour is painted.
 */
#include "host/canvas.h"

#include <cairo.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <numbers>

#include "headless/refusals.h"
#include "host/font.h"
#include "text_mask.h"

namespace host {
namespace {

// Both corners belong to the box, in whichever order they come: (5, 3) and (2, 3) give x 2, width
// 4 and height 1.
Canvas::Area Between(Canvas::Point a, Canvas::Point b) {
  return {static_cast<double>(std::min(a.x, b.x)), static_cast<double>(std::min(a.y, b.y)),
          std::abs(a.x - b.x) + 1.0, std::abs(a.y - b.y) + 1.0};
}

Rgb8 ColourOf(std::uint32_t pixel) {
  return {static_cast<std::uint8_t>(pixel >> 16), static_cast<std::uint8_t>(pixel >> 8),
          static_cast<std::uint8_t>(pixel)};
}

struct SurfaceCloser {
  void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
};
using Picture = std::unique_ptr<cairo_surface_t, SurfaceCloser>;

// Cairo wants the colours multiplied by alpha.
Picture PictureOf(const Bitmap& bitmap) {
  Picture picture(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, bitmap.Width(), bitmap.Height()));
  // Null if the surface couldn't be made; the loop then does nothing.
  unsigned char* bytes = cairo_image_surface_get_data(picture.get());
  for (int y = 0; bytes && y < bitmap.Height(); ++y, bytes += cairo_image_surface_get_stride(picture.get())) {
    const std::span<const std::uint8_t> row = bitmap.Row(y);
    auto* pixels = reinterpret_cast<std::uint32_t*>(bytes);
    for (int x = 0; x < bitmap.Width(); ++x) {
      const std::uint32_t alpha = bitmap.HasAlpha() ? bitmap.Alpha(x, y) : 255;
      // Adding 127 rounds to the nearest: 200 at alpha 128 gives 25727 / 255 = 100.
      const auto part = [&](int i) { return (row[static_cast<size_t>(3 * x + i)] * alpha + 127) / 255; };
      pixels[x] = alpha << 24 | part(0) << 16 | part(1) << 8 | part(2);
    }
  }
  // Cairo must be told that the pixels were written behind its back.
  cairo_surface_mark_dirty(picture.get());
  return picture;
}

// Soft edges for as long as it lives.
class Smooth {
 public:
  explicit Smooth(cairo_t* pen) : pen_(pen) {
    // Saves line width, cap, dashes, source, transform and clip as well, so a method may change
    // them freely after making a Smooth. The path isn't part of it.
    cairo_save(pen_);
    cairo_set_antialias(pen_, CAIRO_ANTIALIAS_GOOD);
  }
  ~Smooth() { cairo_restore(pen_); }
  Smooth(const Smooth&) = delete;
  Smooth& operator=(const Smooth&) = delete;

 private:
  cairo_t* pen_;
};

void TraceEllipse(cairo_t* pen, double x, double y, double radius_x, double radius_y) {
  cairo_matrix_t plain;
  cairo_get_matrix(pen, &plain);
  cairo_translate(pen, x, y);
  cairo_scale(pen, radius_x, radius_y);
  cairo_new_path(pen);
  cairo_arc(pen, 0, 0, 1, 0, 2 * std::numbers::pi);
  // Back to the plain matrix before the caller strokes; otherwise the line width would be
  // stretched along with the unit circle. The path already traced keeps its shape.
  cairo_set_matrix(pen, &plain);
}

void TraceArea(cairo_t* pen, const Canvas::Area& area, double radius) {
  const auto [x, y, width, height] = area;
  cairo_new_path(pen);
  // Opposite corners can't overlap: radius 10 on an area of 40 by 12 becomes 6.
  radius = std::min({radius, width / 2, height / 2});
  // Written this way round, the test sends NaN to the plain rectangle too.
  if (!(radius > 0)) {
    cairo_rectangle(pen, x, y, width, height);
    return;
  }
  constexpr double kQuarter = std::numbers::pi / 2;
  // Clockwise from the top right; cairo_arc joins each arc to the last with a straight side.
  cairo_arc(pen, x + width - radius, y + radius, radius, -kQuarter, 0);
  cairo_arc(pen, x + width - radius, y + height - radius, radius, 0, kQuarter);
  cairo_arc(pen, x + radius, y + height - radius, radius, kQuarter, 2 * kQuarter);
  cairo_arc(pen, x + radius, y + radius, radius, 2 * kQuarter, 3 * kQuarter);
  cairo_close_path(pen);
}

}  // namespace

struct Canvas::Surface {
  Surface(int width, int height)
      : image(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height)), pen(cairo_create(image)) {
    // Whole-number shapes get exact pixels this way, with no blended edges.
    cairo_set_antialias(pen, CAIRO_ANTIALIAS_NONE);
    cairo_set_source_rgb(pen, 0, 0, 0);
  }
  ~Surface() {
    cairo_destroy(pen);
    cairo_surface_destroy(image);
  }
  int Width() const { return cairo_image_surface_get_width(image); }
  int Height() const { return cairo_image_surface_get_height(image); }
  // After the surface was flushed.
  const std::uint32_t* Row(int y) const {
    unsigned char* row = cairo_image_surface_get_data(image) + y * cairo_image_surface_get_stride(image);
    return reinterpret_cast<std::uint32_t*>(row);
  }

  // Must stay declared before pen, which is created from it.
  cairo_surface_t* image;
  cairo_t* pen;
};

std::unique_ptr<Canvas> Canvas::Create(int width, int height) {
  if (width < 1 || height < 1 || IsRefused(Resource::kCanvas)) return nullptr;
  std::unique_ptr<Canvas> canvas(new Canvas);
  canvas->surface_ = std::make_unique<Surface>(width, height);
  // Cairo returns no null pointers; a surface that failed shows up as an error status on its pen.
  if (cairo_status(canvas->surface_->pen) != CAIRO_STATUS_SUCCESS) return nullptr;
  return canvas;
}

Canvas::~Canvas() = default;

void Canvas::SetColour(Rgb8 colour) {
  cairo_set_source_rgb(surface_->pen, colour.r / 255.0, colour.g / 255.0, colour.b / 255.0);
}

void Canvas::FillRectangle(Point corner, Point opposite) {
  const Canvas::Area box = Between(corner, opposite);
  cairo_rectangle(surface_->pen, box.x, box.y, box.width, box.height);
  cairo_fill(surface_->pen);
}

void Canvas::FillEllipse(Point corner, Point opposite) {
  const Canvas::Area box = Between(corner, opposite);
  // Corners 0 and 9 give a box 10 wide, so the centre is 5 and the radius 5, touching both outer
  // pixel edges.
  TraceEllipse(surface_->pen, box.x + box.width / 2, box.y + box.height / 2, box.width / 2, box.height / 2);
  cairo_fill(surface_->pen);
}

void Canvas::FillPolygon(std::span<const Point> points) {
  // The half moves each point to the middle of its pixel. The first cairo_line_to acts as a move,
  // because the fill before it left no current point.
  for (const Point& point : points) cairo_line_to(surface_->pen, point.x + 0.5, point.y + 0.5);
  cairo_close_path(surface_->pen);
  cairo_fill(surface_->pen);
}

Rgb8 Canvas::Pixel(int x, int y) const {
  if (x < 0 || y < 0 || x >= Width() || y >= Height()) return {};
  // Pending drawing has to reach memory before the bytes are read.
  cairo_surface_flush(surface_->image);
  return ColourOf(surface_->Row(y)[x]);
}

int Canvas::Width() const {
  return surface_->Width();
}
int Canvas::Height() const {
  return surface_->Height();
}

void Canvas::Line(Point from, Point to, int width) {
  if (width < 1) return;
  const Smooth smooth(surface_->pen);
  const bool straight = from.x == to.x || from.y == to.y;
  // Where an even width sits between the pixels, a straight line would be blurred.
  const double middle = straight && width % 2 == 0 ? 0 : 0.5;
  cairo_set_line_width(surface_->pen, width);
  // Square caps add half a width at both ends, so a horizontal line of width 1 from 2 to 5 runs
  // from 2.0 to 6.0 and includes both end pixels.
  cairo_set_line_cap(surface_->pen, straight || width == 1 ? CAIRO_LINE_CAP_SQUARE : CAIRO_LINE_CAP_ROUND);
  cairo_move_to(surface_->pen, from.x + middle, from.y + middle);
  cairo_line_to(surface_->pen, to.x + middle, to.y + middle);
  cairo_stroke(surface_->pen);
}

void Canvas::FillEllipse(double x, double y, double radius_x, double radius_y) {
  // Rejects NaN as well; a scale of zero would put the pen into a lasting error state.
  if (!(radius_x > 0 && radius_y > 0)) return;
  const Smooth smooth(surface_->pen);
  TraceEllipse(surface_->pen, x + 0.5, y + 0.5, radius_x, radius_y);
  cairo_fill(surface_->pen);
}

void Canvas::DrawEllipse(double x, double y, double radius_x, double radius_y, double width) {
  if (!(radius_x > 0 && radius_y > 0)) return;
  const Smooth smooth(surface_->pen);
  TraceEllipse(surface_->pen, x + 0.5, y + 0.5, radius_x, radius_y);
  cairo_set_line_width(surface_->pen, width);
  cairo_stroke(surface_->pen);
}

void Canvas::DrawBitmap(const Bitmap& bitmap, Point corner, Size size) {
  DrawBitmap(bitmap, {static_cast<double>(corner.x), static_cast<double>(corner.y),
                      static_cast<double>(size.width), static_cast<double>(size.height)});
}

void Canvas::DrawBitmap(const Bitmap& bitmap, const Area& area) {
  if (!(area.width > 0 && area.height > 0)) return;
  const Picture picture = PictureOf(bitmap);
  const Smooth smooth(surface_->pen);
  cairo_rectangle(surface_->pen, area.x, area.y, area.width, area.height);
  // The paint below covers everything inside the clip, and a padded source has no end, so this is
  // what keeps the picture within its area. It narrows a clip set earlier rather than replacing
  // it.
  cairo_clip(surface_->pen);
  cairo_translate(surface_->pen, area.x, area.y);
  cairo_scale(surface_->pen, area.width / bitmap.Width(), area.height / bitmap.Height());
  cairo_set_source_surface(surface_->pen, picture.get(), 0, 0);
  cairo_pattern_set_extend(cairo_get_source(surface_->pen), CAIRO_EXTEND_PAD);  // or its edge would fade
  cairo_paint(surface_->pen);
}

void Canvas::Fill(const Area& area, double corner_radius) {
  const Smooth smooth(surface_->pen);
  TraceArea(surface_->pen, area, corner_radius);
  cairo_fill(surface_->pen);
}

void Canvas::Outline(const Area& area, double line_width, bool dashed, double corner_radius) {
  const Smooth smooth(surface_->pen);
  // On and off lengths grow with the line: width 1 gives 4 and 3.
  const std::array<double, 2> dashes = {3 * line_width + 1, 2 * line_width + 1};
  if (dashed) cairo_set_dash(surface_->pen, dashes.data(), 2, 0);
  cairo_set_line_width(surface_->pen, line_width);
  TraceArea(surface_->pen, area, corner_radius);
  cairo_stroke(surface_->pen);
}

void Canvas::Line(double from_x, double from_y, double to_x, double to_y, double width) {
  const Smooth smooth(surface_->pen);
  cairo_set_line_width(surface_->pen, width);
  // Ends exactly at the given coordinates, with no half-pixel shift, unlike the whole-number Line.
  cairo_set_line_cap(surface_->pen, CAIRO_LINE_CAP_BUTT);
  cairo_move_to(surface_->pen, from_x, from_y);
  cairo_line_to(surface_->pen, to_x, to_y);
  cairo_stroke(surface_->pen);
}

void Canvas::DrawCanvas(const Canvas& other, Point corner) {
  const Smooth smooth(surface_->pen);
  cairo_set_source_surface(surface_->pen, other.surface_->image, corner.x, corner.y);
  cairo_paint(surface_->pen);
}

void Canvas::SetClip(Point corner, Point opposite) {
  SetClip(Between(corner, opposite));
}
void Canvas::SetClip(const Area& area) {
  // Cairo can only shrink a clip, so the old one must go first. No Smooth here, since the clip has
  // to outlast the call.
  cairo_reset_clip(surface_->pen);
  // A negative side becomes zero, which clips everything away instead of flipping the rectangle.
  cairo_rectangle(surface_->pen, area.x, area.y, std::max(area.width, 0.0), std::max(area.height, 0.0));
  cairo_clip(surface_->pen);
}
void Canvas::ClearClip() {
  cairo_reset_clip(surface_->pen);
}

void Canvas::Cover(TextMask& mask, int x, int y) {
  // Cairo uses the mask's bytes in place, so the mask must outlive shape. The stride has to be one
  // Cairo accepts for A8.
  const Picture shape(cairo_image_surface_create_for_data(mask.coverage.data(), CAIRO_FORMAT_A8, mask.width,
                                                          mask.height, mask.stride));
  const Smooth smooth(surface_->pen);
  // mask.left moves the picture so that the pen's start, not the mask's edge, falls on x.
  cairo_mask_surface(surface_->pen, shape.get(), x + mask.left, y);
}

int Canvas::DrawText(Point place, std::string_view text, Rgb8 colour, std::optional<Rgb8> background) {
  // Clamped, so that text placed partly or wholly outside still samples a pixel of the canvas.
  const Point middle{std::clamp(place.x, 0, Width() - 1),
                     std::clamp(place.y + FontHeight(font_) / 2, 0, Height() - 1)};
  // Without a given background, the recorded one is sampled now, before the letters cover it.
  texts_.push_back({place, std::string(text), colour, background.value_or(Pixel(middle.x, middle.y))});
  TextMask mask = MakeTextMask(text, font_);
  const int end = place.x + mask.advance;
  // Needed for empty text: Between would sort the corners and fill a strip two pixels wide.
  if (background && end > place.x) {
    SetColour(*background);
    FillRectangle(place, {end - 1, place.y + FontHeight(font_) - 1});
  }
  // This stays the canvas's colour after the call.
  SetColour(colour);
  Cover(mask, place.x, place.y);
  return end;
}

void Canvas::Write(double x, double base_line, std::string_view text) {
  const double column = std::floor(x);
  // The fraction of x goes into the mask, where letters can start between pixels: 10.3 gives
  // column 10 and 0.3. Because of floor it isn't negative even left of zero.
  TextMask mask = MakeTextMask(text, font_, x - column);
  const Point place{static_cast<int>(column), static_cast<int>(std::lround(base_line)) - mask.base_line};
  Cover(mask, place.x, place.y);
}

std::unique_ptr<Bitmap> Canvas::ToBitmap() const {
  auto bitmap = Bitmap::Create(Width(), Height());
  cairo_surface_flush(surface_->image);
  // Create can refuse; the loop is then skipped and null returned.
  for (int y = 0; bitmap && y < Height(); ++y) {
    std::uint8_t* to = bitmap->Row(y).data();
    const std::uint32_t* from = surface_->Row(y);
    for (const std::uint32_t* const end = from + bitmap->Width(); from < end; ++from) {
      *to++ = static_cast<std::uint8_t>(*from >> 16);
      *to++ = static_cast<std::uint8_t>(*from >> 8);
      *to++ = static_cast<std::uint8_t>(*from);
    }
  }
  return bitmap;
}

// Windows may be larger than life; the viewport's own text isn't.
constexpr double kViewportText = 11;

int Canvas::TextWidth(std::string_view text) {
  return host::TextWidth(text, Font(kViewportText));
}
int Canvas::TextHeight() {
  return FontHeight(Font(kViewportText));
}

}  // namespace host
