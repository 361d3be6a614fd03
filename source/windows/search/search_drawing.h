// Shapes that several panes of the search window draw.
#pragma once

#include <string_view>

#include "windows/panes/list_user_area.h"

namespace halvo {

void DrawCross(host::Canvas& canvas, host::Point centre, int reach, host::Rgb8 colour);
// To the right from x, and downwards around x.
void DrawArrowRight(host::Canvas& canvas, int x, int centre_y, int length, host::Rgb8 colour);
void DrawArrowDown(host::Canvas& canvas, int centre_x, int centre_y, int length, host::Rgb8 colour);

// A range of throw ratios as a part of a scale.
struct ThrowBar {
  double scale_min = 0, scale_max = 0;
  double low = 0, high = 0;
};
void DrawThrowBar(host::Canvas& canvas, const Box& box, const ThrowBar& bar, const ListColours& colours,
                  bool selected = false);

// A pane that shows where the edge of its neighbour is being dragged to.
class MarkedPane : public SearchPane {
 public:
  static constexpr int kNoMarker = -1;
  void ShowMarker(int x);

 protected:
  void DrawMarker(host::Canvas& canvas) const;

 private:
  int marker_x_ = kNoMarker;
};

}  // namespace halvo
