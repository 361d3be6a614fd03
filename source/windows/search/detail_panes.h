// What the search window shows of the selected projector, beside the results.
#pragma once

#include <vector>

#include "rules/search/spec_detail.h"
#include "windows/search/search_drawing.h"
#include "windows/search/search_gadgets.h"

namespace halvo {

class SpecificationsBand final : public SearchPane {
 public:
  host::Size MinSize() override;

 private:
  void DrawPane(host::Canvas& canvas) override;
};

// Its left and right edges can be dragged. Widths are real pixels; 0 is the pane's own choice.
class SpecDetailPane final : public MarkedPane {
 public:
  host::Size MinSize() override;
  bool Input(const host::InputEvent& event) override;
  std::optional<host::Cursor> CursorAt(int x, int y) override;

  void Show(std::vector<SpecDetailRow> rows, bool from_top);
  void SetOwnWidth(int width) { own_width_ = width; }

 private:
  void DrawPane(host::Canvas& canvas) override;
  void DrawOverScrollBars(host::Canvas& canvas) override;
  void DrawRow(host::Canvas& canvas, const SpecDetailRow& row, int top, int width) const;
  std::optional<DetailEdge> EdgeAt(int x) const;
  void DragEdge(DetailEdge edge, const host::InputEvent& press);

  std::vector<SpecDetailRow> rows_;
  int own_width_ = 0;
};

class LensListPane final : public MarkedPane {
 public:
  host::Size MinSize() override;

  void Show(LensPaneContent content, bool from_top);
  void SetOwnWidth(int width) { own_width_ = width; }

 private:
  void DrawPane(host::Canvas& canvas) override;
  void DrawOverScrollBars(host::Canvas& canvas) override;
  void LayOut(int width);
  void DrawHeader(host::Canvas& canvas, int width, int row_height);
  void DrawLensRow(host::Canvas& canvas, const SearchLensRow& row, int index, const Box& box);
  void DrawLensLoss(host::Canvas& canvas, const SearchLensRow& row, int centre_y) const;

  LensPaneContent content_;
  int own_width_ = 0;

  // As last drawn.
  int bar_x_ = 0, bar_width_ = 0;
  int range_right_ = 0;
  int loss_x_ = 0, loss_width_ = 0;  // no width: the column is hidden
};

}  // namespace halvo
