#pragma once

#include <optional>
#include <string>
#include <utility>

#include "windows/manager/manager_action_code.h"
#include "windows/manager/manager_glyphs.h"
#include "windows/manager/manager_rows.h"
#include "windows/panes/inline_field.h"
#include "windows/panes/list_user_area.h"

namespace halvo {

// The list itself. It changes nothing in the scene: its dialog hears what the user does and brings new rows,
// also while a button is down.
class ManagerRowsArea final : public ListUserArea {
 public:
  // An edited name and a dragged row stay with their projector or group, and end when it is gone.
  void SetManagerRows(ManagerRows rows);
  const ManagerRows& Rows() const { return rows_; }
  // Of the last input.
  int Qualifiers() const { return qualifiers_; }

  void BeginInlineRename(int row);
  // What the user made of the name of the row that is committed.
  const std::string& EnteredName() const { return entered_name_; }

  host::Size MinSize() override { return {ScalePx(420), ScalePx(160)}; }
  bool Input(const host::InputEvent& event) override;
  void FocusLeft() override { field_.Enter(); }
  int TickPeriod() const override { return 80; }
  void Tick() override;

 private:
  // The narrow columns. Their zones have the action of the same number.
  enum class Column { kCamera, kLock, kSolo, kActive, kLamp, kColour, kTarget, kSize, kBanking };
  static constexpr int kColumns = 9;
  struct Metrics {
    int projector_height = 0, group_height = 0, heading = 0;
    int width = 0;  // without the scroll bar
    int name_x = 0, name_width = 0;
    int column_x[kColumns] = {}, column_width[kColumns] = {};
  };
  struct RowDrag {
    ManagerRow row;
    host::Point pointer = {};
    bool started = false;  // the pointer went far enough
    bool drop_valid = false;
    int drop_row = -1;
    std::string drop_group = {};  // none: out of all groups
  };

  // Drawing.
  void DrawPane(host::Canvas& canvas) override;
  void Measure();
  void DrawGroupRow(host::Canvas& canvas, int index, const Box& box);
  void DrawProjectorRow(host::Canvas& canvas, int index, const Box& box);
  void DrawName(host::Canvas& canvas, const ManagerRow& row, const Box& box);
  void DrawCells(host::Canvas& canvas, int index, const Box& box, host::Rgb8 background);
  void DrawField(host::Canvas& canvas, const Box& row);
  void DrawHeads(host::Canvas& canvas);
  void DrawDropLine(host::Canvas& canvas, int first_ungrouped_y);
  void DrawDragLabel(host::Canvas& canvas);
  Box Cell(Column column, const Box& row) const;
  host::Point CentreOf(Column column, const Box& row) const;
  void AddRowZone(const Box& box, ManagerActionCode action, int row);
  bool IsRenamed(const ManagerRow& row) const { return field_.IsOpen() && row.IsAbout(renamed_); }

  // Input.
  void ClickOutsideZones(int x, int y, bool right_button) override;
  bool PressOnZone(const host::InputEvent& event);
  void CommitRename(const std::string& name);
  void DragManagerRows(const host::InputEvent& press, int row);
  void FindDropTarget();
  std::vector<const ManagerRow*> DraggedRows() const;
  void PaintSwitches(const host::InputEvent& press, ManagerActionCode kind, int row);
  void DragParameterValue(const host::InputEvent& press, ManagerActionCode kind, int row);
  void DragHandleCell(const host::InputEvent& press, int row);

  void Send(ManagerActionCode action, int row, int second = 0, int third = 0);
  bool IsRow(int row) const { return row >= 0 && row < static_cast<int>(rows_.size()); }
  int RowHeight(const ManagerRow& row) const;
  int RowAt(int y) const;  // -1: none
  // While something is dragged near the upper or lower end. True when it moved.
  bool ScrollAtEnds(int y);

  ManagerRows rows_;
  Metrics metrics_;
  ParameterIcons icons_;
  int qualifiers_ = 0;
  InlineField field_{*this, [this](const std::string& name) { CommitRename(name); }};
  ManagerRow renamed_;
  std::string entered_name_;
  std::optional<RowDrag> drag_;
  // The row and the action under the pointer.
  std::pair<int, int32_t> hovered_{-1, 0};
};

}  // namespace halvo
