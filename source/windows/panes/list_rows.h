// The plain list: a header and rows with a text on the left and another on the right.
#pragma once

#include <string_view>

#include "host/user_area.h"
#include "windows/panes/list_colours.h"
#include "windows/panes/pane_drawing.h"

namespace halvo {

int ListHeaderHeight();
int ListRowHeight();

// How many rows a list may show at once in its window.
int VisibleListRows(const host::UserArea& area);

struct ListRow {
  int index = 0;
  std::string_view text;
  std::string_view right_text = {};
  bool selected = false;
};
void DrawListRow(host::Canvas& canvas, const ListColours& colours, const Box& box, const ListRow& row);
void DrawListHeader(host::Canvas& canvas, const ListColours& colours, int width, std::string_view title,
                    std::string_view right_text = {});

}  // namespace halvo
