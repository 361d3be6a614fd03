/*
 * Lays out and draws the list of a brand's series and the list of the models in the chosen series.
 * Both share one row routine, which asks the concrete list for its count and entries, paints the
 * rows in sight and registers a zone for each, whose action and value tell the panel what was
 * pressed. The rows and the selection are not owned here: the panel changes them and then asks for
 * a redraw.
 */
#include "windows/configuration/model_lists.h"

#include <algorithm>
#include <string>

namespace halvo {

// Keeps room for three rows even when the list is empty, and for 16 at most: 40 entries with 10
// visible rows give a height of 10 rows.
int ModelBrowserList::HeightForRows() const {
  constexpr int kFewest = 3, kMost = 16;
  const int rows = std::clamp(std::min(Count(), VisibleListRows(*this)), kFewest, kMost);
  return ListHeaderHeight() + rows * ListRowHeight();
}

int ModelBrowserList::DrawRows(host::Canvas& canvas) {
  const int header = ListHeaderHeight(), row_height = ListRowHeight();
  FillBox(canvas, {0, 0, Width(), Height()}, Colours().base);
  SetContent({0, header + Count() * row_height}, header);
  // Comes before the rows in sight are worked out, so that a scroll position changed by it already
  // counts for this drawing.
  RevealPendingRow(row_height);

  const int width = Width() - ScrollBarRoom();
  const auto [first, end] = RowsInSight(row_height, Count());
  for (int i = first; i < end; ++i) {
    Entry entry = EntryAt(i);
    entry.row.index = i;
    // Set on the local copy, because the row refers to the string inside this very entry and must
    // not outlive or leave it.
    entry.row.right_text = entry.right_text;
    const int top = header + i * row_height - ScrollY(), bottom = top + row_height;
    DrawListRow(canvas, Colours(), {0, top, width, row_height}, entry.row);
    // A row partly under the header gets a zone for its visible part alone: with a header of 20, a
    // top of 10 and a bottom of 34, the zone starts at 20 and is 14 high.
    const int seen = std::max(top, header);
    AddZone({{0, seen, width, bottom - seen}, entry.action, entry.value});
  }
  return width;
}

void SeriesListArea::DrawPane(host::Canvas& canvas) {
  DrawRows(canvas);
  // Drawn after the rows, so that it covers the one that is scrolled halfway beneath it.
  DrawListHeader(canvas, Colours(), Width(), "SERIES",
                 Count() == 0 ? "" : std::to_string(CountSeriesGroups(rows_.list)));
  FillBox(canvas, {Width() - 1, 0, 1, Height()}, Colours().rule);
}

ModelBrowserList::Entry SeriesListArea::EntryAt(int index) const {
  const ModelGroup& group = rows_.list.groups[static_cast<size_t>(index)];
  return {.row = {.text = group.short_label, .selected = index == rows_.selected_group},
          .action = model_list_action::kSeries,
          .value = index,
          .right_text = std::to_string(group.items.size())};
}

host::Size ModelListArea::MinSize() {
  // Count() reads models_, so the group has to be looked up before the height is asked for.
  models_ = GroupModelIndices(rows_.list, rows_.selected_group);
  return {ScalePx(170), HeightForRows()};
}

void ModelListArea::DrawPane(host::Canvas& canvas) {
  models_ = GroupModelIndices(rows_.list, rows_.selected_group);
  const int width = DrawRows(canvas), header = ListHeaderHeight();
  if (models_.empty()) {
    const char* text = rows_.list.models.empty() ? "No model in this brand." : "No model in this group.";
    DrawTextAround(canvas, host::FontId::kBody, width / 2, (Height() + header) / 2, text,
                   Colours().ink_muted);
  }
  DrawListHeader(canvas, Colours(), Width(), "MODEL", std::to_string(Count()));
}

ModelBrowserList::Entry ModelListArea::EntryAt(int index) const {
  const ModelEntry& model = rows_.list.models[static_cast<size_t>(models_[static_cast<size_t>(index)])];
  // A model without an id is never marked, even while the selection is 0 too.
  return {.row = {.text = model.name, .selected = model.ref != 0 && model.ref == rows_.selected_model},
          .action = model_list_action::kModel,
          .value = model.ref};
}

}  // namespace halvo
