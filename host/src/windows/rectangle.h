/*
 * A rectangle of whole pixels, with the arithmetic that layout, drawing and hit tests share; its
 * right and bottom edges lie outside it, so two that touch never both contain a point.
 */
#pragma once

#include <algorithm>
#include <cmath>

#include "host/pixels.h"

namespace host {

struct Rectangle {
  int x = 0, y = 0, width = 0, height = 0;

  int Right() const { return x + width; }  // exclusive, as Bottom
  int Bottom() const { return y + height; }
  bool IsEmpty() const { return width < 1 || height < 1; }
  bool Contains(Point place) const {
    return place.x >= x && place.x < Right() && place.y >= y && place.y < Bottom();
  }
  // A point by its shares of the width and the height.
  Point At(double across, double down) const {
    return {x + static_cast<int>(std::lround(across * width)),
            y + static_cast<int>(std::lround(down * height))};
  }
  // Negative distances widen it. Taking off more than there is gives 0, never a negative size.
  Rectangle Inside(int left, int top, int right, int bottom) const {
    return {x + left, y + top, std::max(width - left - right, 0), std::max(height - top - bottom, 0)};
  }
  Rectangle Common(const Rectangle& other) const {
    // Without an overlap a size is 0, so IsEmpty tells.
    const int left = std::max(x, other.x), top = std::max(y, other.y);
    return {left, top, std::max(std::min(Right(), other.Right()) - left, 0),
            std::max(std::min(Bottom(), other.Bottom()) - top, 0)};
  }
  friend bool operator==(const Rectangle&, const Rectangle&) = default;
};

}  // namespace host
