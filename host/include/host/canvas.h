#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/bitmap.h"
#include "host/font.h"
#include "host/pixels.h"

namespace host {

struct TextMask;

// A drawing surface. Corners are inclusive pixels, y runs downwards. Later shapes cover earlier ones. Filled
// rectangles, ellipses between corners and polygons have hard edges; lines, ellipses around a centre and text
// have soft ones.
class Canvas {
 public:
  // Black. Null when the host refuses it or a side is below 1.
  static std::unique_ptr<Canvas> Create(int width, int height);
  ~Canvas();
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;

  using Point = host::Point;

  int Width() const;
  int Height() const;

  void SetColour(Rgb8 colour);
  void FillRectangle(Point corner, Point opposite);
  void FillEllipse(Point corner, Point opposite);
  void FillPolygon(std::span<const Point> points);
  Rgb8 Pixel(int x, int y) const;

  // From the middle of one pixel to that of another.
  void Line(Point from, Point to, int width = 1);
  // A whole number is the middle of a pixel.
  void FillEllipse(double x, double y, double radius_x, double radius_y);
  void DrawEllipse(double x, double y, double radius_x, double radius_y, double width = 1);

  // Scaled to the size, with its alpha.
  void DrawBitmap(const Bitmap& bitmap, Point corner, Size size);
  void DrawCanvas(const Canvas& other, Point corner);

  // For pages and pictures at any scale, with soft edges. Here a whole number is the edge between two pixels.
  struct Area {
    double x = 0, y = 0, width = 0, height = 0;
  };
  void Fill(const Area& area, double corner_radius = 0);
  // The line runs along the middle of the edge.
  void Outline(const Area& area, double line_width, bool dashed = false, double corner_radius = 0);
  void Line(double from_x, double from_y, double to_x, double to_y, double width);
  void DrawBitmap(const Bitmap& bitmap, const Area& area);
  // In the colour and the font that are set.
  void Write(double x, double base_line, std::string_view text);
  void SetClip(const Area& area);

  // Keeps what follows within the corners; none: no longer.
  void SetClip(Point corner, Point opposite);
  void ClearClip();

  // FontId::kPlain at first.
  void SetFont(const Font& font) { font_ = font; }
  // From the text's top left, in a box of the background's colour if there is one. Gives back where it ends.
  int DrawText(Point place, std::string_view text, Rgb8 colour, std::optional<Rgb8> background = {});

  // All that DrawText wrote, in that order.
  struct Text {
    Point place;
    std::string text;
    Rgb8 colour;
    Rgb8 ground;  // what it was written on
  };
  const std::vector<Text>& Texts() const { return texts_; }

  // A copy of what has been drawn, opaque. Null when the host refuses the bitmap.
  std::unique_ptr<Bitmap> ToBitmap() const;

  // Text as the host writes it over the viewport.
  static int TextWidth(std::string_view text);
  static int TextHeight();

 private:
  Canvas() = default;
  void Cover(TextMask& mask, int x, int y);
  struct Surface;
  std::unique_ptr<Surface> surface_;
  Font font_ = FontId::kPlain;
  std::vector<Text> texts_;
};

}  // namespace host
