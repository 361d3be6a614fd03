/*
 * Lays a table out as a head strip, a strip for each row and one for each legend text.
 * PlaceColumns fixes the columns once from all rows; head and rows are then drawn to those places,
 * so measuring and drawing must agree on size, bold and indent. Row strips also carry the shared
 * head, and keeps_next ties a strip to the one after it. Within a strip, y grows downwards from
 * its upper edge.
 */
#include "rules/report/table_strips.h"

#include <algorithm>
#include <cmath>

#include "rules/report/render_frames.h"
#include "rules/report/report_text.h"

namespace halvo {
namespace {

constexpr PagePen::Style kHead{7, true, page_colour::kQuiet};
constexpr PagePen::Style kBody{7.5, false, page_colour::kInk};
constexpr double kGutter = 9;  // between columns
constexpr double kIndent = 9;  // of a machine below its rig
constexpr double kLine = 9.5;
constexpr double kPadding = 3.5;  // above and below a row's text
// Limits a row to 2 * 3.5 + 12 * 9.5 = 121 points. CellLines drops the lines beyond and marks the
// cut with an ellipsis.
constexpr std::size_t kMaxLines = 12;
constexpr std::ptrdiff_t kKeptRows = 15;  // a table or a rig of so few rows isn't torn apart

struct ColumnPlace {
  double x = 0;
  double width = 0;
};

// Widths for columns of texts. When there isn't room for all, the long ones wrap.
void ShareRoom(double room, std::vector<double*> needed) {
  // Only the pointers are sorted; the widths stay in the order of their columns. Going from the
  // shortest up, what one column leaves of its equal share passes to the longer ones.
  std::ranges::sort(needed, {}, [](const double* width) { return *width; });
  double wanted = 0;
  for (const double* const width : needed) wanted += *width;
  const double growth = wanted > 0 ? std::max(room / wanted, 1.0) : 1;
  // With a room of 100, needs of 10, 30 and 120 meet shares of 33.3, 45 and 60 and become 10, 30
  // and 60. Needs of 20 and 30 grow twofold instead, to 40 and 60.
  for (std::size_t i = 0; i < needed.size(); ++i) {
    *needed[i] = std::min(*needed[i] * growth, room / static_cast<double>(needed.size() - i));
    room -= *needed[i];
  }
}

// Figures get the width that they need, texts share what is left.
std::vector<ColumnPlace> PlaceColumns(const ReportTable& table) {
  const std::size_t count = table.columns.size();
  std::vector<double> needed(count);
  for (std::size_t i = 0; i < count; ++i) {
    needed[i] = MeasureTextWidth(table.columns[i].head, true, kHead.size);
    for (const TableRow& row : table.rows) {
      if (row.kind == TableRow::kNote || i >= row.cells.size()) continue;
      const double indent = i == 0 && row.kind == TableRow::kMachine ? kIndent : 0;
      const bool bold = row.kind == TableRow::kTotal;
      // A little more than measured, so that rounding can't make the widest text wrap in its own
      // column.
      needed[i] = std::max(needed[i], indent + MeasureTextWidth(row.cells[i].text, bold, kBody.size) + 0.01);
    }
  }
  // A heading over several columns widens them when it must.
  for (std::size_t i = 0; i < count;) {
    std::size_t end = i + 1;
    while (end < count && !table.columns[i].group.empty() &&
           table.columns[end].group == table.columns[i].group) {
      ++end;
    }
    double width = static_cast<double>(end - i - 1) * kGutter;
    for (std::size_t k = i; k < end; ++k) width += needed[k];
    // A group text 100 wide over two columns of 30 finds 30 + 9 + 30 = 69, so each column gets
    // 15.5 more. For a column without a group this is never positive.
    const double missing = MeasureTextWidth(table.columns[i].group, true, kHead.size) - width;
    for (std::size_t k = i; k < end && missing > 0; ++k) needed[k] += missing / static_cast<double>(end - i);
    i = end;
  }

  const double room = kContentWidth - static_cast<double>(count - 1) * kGutter;
  double texts = 0, figures = 0;
  for (std::size_t i = 0; i < count; ++i) (table.columns[i].is_text ? texts : figures) += needed[i];
  // When the figures leave too little, everything becomes narrower and wraps.
  const double for_texts = std::max(room - figures, std::min(texts, room * 0.25));
  // Texts keep a quarter of the room, or their need if that is less. With 500 of room, 450 of
  // figures and 200 of texts, the texts get 125 and the figures shrink to 375 / 450 of their
  // width. Figures never grow; spare room goes to the texts.
  const double figure_scale = figures > 0 ? std::min((room - for_texts) / figures, 1.0) : 1;
  std::vector<double*> text_widths;
  for (std::size_t i = 0; i < count; ++i) {
    if (table.columns[i].is_text) {
      text_widths.push_back(&needed[i]);
    } else {
      needed[i] *= figure_scale;
    }
  }
  ShareRoom(for_texts, text_widths);
  std::vector<ColumnPlace> places(count);
  double x = 0;
  for (std::size_t i = 0; i < count; ++i) {
    places[i] = {x, needed[i]};
    x += places[i].width + kGutter;
  }
  return places;
}

std::vector<std::string> CellLines(const std::string& text, bool bold, double width) {
  std::vector<std::string> lines = RbWrap(text, bold, kBody.size, width + 0.001);
  if (lines.size() > kMaxLines) {
    lines.resize(kMaxLines);
    lines.back() += "\u2026";
  }
  return lines;
}

Strip HeadStrip(const ReportTable& table, const std::vector<ColumnPlace>& places) {
  Strip strip;
  PagePen pen(strip.items);
  const bool has_groups = std::any_of(table.columns.begin(), table.columns.end(),
                                      [](const TableColumn& column) { return !column.group.empty(); });
  // With groups, the heads move down to leave room for the group's text at 9 and its line at 12.5.
  const double base_line = has_groups ? 21 : 9;
  for (std::size_t i = 0; i < places.size(); ++i) {
    const TableColumn& column = table.columns[i];
    const double right = places[i].x + places[i].width;
    // PlaceColumns asked for the full width of each head, so one is shortened only where the
    // columns had to become narrower.
    const std::string head = FitText(column.head, true, kHead.size, places[i].width + 0.001);
    if (column.is_text) {
      pen.Text(places[i].x, base_line, head, kHead);
    } else {
      pen.TextToRight(right, base_line, head, kHead);
    }
    // A group is drawn once, from its first column, with its text set to the right edge of its
    // last one.
    if (column.group.empty() || (i > 0 && table.columns[i - 1].group == column.group)) continue;
    std::size_t last = i;
    while (last + 1 < places.size() && table.columns[last + 1].group == column.group) ++last;
    const double end = places[last].x + places[last].width;
    pen.TextToRight(end, 9, FitText(column.group, true, kHead.size, end - places[i].x + 0.001), kHead);
    pen.Line(places[i].x, 12.5, end - places[i].x, page_colour::kHairline);
  }
  strip.height = base_line + 5;
  pen.Line(0, strip.height, kContentWidth, page_colour::kInk, 0.8);
  strip.keeps_next = true;
  return strip;
}

Strip NoteStrip(const std::string& text) {
  constexpr PagePen::Style kNote{7, false, page_colour::kQuiet};
  Strip strip;
  PagePen pen(strip.items);
  double base_line = 7.5;
  for (std::string& line : RbWrap(text, false, kNote.size, kContentWidth - kIndent)) {
    pen.Text(kIndent, base_line, std::move(line), kNote);
    base_line += kLine;
  }
  strip.height = base_line - 3;
  pen.Line(0, strip.height, kContentWidth, page_colour::kHairline);
  return strip;
}

// The machines of a rig stay together, unless they are more than fit beside other things on a page.
bool StaysWithNextMachine(const ReportTable& table, std::size_t row) {
  const auto is_machine = [](const TableRow& each) { return each.kind == TableRow::kMachine; };
  const auto next = table.rows.begin() + static_cast<std::ptrdiff_t>(row) + 1;
  if (next == table.rows.end() || !is_machine(*next)) return false;
  // The first machine stays with the rig's own line in any case.
  if (!is_machine(table.rows[row])) return true;
  // Finds the first machine of the run around this row by walking back, then the run's end. A run
  // of 15 stays whole; one of 16 may break after any of its machines. A note between machines ends
  // a run.
  const auto first = std::find_if_not(std::make_reverse_iterator(next), table.rows.rend(), is_machine).base();
  return std::find_if_not(next, table.rows.end(), is_machine) - first <= kKeptRows;
}

Strip RowStrip(const ReportTable& table, const TableRow& row, const std::vector<ColumnPlace>& places) {
  Strip strip;
  PagePen pen(strip.items);
  const bool is_total = row.kind == TableRow::kTotal;
  const bool is_machine = row.kind == TableRow::kMachine;
  std::size_t most_lines = 1;
  // A row may have fewer cells than the table has columns; the rest stays blank.
  for (std::size_t i = 0; i < places.size() && i < row.cells.size(); ++i) {
    const TableCell& cell = row.cells[i];
    const double indent = i == 0 && is_machine ? kIndent : 0;
    const PagePen::Style style{kBody.size, is_total, cell.alert ? page_colour::kAlert : page_colour::kInk};
    std::vector<std::string> lines = CellLines(cell.text, is_total, places[i].width - indent);
    most_lines = std::max(most_lines, lines.size());
    double base_line = kPadding + 7;
    for (std::string& line : lines) {
      if (table.columns[i].is_text) {
        pen.Text(places[i].x + indent, base_line, std::move(line), style);
      } else {
        pen.TextToRight(places[i].x + places[i].width, base_line, std::move(line), style);
      }
      base_line += kLine;
    }
  }
  strip.height = 2 * kPadding + static_cast<double>(most_lines) * kLine;
  if (is_total) pen.Line(0, 0, kContentWidth, page_colour::kInk, 0.8);
  return strip;
}

}  // namespace

std::vector<Strip> TableStrips(const ReportTable& table) {
  const std::vector<ColumnPlace> places = PlaceColumns(table);
  // The rows share this one head, so it is laid out once, however long the table is.
  const auto head = std::make_shared<const Strip>(HeadStrip(table, places));
  std::vector<Strip> strips = {*head};
  if (table.rows.empty()) {
    strips.push_back(NoteStrip("There is nothing of this kind in the scene."));
  }
  for (std::size_t i = 0; i < table.rows.size(); ++i) {
    const TableRow& row = table.rows[i];
    const TableRow::Kind next = i + 1 < table.rows.size() ? table.rows[i + 1].kind : TableRow::kPlain;
    // A note must have a cell: at(0) throws when there is none.
    Strip strip =
        row.kind == TableRow::kNote ? NoteStrip(row.cells.at(0).text) : RowStrip(table, row, places);
    // What speaks of the row above stays with it.
    const bool belongs_to_next = next == TableRow::kNote || next == TableRow::kTotal;
    // In a table of up to 15 rows each row but the last is tied to the next, so the whole table
    // holds together.
    strip.keeps_next = belongs_to_next || StaysWithNextMachine(table, i) ||
                       (std::ssize(table.rows) <= kKeptRows && i + 1 < table.rows.size());
    // No line goes below a row whose follower is a note or a total: the note closes with its own
    // line, and the total draws a heavier one at its top.
    if (!belongs_to_next && row.kind != TableRow::kNote && row.kind != TableRow::kTotal) {
      PagePen(strip.items).Line(0, strip.height, kContentWidth, page_colour::kHairline);
    }
    strip.head = head;
    strips.push_back(std::move(strip));
  }
  for (const std::string& text : table.legend) {
    constexpr PagePen::Style kLegend{7, false, page_colour::kQuiet};
    // There is a strip to mark in any case, as the head comes first. This ties the first legend
    // text to the end of the table and each further one to the text before it.
    strips.back().keeps_next = true;
    Strip strip{.gap = 4};
    double base_line = 7;
    for (std::string& line : RbWrap(text, false, kLegend.size, kContentWidth)) {
      PagePen(strip.items).Text(0, base_line, std::move(line), kLegend);
      base_line += kLine;
    }
    strip.height = base_line - 7;
    strips.push_back(std::move(strip));
  }
  return strips;
}

}  // namespace halvo
