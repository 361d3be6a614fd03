#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "rules/search/projector_search.h"
#include "windows/search/search_drawing.h"

namespace halvo {

// The results in their groups. The column of names stays in place while the others scroll below it.
class ResultListPane final : public MarkedPane {
 public:
  explicit ResultListPane(const ProjectorSearch& search) : search_(search) {}
  host::Size MinSize() override { return {ScalePx(320), ScalePx(220)}; }
  bool Input(const host::InputEvent& event) override;
  std::optional<host::Cursor> CursorAt(int x, int y) override;
  void RevealSelected();

 private:
  struct Column {
    int x = 0, width = 0;  // x as if nothing were scrolled
  };

  void DrawPane(host::Canvas& canvas) override;
  void DrawOverScrollBars(host::Canvas& canvas) override;
  void LayOut();
  int WidthOf(size_t column) const;
  void DrawCell(host::Canvas& canvas, const host::Font& font, size_t column, int centre_y,
                std::string_view text, host::Rgb8 ink) const;
  void DrawHeader(host::Canvas& canvas);
  void DrawGroup(host::Canvas& canvas, const ResultListItem& item, const Box& box);
  void DrawProjector(host::Canvas& canvas, const ResultListItem& item, const Box& box);
  void DrawCells(host::Canvas& canvas, const ResultListItem& item, const Box& box) const;
  std::string SortArrowLabel(std::string_view label, int32_t column) const;

  // The column whose right border is there; -1 for none.
  int BorderAt(int x, int y) const;
  int DragColumnWidth(int column, const host::InputEvent& press);

  const ProjectorSearch& search_;

  // As last drawn.
  int header_height_ = 0;
  int usable_width_ = 0;  // beside the scroll bar
  int name_x_ = 0, name_width_ = 0;
  int first_column_x_ = 0;  // what scrolls begins here
  std::vector<Column> columns_;

  int resized_column_ = -1;
  int resized_width_ = 0;
};

}  // namespace halvo
