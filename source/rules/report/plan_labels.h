// The machines' numbers on a plan, none over another or over a machine.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace halvo {

struct PlanPoint {
  double x = 0;
  double y = 0;
};

struct PlanArea {
  double x = 0;  // of its top left corner
  double y = 0;
  double width = 0;
  double height = 0;

  PlanPoint Centre() const { return {x + width / 2, y + height / 2}; }
};

struct PlanMark {
  PlanArea machine = {};
  std::string text = {};
};

struct PlanLabel {
  PlanMark mark = {};
  PlanArea area = {};
};

// Machines above one another share a label: "P1, P2". A line from its centre to the machine's tells whose it
// is. `width_of` measures a text; the plan begins at 0, 0.
std::vector<PlanLabel> ArrangePlanLabels(const std::vector<PlanMark>& marks, double plan_width,
                                         double plan_height, double label_height,
                                         const std::function<double(const std::string&)>& width_of);

}  // namespace halvo
