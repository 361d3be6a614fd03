#pragma once

namespace halvo {

// Of a view or a picture: pixels from the top left, y downwards.
struct PixelRect {
  double left = 0;
  double top = 0;
  double right = 0;
  double bottom = 0;

  double Width() const { return right - left; }
  double Height() const { return bottom - top; }
  friend bool operator==(const PixelRect&, const PixelRect&) = default;
};

}  // namespace halvo
