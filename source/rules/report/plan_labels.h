// The machines' numbers on a plan, none over another.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace halvo {

struct PlanMark {
  double x = 0;  // the machine
  double y = 0;
  std::string text = {};
};

struct PlanLabel {
  PlanMark mark = {};
  double x = 0;  // of its top left corner
  double y = 0;
  double width = 0;
  double height = 0;
};

// Machines above one another share a label: "P1, P2". `width_of` measures a text; the plan begins at 0, 0.
std::vector<PlanLabel> ArrangePlanLabels(const std::vector<PlanMark>& marks, double plan_width,
                                         double plan_height, double label_height,
                                         const std::function<double(const std::string&)>& width_of);

}  // namespace halvo
