/*
 * Turns presses, drags and keys over the list into actions for the dialog, most of which name a
 * row by its index. A press is looked up among the zones that the drawing laid down, and the drag
 * methods then run their own loop until the mouse drag ends. The dialog may answer a Send with new
 * rows in the middle of such a loop, so the loops read `rows_` afresh or work from a copy. The
 * state of a row drag lives in `drag_`, which the drawing reads.
 */
#include "windows/manager/manager_rows_area.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

#include "host/clock.h"

namespace halvo {
namespace {

constexpr double kScrollStepMs = 15;

bool IsOnForAll(ManagerTriState state) {
  return state == ManagerTriState::kAll;
}

// Whether a switch is on in a row. Nothing where the row doesn't have it.
std::optional<bool> SwitchOf(const ManagerRow& row, ManagerActionCode kind) {
  switch (kind) {
    case ManagerActionCode::kActive:
      return row.is_group_header ? IsOnForAll(row.switches.active) : row.state.active;
    case ManagerActionCode::kLamp:
      return row.is_group_header ? IsOnForAll(row.switches.lamp) : row.state.lamp;
    case ManagerActionCode::kLock:
      return row.is_group_header ? std::nullopt : std::optional(row.state.locked);
    case ManagerActionCode::kSolo:
      return row.is_group_header ? std::nullopt : std::optional(row.state.solo);
    default:
      return std::nullopt;
  }
}

// The limits keep the rounded value inside 32 bits. NaN ends up as 1e9, as fmin returns its other
// argument.
int32_t ToStep(double value) {
  return static_cast<int32_t>(std::lround(std::fmax(-1e9, std::fmin(value, 1e9))));
}

}  // namespace

void ManagerRowsArea::SetManagerRows(ManagerRows rows) {
  rows_ = std::move(rows);
  if (field_.IsOpen() && FindRow(rows_, renamed_) < 0) field_.Close();
  // The drop target is an index into the old rows, so it is dropped until the next step of the
  // drag finds it anew.
  if (drag_) {
    drag_->drop_valid = false;
    drag_->drop_row = -1;
    drag_->drop_group.clear();
  }
  Redraw();
}

void ManagerRowsArea::Send(ManagerActionCode action, int row, int second, int third) {
  SendPaneAction(
      {.action = static_cast<int32_t>(action), .value = row, .second_value = second, .third_value = third});
}

int ManagerRowsArea::RowHeight(const ManagerRow& row) const {
  return row.is_group_header ? metrics_.group_height : metrics_.projector_height;
}

// With a heading of 16, scrolled by 10 and rows 18 high, the first row covers 6 to 23, so y = 20
// gives 0 and y = 24 gives 1. Rows beneath the heading count too, so callers check or limit y
// themselves.
int ManagerRowsArea::RowAt(int y) const {
  int bottom = metrics_.heading - ScrollY();
  if (y < bottom) return -1;
  for (int i = 0; IsRow(i); ++i) {
    bottom += RowHeight(rows_[static_cast<std::size_t>(i)]);
    if (y < bottom) return i;
  }
  return -1;
}

// With rows 18 high, a pointer within 9 pixels of an end moves the list by 6. The positions are
// compared because ScrollTo may leave the list where it is.
bool ManagerRowsArea::ScrollAtEnds(int y) {
  const int height = metrics_.projector_height, before = ScrollY();
  if (y < height / 2 + metrics_.heading) {
    ScrollTo({ScrollX(), before - height / 3});
  } else if (y >= Height() - height / 2) {
    ScrollTo({ScrollX(), before + height / 3});
  }
  return ScrollY() != before;
}

void ManagerRowsArea::Tick() {
  field_.Tick();
  const auto pointer = Pointer();
  if (!pointer) return;
  const Zone* zone = ZoneAt(pointer->x, pointer->y);
  const std::pair<int, int32_t> hovered = zone ? std::pair(zone->value, zone->action) : std::pair(-1, 0);
  if (std::exchange(hovered_, hovered) != hovered) Redraw();
}

bool ManagerRowsArea::Input(const host::InputEvent& event) {
  qualifiers_ = event.qualifiers;
  if (event.kind == host::InputEvent::kKey) return field_.Key(event);
  if (event.kind == host::InputEvent::kButton && field_.IsOpen()) {
    if (field_.Place().Contains(event.x, event.y)) {
      if (event.IsPress()) field_.Press(event);
      return true;
    }
    // Ends the edit first. The press is used up by that, so it doesn't also select or switch a
    // row.
    field_.Enter();
    if (event.IsPress()) return true;
  }
  if (event.IsPress() && PressOnZone(event)) return true;
  return ListUserArea::Input(event);
}

bool ManagerRowsArea::PressOnZone(const host::InputEvent& event) {
  const Zone* zone = ZoneAt(event.x, event.y);
  // The zone was laid down by an earlier drawing, so its index is checked against the present
  // rows.
  if (!zone || !IsRow(zone->value)) return false;
  const int row = zone->value;
  const auto action = static_cast<ManagerActionCode>(zone->action);
  switch (action) {
    case ManagerActionCode::kSelect:
      if (event.double_click || rows_[static_cast<std::size_t>(row)].is_group_header) return false;
      DragManagerRows(event, row);
      return true;
    case ManagerActionCode::kActive:
    case ManagerActionCode::kLamp:
    case ManagerActionCode::kLock:
    case ManagerActionCode::kSolo:
      PaintSwitches(event, action, row);
      return true;
    case ManagerActionCode::kAim:
      DragHandleCell(event, row);
      return true;
    case ManagerActionCode::kBanking:
      if (event.double_click) {
        Send(ManagerActionCode::kResetBanking, row);
        return true;
      }
      [[fallthrough]];
    case ManagerActionCode::kScreenWidth:
      DragParameterValue(event, action, row);
      return true;
    default:
      return false;
  }
}

void ManagerRowsArea::ClickOutsideZones(int /*x*/, int /*y*/, bool right_button) {
  if (!right_button) Send(ManagerActionCode::kSelect, -1);
}

// The edited name.

void ManagerRowsArea::BeginInlineRename(int row) {
  if (!IsRow(row)) return;
  // A copy, not the index, so that the row can be found again when the list changes during the
  // edit.
  renamed_ = rows_[static_cast<std::size_t>(row)];
  field_.Open(renamed_.name);
}

void ManagerRowsArea::CommitRename(const std::string& name) {
  // Stored before the action is sent, so that it is there when the dialog handles the commit.
  entered_name_ = name;
  Send(ManagerActionCode::kCommitRename, FindRow(rows_, renamed_));
}

// A projector goes to another group.

void ManagerRowsArea::DragManagerRows(const host::InputEvent& press, int row) {
  constexpr int kClickReach = 4;
  drag_ = RowDrag{.row = rows_[static_cast<std::size_t>(row)]};
  host::MouseDrag mouse(press);
  bool scrolled = false;
  // The row is looked up before waiting for the next step, as the dialog may have brought a list
  // without it.
  while (FindRow(rows_, drag_->row) >= 0 && mouse.Next()) {
    // Stays set once the way exceeds 4 pixels: 3 across and 2 down start a drag, 2 and 2 are still
    // a click.
    if (std::abs(mouse.x - press.x) + std::abs(mouse.y - press.y) > kClickReach) drag_->started = true;
    if (!drag_->started) continue;
    scrolled = mouse.x >= 0 && mouse.x < Width() && ScrollAtEnds(mouse.y);
    drag_->pointer = {mouse.x, mouse.y};
    FindDropTarget();
    Redraw();
    if (scrolled) host::Sleep(kScrollStepMs);
  }

  // Cleared before the redraw and the action, so that the label is gone and new rows find no drag
  // to reset.
  const RowDrag end = *std::exchange(drag_, std::nullopt);
  Redraw();
  const int dragged = FindRow(rows_, end.row);
  if (dragged < 0 || mouse.escaped) return;
  if (!end.started) {
    Send(ManagerActionCode::kSelect, dragged);
  } else if (end.drop_valid) {
    Send(ManagerActionCode::kDropRow, dragged, end.drop_row);
  }
}

// The pointers reach into `rows_` and hold only until the next list. A row that isn't selected is
// dragged alone.
std::vector<const ManagerRow*> ManagerRowsArea::DraggedRows() const {
  std::vector<const ManagerRow*> dragged;
  const int own = FindRow(rows_, drag_->row);
  if (own < 0) return dragged;
  const bool with_selected = rows_[static_cast<std::size_t>(own)].selected;
  for (int i = 0; IsRow(i); ++i) {
    const ManagerRow& row = rows_[static_cast<std::size_t>(i)];
    if (i == own || (with_selected && row.selected)) dragged.push_back(&row);
  }
  return dragged;
}

void ManagerRowsArea::FindDropTarget() {
  const auto [x, y] = drag_->pointer;
  drag_->drop_valid = false;
  drag_->drop_row = -1;
  drag_->drop_group.clear();
  if (x < 0 || x >= Width() || y < metrics_.heading || y >= Height()) return;

  const int target = RowAt(y);
  const std::string group = IsRow(target) ? rows_[static_cast<std::size_t>(target)].Group() : "";
  const auto dragged = DraggedRows();
  // One row from elsewhere is enough for a target: rows of groups A and B can be dropped on A.
  // With nothing dragged the test is true as well, and there is no target.
  if (std::all_of(dragged.begin(), dragged.end(),
                  [&](const ManagerRow* row) { return row->Group() == group; })) {
    return;  // they are there already
  }
  drag_->drop_valid = true;
  drag_->drop_row = target;
  drag_->drop_group = group;
}

// A switch is pressed, and takes the rows that the pointer then crosses along.

void ManagerRowsArea::PaintSwitches(const host::InputEvent& press, ManagerActionCode kind, int row) {
  const auto value_of = [&](int index) {
    return IsRow(index) ? SwitchOf(rows_[static_cast<std::size_t>(index)], kind) : std::nullopt;
  };
  // Read before and after the action, which may bring new rows in between. What the pressed switch
  // became is then painted on; if it didn't change, the other rows are left alone.
  const std::optional<bool> before = value_of(row);
  Send(ManagerActionCode::kBeginSwitchPaint, row, static_cast<int>(kind));
  const std::optional<bool> value = value_of(row);
  const bool paints = value && value != before;

  int last = row;
  bool painted = false;
  for (host::MouseDrag mouse(press); mouse.Next();) {
    const bool scrolled = ScrollAtEnds(mouse.y);
    // A pointer above or below the rows counts as being at the edge. The inner max keeps the upper
    // limit from falling below the lower one, as clamp requires.
    const int here = RowAt(std::clamp(mouse.y, metrics_.heading, std::max(metrics_.heading, Height() - 1)));
    if (paints && here >= 0) {
      // Also those that a fast pointer has jumped over.
      while (last != here) {
        // Stepping before the tests lets `continue` move on: from row 3 to row 6 it visits 4, 5
        // and 6.
        last += here > last ? 1 : -1;
        const std::optional<bool> old = value_of(last);
        if (!old || old == value) continue;
        Send(ManagerActionCode::kPaintSwitch, last, static_cast<int>(kind), *value);
        painted = true;
      }
    }
    if (scrolled) host::Sleep(kScrollStepMs);
  }
  if (painted) Send(ManagerActionCode::kEndSwitchPaint, row);
}

// Values and the handle.

void ManagerRowsArea::DragParameterValue(const host::InputEvent& press, ManagerActionCode kind, int row) {
  // The values are worked out from the state at the press and the whole way since, so updates of
  // the row don't add up and moving back restores the start. A width of 400 becomes 560 after 50
  // pixels, and 20 after -125 by the lower limit of 0.05. Banking goes out in hundredths of a
  // degree: from 0, 3 pixels give 150.
  const ProjectorManagerState start = rows_[static_cast<std::size_t>(row)].state;
  Send(ManagerActionCode::kBeginParameterDrag, row);
  int sent_at = 0;
  for (host::MouseDrag mouse(press); mouse.Next();) {
    const int moved = mouse.x - press.x;
    if (moved == std::exchange(sent_at, moved)) continue;
    if (kind == ManagerActionCode::kScreenWidth) {
      // 125 pixels double it.
      const double width = std::max(1.0, start.screen_width * std::max(0.05, 1 + 0.008 * moved));
      Send(kind, row, ToStep(width));
    } else {
      // Half a degree for each pixel.
      Send(kind, row, ToStep((start.banking * 180 / std::numbers::pi + 0.5 * moved) * 100));
    }
  }
  Send(ManagerActionCode::kEndParameterDrag, row);
}

void ManagerRowsArea::DragHandleCell(const host::InputEvent& press, int row) {
  constexpr int kClickReach = 2;
  Send(ManagerActionCode::kBeginHandleDrag, row);
  bool live = false;
  host::Point sent_at;
  for (host::MouseDrag mouse(press); mouse.Next();) {
    const host::Point moved{mouse.x - press.x, mouse.y - press.y};
    // Once past 2 pixels it stays live, so moving back to the start is sent too. The offsets count
    // from the press.
    live |= std::abs(moved.x) + std::abs(moved.y) > kClickReach;
    if (!live || (moved.x == sent_at.x && moved.y == sent_at.y)) continue;
    sent_at = moved;
    Send(ManagerActionCode::kDragHandle, row, moved.x, moved.y);
  }
  Send(ManagerActionCode::kEndHandleDrag, row);
}

}  // namespace halvo
