// The pinned projectors side by side.
#pragma once

#include "rules/search/compare_rows.h"
#include "windows/search/search_drawing.h"

namespace halvo {

class CompareHeaderPane final : public SearchPane {
 public:
  host::Size MinSize() override;
  void Show(bool differences_only);

 private:
  void DrawPane(host::Canvas& canvas) override;

  // Decides the pill's colours only; set by Show, not by the click on the pill.
  bool differences_only_ = false;
};

// Names stay above their columns, labels beside their rows.
class CompareTablePane final : public SearchPane {
 public:
  host::Size MinSize() override { return {ScalePx(420), ScalePx(200)}; }
  void SetCompareRows(CompareTable table);

 private:
  void DrawPane(host::Canvas& canvas) override;
  void DrawOverScrollBars(host::Canvas& canvas) override;
  // Adds no click zones, unlike DrawModel.
  void DrawCompareCell(host::Canvas& canvas, const CompareCell& cell, const Box& box) const;
  void DrawLabels(host::Canvas& canvas, int header_height);
  void DrawModel(host::Canvas& canvas, const CompareModelHeader& model, const Box& box);

  // Each row needs at least as many cells as there are models, in the same order, since DrawPane
  // finds both by the model's index.
  CompareTable table_;
};

}  // namespace halvo
