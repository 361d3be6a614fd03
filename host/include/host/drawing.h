#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "host/bitmap.h"

namespace host {

struct FontEntry {
  std::string family;
  std::string style;
  std::string display_name;
};
// What a drawing can write in.
std::vector<FontEntry> ListFonts();

// One of the listed fonts at a size, the em in pixels. Copies share it.
class DrawingFont {
 public:
  DrawingFont(const FontEntry& font, double size);
  // In pixels, not rounded.
  double Width(std::string_view text) const;
  double CapitalHeight() const;

 private:
  friend class Drawing;
  std::shared_ptr<void> scaled_;
};

// An antialiased surface for pages and pictures: places are real, and a pixel reaches from one whole number
// to the next. y grows downwards. White at first.
class Drawing {
 public:
  // Null when the host refuses it or a side is below 1.
  static std::unique_ptr<Drawing> Create(int width, int height);
  ~Drawing();
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;

  // 0 to 1 each.
  void SetColour(double red, double green, double blue);
  void Fill(double x, double y, double width, double height, double corner_radius = 0);
  // The line runs along the middle of the edge.
  void Outline(double x, double y, double width, double height, double line_width, bool dashed = false,
               double corner_radius = 0);
  void Line(double from_x, double from_y, double to_x, double to_y, double line_width);
  void Text(const DrawingFont& font, double x, double base_line, std::string_view text);
  void Picture(const Bitmap& picture, double x, double y, double width, double height);

  // Until the next call nothing outside is drawn on.
  void SetClip(double x, double y, double width, double height);
  void ClearClip();

  // A copy of what has been drawn, opaque. Null when the host refuses the bitmap.
  std::unique_ptr<Bitmap> ToBitmap() const;

 private:
  Drawing() = default;
  struct Surface;
  std::unique_ptr<Surface> surface_;
};

}  // namespace host
