/*
 * Paints the list and, in the same pass, lays down the zones by which the input methods recognise
 * what is under the pointer. DrawPane measures first, because the cells, the names and the zones
 * take their places from `metrics_`. Rows then run down from the heading, less the scroll
 * position, the same walk that RowAt makes to find a row. The marks of a drag are drawn over them,
 * and the heads go on last. Drawing reads the drag and the hovered cell but changes neither.
 */
#include <algorithm>

#include "windows/manager/manager_rows_area.h"

namespace halvo {
namespace {

struct ColumnStyle {
  const char* head;
  int width, room;  // the room includes a gap before the next column
};
// In the order of `Column`, whose values index this table and the arrays in Metrics. The sizes are
// unscaled.
constexpr ColumnStyle kColumnStyles[] = {{"CAM", 24, 24}, {"LK", 20, 20}, {"SO", 24, 24},
                                         {"A", 22, 22},   {"L", 22, 22},  {"COL", 26, 28},
                                         {"TG", 22, 22},  {"SZ", 22, 22}, {"BK", 22, 22}};
constexpr int kGlyph = 11, kIndent = 12, kLeftMargin = 10;

// Built from strips one pixel thick, two pixels shorter at each step. Size 9 gives 5 strips of 9,
// 7, 5, 3 and 1. Folded, they stand upright and shrink to the right, so the tip points right;
// open, they lie flat and the tip points down.
void DrawFoldTriangle(host::Canvas& canvas, host::Point centre, int size, bool collapsed, host::Rgb8 colour) {
  const int depth = (size + 1) / 2;
  for (int step = 0; step < depth; ++step) {
    const int along = step - size / 2, across = step - depth / 2, length = size - 2 * step;
    FillBox(canvas,
            collapsed ? Box{centre.x + across, centre.y + along, 1, length}
                      : Box{centre.x + along, centre.y + across, length, 1},
            colour);
  }
}

}  // namespace

void ManagerRowsArea::Measure() {
  Metrics& m = metrics_;
  m.heading = ScalePx(16);
  m.projector_height = std::max(host::FontHeight(host::FontId::kPlain) + ScalePx(2), ScalePx(18));
  m.group_height = std::max(host::FontHeight(host::FontId::kTitle) + ScalePx(2), ScalePx(18));
  int height = m.heading + ScalePx(4);
  for (const ManagerRow& row : rows_) height += RowHeight(row);
  // Set before ScrollBarRoom is asked below, so that the answer can take the present height into
  // account.
  SetContent({Width(), height}, m.heading);

  m.width = Width() - ScrollBarRoom();
  // The columns are placed from the right edge inwards, and the name gets what is left. Unscaled,
  // with a width of 420, x starts at 410, banking lands at 388 and the camera at 204. The name
  // then starts at 22 and is 204 - 22 - 6 = 176 wide.
  int x = m.width - ScalePx(10);
  for (int i = kColumns - 1; i >= 0; --i) {
    x -= ScalePx(kColumnStyles[i].room);
    m.column_x[i] = x;
    m.column_width[i] = ScalePx(kColumnStyles[i].width);
  }
  m.name_x = ScalePx(kLeftMargin) + ScalePx(kIndent);
  // The name keeps 30 scaled pixels even where the columns leave less.
  m.name_width = std::max(ScalePx(30), x - m.name_x - ScalePx(6));
}

Box ManagerRowsArea::Cell(Column column, const Box& row) const {
  const auto i = static_cast<std::size_t>(column);
  // Only y and the height come from the row; x is that of the column. So the band of the heads can
  // be passed as well.
  return {metrics_.column_x[i], row.y, metrics_.column_width[i], row.height};
}

host::Point ManagerRowsArea::CentreOf(Column column, const Box& row) const {
  const Box cell = Cell(column, row);
  return {cell.x + cell.width / 2, cell.y + cell.height / 2};
}

// What has scrolled below the column heads can't be clicked there.
void ManagerRowsArea::AddRowZone(const Box& box, ManagerActionCode action, int row) {
  // With a heading of 16, a box from 6 to 24 gets a zone from 16 to 24. DrawPane skips rows that
  // end at or above the heading, so some height is left.
  const int top = std::max(box.y, metrics_.heading);
  AddZone({.box = {box.x, top, box.width, box.Bottom() - top},
           .action = static_cast<int32_t>(action),
           .value = row});
}

void ManagerRowsArea::DrawPane(host::Canvas& canvas) {
  Measure();
  FillBox(canvas, {0, 0, Width(), Height()}, Colours().base);
  if (rows_.empty()) {
    DrawTextAround(canvas, host::FontId::kPlain, Width() / 2, (Height() + metrics_.heading) / 2,
                   "No projector in this scene.", Colours().ink_muted);
    return DrawHeads(canvas);
  }

  int y = metrics_.heading - ScrollY();
  std::optional<int> first_ungrouped_y;
  for (int i = 0; IsRow(i); ++i) {
    const ManagerRow& row = rows_[static_cast<std::size_t>(i)];
    // The upper edge of the rows outside groups, where the line for a drop out of all groups goes.
    if (!row.is_group_header && !row.in_group && !first_ungrouped_y) first_ungrouped_y = y;
    const Box box{0, y, metrics_.width, RowHeight(row)};
    // Rows out of sight get neither drawing nor zones, but the loop goes on, as `y` must end below
    // the last row.
    if (box.y < Height() && box.Bottom() > metrics_.heading) {
      row.is_group_header ? DrawGroupRow(canvas, i, box) : DrawProjectorRow(canvas, i, box);
    }
    y = box.Bottom();
  }
  if (drag_ && drag_->started) {
    // Without ungrouped rows the line goes below the last row, where `y` now stands.
    DrawDropLine(canvas, first_ungrouped_y.value_or(y));
    DrawDragLabel(canvas);
  }
  DrawHeads(canvas);  // over rows that are scrolled half out of sight
}

void ManagerRowsArea::DrawHeads(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  const int height = metrics_.heading;
  FillBox(canvas, {0, 0, Width(), height}, colours.header_band);
  FillBox(canvas, {0, height - 1, Width(), 1}, colours.rule);

  const host::Font font = host::FontId::kCaption;
  // One pixel short of the heading, so that the rule stays outside. It stands in for a row in Cell
  // and CentreOf.
  const Box band{0, 0, Width(), height - 1};
  DrawTextFrom(canvas, font, metrics_.name_x, band.height / 2, "PROJECTOR", colours.ink_muted);
  for (int i = 0; i < kColumns; ++i) {
    const host::Point centre = CentreOf(static_cast<Column>(i), band);
    DrawTextAround(canvas, font, centre.x, centre.y, kColumnStyles[i].head, colours.ink_muted);
  }
  // Between the switches and what is dragged.
  FillBox(canvas, {Cell(Column::kTarget, band).x - ScalePx(2), ScalePx(3), 1, height - ScalePx(7)},
          colours.rule);
}

void ManagerRowsArea::DrawGroupRow(host::Canvas& canvas, int index, const Box& box) {
  const ListColours& colours = Colours();
  const ManagerRow& row = rows_[static_cast<std::size_t>(index)];
  // `drop_group` is also set from a member row, so the header lights up while the pointer is over
  // its members.
  const bool is_target = drag_ && drag_->drop_valid && drag_->drop_group == row.name;
  const host::Rgb8 background =
      is_target ? Mix(colours.haze, pane_colour::kAccentBright, 0.35) : colours.haze;
  FillBox(canvas, box, background);
  FillBox(canvas, {0, box.Bottom() - 1, box.width, 1}, colours.rule);
  if (is_target) DrawRoundedFrame(canvas, box, colours.accent);

  const int triangle = ScalePx(9), name_x = metrics_.name_x;
  DrawFoldTriangle(canvas, {ScalePx(kLeftMargin) + ScalePx(2), box.y + box.height / 2}, triangle,
                   row.collapsed, colours.ink_body);
  AddRowZone({0, box.y, name_x, box.height}, ManagerActionCode::kFoldGroup, index);

  if (IsRenamed(row)) {
    DrawField(canvas, {name_x, box.y, metrics_.name_width, box.height});
  } else {
    const int centre_y = box.y + box.height / 2;
    // The 30 scaled pixels held back are for the count, which follows where the name ends.
    const int end = DrawTextFrom(canvas, host::FontId::kTitle, name_x, centre_y, row.name, colours.ink,
                                 metrics_.name_width - ScalePx(30));
    DrawTextFrom(canvas, host::FontId::kCaption, end + ScalePx(6), centre_y, std::to_string(row.member_count),
                 is_target ? colours.ink : colours.ink_muted);
    AddRowZone({name_x, box.y, metrics_.name_width, box.height}, ManagerActionCode::kSelect, index);
  }

  // A flat bar where only some of the members are on.
  const int size = ScalePx(kGlyph);
  const auto draw_bar = [&](host::Point centre) {
    // Size 11 gives 8 * 11 / 13 = 6, a bar 6 wide and 1 high; size 22 gives 13 by 2.
    const int width = std::max(6, 8 * size / 13);
    FillBox(canvas, {centre.x - width / 2, centre.y, width, std::max(1, size / 8)}, colours.ink_muted);
  };
  const host::Point active = CentreOf(Column::kActive, box), lamp = CentreOf(Column::kLamp, box);
  if (row.switches.active == ManagerTriState::kAll) DrawCheckMark(canvas, active, size, colours.green);
  if (row.switches.active == ManagerTriState::kMixed) draw_bar(active);
  if (row.switches.lamp == ManagerTriState::kAll) DrawLampGlyph(canvas, lamp, size, colours.ink);
  if (row.switches.lamp == ManagerTriState::kMixed) draw_bar(lamp);
  // Added whatever the state: a switch that is off for the whole group draws nothing but must
  // still take a press.
  AddRowZone(Cell(Column::kActive, box), ManagerActionCode::kActive, index);
  AddRowZone(Cell(Column::kLamp, box), ManagerActionCode::kLamp, index);
}

void ManagerRowsArea::DrawProjectorRow(host::Canvas& canvas, int index, const Box& box) {
  const ListColours& colours = Colours();
  const ManagerRow& row = rows_[static_cast<std::size_t>(index)];
  const host::Rgb8 background = row.selected ? colours.select_wash : colours.base;
  FillBox(canvas, box, background);
  FillBox(canvas, {0, box.Bottom() - 1, box.width, 1}, Mix(colours.base, colours.ink, 0.07));
  if (row.state.solo) {
    FillBox(canvas, {0, box.y, ScalePx(2), box.height - 1}, colours.solo);
  }
  if (row.in_group) {
    const int tree_x = ScalePx(kLeftMargin) + ScalePx(2);
    // In the last member the stem stops at the middle, where the branch leaves, and so makes a
    // corner.
    FillBox(canvas, {tree_x, box.y, 1, row.last_in_group ? box.height / 2 : box.height}, colours.rule);
    FillBox(canvas, {tree_x, box.y + box.height / 2, ScalePx(6), 1}, colours.rule);
  }

  const int indent = row.in_group ? ScalePx(kIndent) : 0;
  // The indent is taken off the width too, so the right edge is the same with or without a group.
  const Box name{metrics_.name_x + indent, box.y, metrics_.name_width - indent, box.height};
  if (IsRenamed(row)) {
    DrawField(canvas, name);
  } else {
    DrawName(canvas, row, name);
    // The zone starts at 0, so the x of the camera cell serves as its width. A row under edit
    // doesn't get it.
    AddRowZone({0, box.y, Cell(Column::kCamera, box).x, box.height}, ManagerActionCode::kSelect, index);
  }
  DrawCells(canvas, index, box, background);
}

void ManagerRowsArea::DrawField(host::Canvas& canvas, const Box& row) {
  const ListColours& colours = Colours();
  // Ends 2 scaled pixels above the lower edge of the row, so the frame keeps clear of the rule
  // there.
  const Box box{row.x, row.y + ScalePx(1), row.width, row.height - ScalePx(3)};
  FillBox(canvas, box, colours.band);
  DrawRoundedFrame(canvas, box, colours.accent);
  field_.Draw(canvas, box,
              {.font = host::FontId::kPlain,
               .text = colours.ink_strong,
               .selection = pane_colour::kAccentBright,
               .selected_text = {255, 255, 255},
               .margin = 3});
}

void ManagerRowsArea::DrawName(host::Canvas& canvas, const ManagerRow& row, const Box& box) {
  const ListColours& colours = Colours();
  const int centre_y = box.y + box.height / 2;
  const int end = DrawTextFrom(canvas, host::FontId::kPlain, box.x, centre_y, row.name,
                               row.state.active ? colours.ink_strong : colours.ink_muted, box.width);
  const int room = box.Right() - end;
  // The detail is left out where it would hardly fit: unscaled, a name that takes 160 of 176
  // pixels leaves 16, which is too little. Otherwise it is cut to the room.
  if (room <= ScalePx(24)) return;
  DrawTextFrom(canvas, host::FontId::kPlain, end, centre_y, row.detail, colours.ink_muted, room);
}

void ManagerRowsArea::DrawCells(host::Canvas& canvas, int index, const Box& box, host::Rgb8 background) {
  using enum ManagerActionCode;
  const ListColours& colours = Colours();
  const ManagerRow& row = rows_[static_cast<std::size_t>(index)];
  const ProjectorManagerState& state = row.state;
  const int size = ScalePx(kGlyph);
  const auto is_hovered = [&](ManagerActionCode action) {
    return hovered_ == std::pair(index, static_cast<int32_t>(action));
  };

  // A switch that is off shows what it would be while the pointer rests on it.
  const auto add_switch = [&](Column column, ManagerActionCode action, bool on, const auto& draw) {
    if (on || is_hovered(action)) draw(CentreOf(column, box));
    // The zone is added even if nothing was drawn; without it an empty cell could be neither
    // hovered nor pressed.
    AddRowZone(Cell(column, box), action, index);
  };
  add_switch(Column::kCamera, kViewThrough, row.viewing_through, [&](host::Point centre) {
    DrawCameraGlyph(canvas, centre, size, row.viewing_through ? colours.accent : colours.ink_muted,
                    background);
  });
  add_switch(Column::kLock, kLock, state.locked, [&](host::Point centre) {
    DrawLockGlyph(canvas, centre, size, state.locked ? colours.ink_soft : colours.ink_muted,
                  state.locked ? colours.haze : background);
  });
  add_switch(Column::kSolo, kSolo, state.solo, [&](host::Point centre) {
    const double radius = ScalePx(8) / 2.0;
    canvas.SetColour(state.solo ? colours.solo : background);
    canvas.FillEllipse(centre.x, centre.y, radius, radius);
    canvas.SetColour(state.solo ? pane_colour::kSoloOutline : colours.ink_muted);
    canvas.DrawEllipse(centre.x, centre.y, radius, radius);
  });
  add_switch(Column::kActive, kActive, state.active, [&](host::Point centre) {
    DrawCheckMark(canvas, centre, size, state.active ? colours.green : colours.ink_muted);
  });
  // The lamp counts as lit only while the projector is active. Muting keeps the sign but makes it
  // pale.
  const bool lit = state.active && state.lamp;
  add_switch(Column::kLamp, kLamp, lit, [&](host::Point centre) {
    DrawLampGlyph(canvas, centre, size, lit && !state.muted ? colours.ink : colours.ink_muted);
  });

  const Box colour_cell = Cell(Column::kColour, box);
  const int swatch_width = ScalePx(16), swatch_height = ScalePx(9);
  const Box swatch{colour_cell.x + (colour_cell.width - swatch_width) / 2,
                   box.y + box.height / 2 - swatch_height / 2, swatch_width, swatch_height};
  FillBox(canvas, swatch, row.slide_colour);
  DrawRoundedFrame(canvas, swatch, is_hovered(kColour) ? colours.ink_strong : colours.ink_muted);
  AddRowZone(colour_cell, kColour, index);

  const auto draw_icon = [&](Column column, ParameterIcon icon, bool emphasised = true) {
    icons_.Draw(canvas, icon, CentreOf(column, box), size, emphasised ? colours.ink_body : colours.ink_muted,
                background);
  };
  draw_icon(Column::kTarget, ParameterIcon::kScreenPoint);
  AddRowZone(Cell(Column::kTarget, box), kAim, index);
  draw_icon(Column::kSize, ParameterIcon::kScreenWidth);
  AddRowZone(Cell(Column::kSize, box), kScreenWidth, index);
  draw_icon(Column::kBanking, ParameterIcon::kBanking, !state.free_from_target);
  // Without a zone the pale sign takes no press, so neither a drag nor the reset by a double click
  // begins here.
  if (!state.free_from_target) AddRowZone(Cell(Column::kBanking, box), kBanking, index);
}

void ManagerRowsArea::DrawDropLine(host::Canvas& canvas, int first_ungrouped_y) {
  // Needed only for a drop out of all groups; a group as the target is marked on its header.
  if (!drag_->drop_valid || !drag_->drop_group.empty()) return;
  const int y = std::max(first_ungrouped_y - 1, metrics_.heading);
  FillBox(canvas, {0, y, metrics_.width, ScalePx(2)}, Colours().accent);
}

void ManagerRowsArea::DrawDragLabel(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  const std::size_t count = DraggedRows().size();
  // If the dragged row is no longer found the count is 0, and the name still comes from the copy
  // in the drag.
  const std::string text = count < 2 ? drag_->row.name : std::to_string(count) + " projectors";

  const host::Font font = host::FontId::kPlain;
  const int text_width = std::min(host::TextWidth(text, font), ScalePx(220)), margin = ScalePx(6);
  Box box{0, 0, text_width + 2 * margin, host::FontHeight(font) + margin};
  // Kept inside the pane: 420 wide with a label of 100 and the pointer at 400, the label starts at
  // 320 instead of 412. The outer max comes last, so a label wider than the pane still shows its
  // beginning.
  box.x = std::max(0, std::min(drag_->pointer.x + ScalePx(12), Width() - box.width));
  box.y = std::max(metrics_.heading, std::min(drag_->pointer.y + ScalePx(6), Height() - box.height));
  FillBox(canvas, box, colours.haze);
  DrawRoundedFrame(canvas, box, drag_->drop_valid ? colours.accent : colours.ink_muted);
  DrawTextFrom(canvas, font, box.x + margin, box.y + box.height / 2, text,
               drag_->drop_valid ? colours.ink : colours.ink_soft, text_width);
}

}  // namespace halvo
