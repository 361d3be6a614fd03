#pragma once

#include <optional>

#include "host/dialog.h"
#include "windows/manager/manager_actions.h"
#include "windows/manager/manager_bars.h"
#include "windows/manager/manager_rows_area.h"

namespace halvo {

// Every projector of the active document on one list. The panes tell it what the user does, and it changes
// the scene.
class ProjectorManagerDialog final : public host::Dialog {
 public:
  static constexpr int32_t kHeader = 2000, kRows = 2001, kToolbar = 2002;

 protected:
  void CreateLayout() override;
  bool InitValues() override;
  bool Command(int32_t gadget, const host::Container& action) override;
  int TickPeriod() const override { return 140; }
  void Tick() override;
  void SceneChanged() override { dirty_ = true; }

 private:
  void RebuildManagerRows();
  // After a change of the scene.
  void Finish();
  Projectors Targets(const host::Document& document, const ManagerRow& row) const {
    return ActionTargets(rows_.Rows(), row, document);
  }
  // The row of an action, unless its projector is gone.
  std::optional<ManagerRow> FindActionRow(const host::Document& document, int index) const;

  // What belongs to a gesture that has begun. False: it is something else.
  bool ContinueGesture(host::Document& document, ManagerActionCode code, const PaneAction& action);
  void RunAction(host::Document& document, ManagerActionCode code);
  void RunRowAction(host::Document& document, ManagerActionCode code, const ManagerRow& row,
                    const PaneAction& action);
  // They leave a locked projector alone.
  void RunPlacementAction(host::Document& document, ManagerActionCode code, const ManagerRow& row,
                          host::Object& projector);
  void ShowLockedNotice();
  void PickSlideColour(host::Document& document, const ManagerRow& row);
  void SelectRow(host::Document& document, const ManagerRow* row);
  void GroupSelected(host::Document& document);
  void CommitInlineRename(host::Document& document, const ManagerRow& row);
  void ShowRowPopup(host::Document& document, const ManagerRow& row);

  ManagerHeaderArea header_;
  ManagerRowsArea rows_;
  ManagerToolbarArea toolbar_;
  ManagerDrag drag_;
  bool dirty_ = false;  // the scene changed since the rows were built
};

}  // namespace halvo
