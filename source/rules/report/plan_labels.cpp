#include "rules/report/plan_labels.h"

#include <algorithm>
#include <cmath>

namespace halvo {
namespace {

// Those that stand so near to one another that the plan shows them as one.
std::vector<PlanMark> JoinNeighbours(const std::vector<PlanMark>& marks, double distance) {
  std::vector<PlanMark> joined;
  for (const PlanMark& mark : marks) {
    const auto near = std::find_if(joined.begin(), joined.end(), [&](const PlanMark& other) {
      return std::hypot(mark.x - other.x, mark.y - other.y) < distance;
    });
    if (near == joined.end()) {
      joined.push_back(mark);
    } else {
      near->text += ", " + mark.text;
    }
  }
  return joined;
}

bool Overlap(const PlanLabel& a, const PlanLabel& b) {
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

}  // namespace

std::vector<PlanLabel> ArrangePlanLabels(const std::vector<PlanMark>& marks, double plan_width,
                                         double plan_height, double label_height,
                                         const std::function<double(const std::string&)>& width_of) {
  std::vector<PlanLabel> labels;
  for (const PlanMark& mark : JoinNeighbours(marks, label_height / 2)) {
    PlanLabel label{.mark = mark, .width = width_of(mark.text), .height = label_height};
    // Beside the machine, which stays in sight; where others are in the way, further up or down.
    const double beside = label_height * 0.8;
    label.x = mark.x + beside + label.width <= plan_width ? mark.x + beside : mark.x - beside - label.width;
    const auto is_free = [&](double y) {
      label.y = std::clamp(y, 0.0, std::max(plan_height - label_height, 0.0));
      return std::none_of(labels.begin(), labels.end(),
                          [&](const PlanLabel& other) { return Overlap(label, other); });
    };
    const double level = mark.y - label_height / 2;
    const double step = label_height * 0.55;
    for (double away = 0; away <= plan_height && !is_free(level - away) && !is_free(level + away);)
      away += step;
    labels.push_back(label);
  }
  return labels;
}

}  // namespace halvo
