/*
 * Draws filled shapes and single pixels into a cairo image in memory, without smoothed edges. The
 * surface holds the image and one pen, whose colour stays until it is changed, while each fill
 * uses up its path and leaves none for the next shape. Pixels are read straight from the image's
 * memory, and the copy to a bitmap is made through the same reader.
 */
#include "host/canvas.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

#include "host/font.h"
#include "host/refusals.h"

namespace host {
namespace {

struct Box {
  double left, top, width, height;
};

// Both corners belong to the box and may come in any order: x from 7 to 3 gives left 3 and width
// 5. Equal corners give 1, so the ellipse is never scaled by zero, which cairo treats as an error.
Box Between(Canvas::Point a, Canvas::Point b) {
  return {static_cast<double>(std::min(a.x, b.x)), static_cast<double>(std::min(a.y, b.y)),
          std::abs(a.x - b.x) + 1.0, std::abs(a.y - b.y) + 1.0};
}

}  // namespace

struct Canvas::Surface {
  // The pen is made from the image, so the image must stay declared before it: members are
  // initialised in the order of their declaration.
  Surface(int width, int height)
      : image(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height)), pen(cairo_create(image)) {
    cairo_set_antialias(pen, CAIRO_ANTIALIAS_NONE);
    cairo_set_source_rgb(pen, 0, 0, 0);
  }
  ~Surface() {
    cairo_destroy(pen);
    cairo_surface_destroy(image);
  }
  std::uint32_t* PixelAt(int x, int y) const {
    if (x < 0 || y < 0 || x >= cairo_image_surface_get_width(image) ||
        y >= cairo_image_surface_get_height(image)) {
      return nullptr;
    }
    // The stride counts bytes and may be more than four for each pixel, so the row is found in
    // bytes before the cast.
    unsigned char* row = cairo_image_surface_get_data(image) + y * cairo_image_surface_get_stride(image);
    return reinterpret_cast<std::uint32_t*>(row) + x;
  }

  cairo_surface_t* image;
  cairo_t* pen;
};

std::unique_ptr<Canvas> Canvas::Create(int width, int height) {
  if (width < 1 || height < 1 || IsRefused(Resource::kCanvas)) return nullptr;
  std::unique_ptr<Canvas> canvas(new Canvas);
  canvas->surface_ = std::make_unique<Surface>(width, height);
  // Cairo returns objects in an error state instead of null. A pen made for a failed image takes
  // over its error, so this one test covers both.
  if (cairo_status(canvas->surface_->pen) != CAIRO_STATUS_SUCCESS) return nullptr;
  return canvas;
}

Canvas::~Canvas() = default;

void Canvas::SetColour(Rgb8 colour) {
  cairo_set_source_rgb(surface_->pen, colour.r / 255.0, colour.g / 255.0, colour.b / 255.0);
}

void Canvas::FillRectangle(Point corner, Point opposite) {
  const Box box = Between(corner, opposite);
  cairo_rectangle(surface_->pen, box.left, box.top, box.width, box.height);
  cairo_fill(surface_->pen);
}

void Canvas::FillEllipse(Point corner, Point opposite) {
  const Box box = Between(corner, opposite);
  cairo_save(surface_->pen);
  cairo_translate(surface_->pen, box.left + box.width / 2, box.top + box.height / 2);
  cairo_scale(surface_->pen, box.width / 2, box.height / 2);
  // A unit circle, stretched by the scale to fill the box. The path keeps its place when the scale
  // is taken back, so restoring before the fill changes nothing in the shape.
  cairo_arc(surface_->pen, 0, 0, 1, 0, 2 * std::numbers::pi);
  cairo_restore(surface_->pen);
  cairo_fill(surface_->pen);
}

void Canvas::FillPolygon(std::span<const Point> points) {
  // Half a pixel leads to the pixel's centre. The first call has no current point and so only
  // starts the path.
  for (const Point& point : points) cairo_line_to(surface_->pen, point.x + 0.5, point.y + 0.5);
  cairo_close_path(surface_->pen);
  cairo_fill(surface_->pen);
}

void Canvas::SetPixel(int x, int y, Rgb8 colour) {
  // The colour stays on the pen for what is drawn afterwards.
  SetColour(colour);
  FillRectangle({x, y}, {x, y});
}

Rgb8 Canvas::Pixel(int x, int y) const {
  // Cairo may still hold back drawing; the memory is only up to date after a flush.
  cairo_surface_flush(surface_->image);
  const std::uint32_t* pixel = surface_->PixelAt(x, y);
  if (!pixel) return {};
  // Red is in bits 16 to 23, then green, then blue: 0xFF8000 gives 255, 128, 0.
  return {static_cast<std::uint8_t>(*pixel >> 16), static_cast<std::uint8_t>(*pixel >> 8),
          static_cast<std::uint8_t>(*pixel)};
}

std::unique_ptr<Bitmap> Canvas::ToBitmap() const {
  auto bitmap = Bitmap::Create(cairo_image_surface_get_width(surface_->image),
                               cairo_image_surface_get_height(surface_->image));
  // A refused bitmap skips the loop and is returned as null.
  for (int y = 0; bitmap && y < bitmap->Height(); ++y) {
    for (int x = 0; x < bitmap->Width(); ++x) bitmap->SetPixel(x, y, Pixel(x, y));
  }
  return bitmap;
}

int Canvas::TextWidth(std::string_view text) {
  return static_cast<int>(std::lround(host::TextWidth(text, kInterfaceTextSize)));
}

int Canvas::TextHeight() {
  return static_cast<int>(std::lround(LineHeight(kInterfaceTextSize)));
}

}  // namespace host
