// The two thin panes around the manager's rows.
#pragma once

#include <array>
#include <string>

#include "rules/manager/switches.h"
#include "windows/manager/manager_action_code.h"
#include "windows/panes/list_user_area.h"

namespace halvo {

// How many projectors emit, and the switch that cuts them all.
class ManagerHeaderArea final : public ListUserArea {
 public:
  void Show(const ManagerCount& count, int total);
  host::Size MinSize() override { return {ScalePx(260), ScalePx(24)}; }

 private:
  void DrawPane(host::Canvas& canvas) override;

  ManagerCount count_;
  int total_ = 0;
};

// What can be done with the selected projectors, and why something couldn't be done.
class ManagerToolbarArea final : public ListUserArea {
 public:
  void Enable(bool on);
  void SetStatus(std::string text);
  host::Size MinSize() override { return {ScalePx(260), ScalePx(24)}; }
  int TickPeriod() const override { return 70; }
  void Tick() override;

 private:
  void DrawPane(host::Canvas& canvas) override;

  bool enabled_ = false;
  std::string status_;
  int hovered_ = -1;  // button
};

}  // namespace halvo
