/*
 * Finds a place for a label beside each machine on a plan. Marks whose centres nearly coincide are
 * first joined into one, then the labels are placed one after another, each avoiding the machines
 * and the labels before it. Arrangement keeps those placed so far, so the order of the marks
 * decides who gets the better spots.
 */
#include "rules/report/plan_labels.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace halvo {
namespace {

// Those that stand so near to one another that the plan shows them as one.
std::vector<PlanMark> JoinNeighbours(const std::vector<PlanMark>& marks, double distance) {
  std::vector<PlanMark> joined;
  for (const PlanMark& mark : marks) {
    const PlanPoint at = mark.machine.Centre();
    const auto near = std::ranges::find_if(joined, [&](const PlanMark& other) {
      const PlanPoint there = other.machine.Centre();
      return std::hypot(at.x - there.x, at.y - there.y) < distance;
    });
    // The first mark of a group lends its machine and centre; later ones add only their text.
    // Distances are measured to that first centre: with a limit of 5, marks at 0, 4 and 8 in a row
    // give two groups, as 4 joins 0 but 8 starts its own.
    if (near == joined.end()) {
      joined.push_back(mark);
    } else {
      near->text += ", " + mark.text;
    }
  }
  return joined;
}

bool Overlap(const PlanArea& a, const PlanArea& b) {
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

// Whether the line between two points runs through the area.
bool Crosses(const PlanPoint& from, const PlanPoint& to, const PlanArea& area) {
  // The line is cut to the area's extent in x, then in y; a part that remains lies inside. From 0,
  // 0 to 10, 0 and an area from 4 to 6 in x and -1 to 1 in y, 0.4 to 0.6 remains, so it crosses.
  // Merely touching an edge doesn't count.
  double enters = 0, leaves = 1;  // parts of the line
  const auto clip = [&](double start, double way, double low, double high) {
    if (way == 0) {
      if (start <= low || start >= high) leaves = -1;
      return;
    }
    const auto [first, last] = std::minmax({(low - start) / way, (high - start) / way});
    enters = std::max(enters, first);
    leaves = std::min(leaves, last);
  };
  clip(from.x, to.x - from.x, area.x, area.x + area.width);
  clip(from.y, to.y - from.y, area.y, area.y + area.height);
  return enters < leaves;
}

class Arrangement {
 public:
  Arrangement(const std::vector<PlanMark>& marks, double width, double height, double gap)
      : marks_(marks), width_(width), height_(height), gap_(gap) {}

  // The nearest free place. Where every line would run over something else, one of those.
  PlanArea Place(const PlanMark& mark, double label_width, double label_height) const {
    PlanArea area{.width = label_width, .height = label_height};
    // All distances are tried with a clear line before any without one, so a label rather moves
    // further away than lets its line run over something.
    for (const bool needs_clear_line : {true, false}) {
      for (double away = gap_; away < width_ + height_; away += label_height / 2) {
        for (const PlanPoint& side : kSides) {
          const PlanPoint middle = mark.machine.Centre();
          // The label is placed by its middle, hence the half sizes. A machine of 20 by 20 around
          // 100, 100, a label of 30 by 10, a distance of 3 and the side 0, 1 give x 85 and y 113,
          // which is 3 below the machine's edge at 110.
          area.x = middle.x + side.x * (mark.machine.width / 2 + away + label_width / 2) - label_width / 2;
          area.y = middle.y + side.y * (mark.machine.height / 2 + away + label_height / 2) - label_height / 2;
          if (IsFree(area) && (!needs_clear_line || HasClearLine(mark, area))) return area;
        }
      }
    }
    // A full plan.
    area.x = std::clamp(area.x, 0.0, std::max(width_ - label_width, 0.0));
    area.y = std::clamp(area.y, 0.0, std::max(height_ - label_height, 0.0));
    return area;
  }

  void Add(PlanLabel label) { labels_.push_back(std::move(label)); }
  std::vector<PlanLabel> TakeLabels() { return std::move(labels_); }

 private:
  // Below first: there is room behind a row of machines that look up the plan.
  static constexpr std::array<PlanPoint, 16> kSides = {{{0, 1},
                                                        {0, -1},
                                                        {1, 0},
                                                        {-1, 0},
                                                        {1, 1},
                                                        {-1, 1},
                                                        {1, -1},
                                                        {-1, -1},
                                                        {0.5, 1},
                                                        {-0.5, 1},
                                                        {0.5, -1},
                                                        {-0.5, -1},
                                                        {1, 0.5},
                                                        {-1, 0.5},
                                                        {1, -0.5},
                                                        {-1, -0.5}}};

  bool IsFree(const PlanArea& area) const {
    if (area.x < 0 || area.y < 0 || area.x + area.width > width_ || area.y + area.height > height_)
      return false;
    // Half a gap of room is kept around the label. Place starts at a whole gap, and each side has
    // a full 1 or -1 in x or y, so the label's own machine doesn't rule it out.
    const double room = gap_ / 2;
    const PlanArea wide{area.x - room, area.y - room, area.width + 2 * room, area.height + 2 * room};
    return std::ranges::none_of(marks_, [&](const PlanMark& mark) { return Overlap(wide, mark.machine); }) &&
           std::ranges::none_of(labels_, [&](const PlanLabel& label) { return Overlap(wide, label.area); });
  }

  bool HasClearLine(const PlanMark& mark, const PlanArea& area) const {
    const PlanPoint from = mark.machine.Centre(), to = area.Centre();
    return std::ranges::none_of(marks_,
                                [&](const PlanMark& other) {
                                  // A machine that overlaps the label's own, itself included,
                                  // doesn't count, or no line could leave its centre.
                                  return !Overlap(other.machine, mark.machine) &&
                                         Crosses(from, to, other.machine);
                                }) &&
           std::ranges::none_of(labels_, [&](const PlanLabel& label) {
             // Checked both ways: the new line against the old labels, and the old lines against
             // the new label. Lines may cross one another.
             return Crosses(from, to, label.area) ||
                    Crosses(label.mark.machine.Centre(), label.area.Centre(), area);
           });
  }

  const std::vector<PlanMark>& marks_;
  const double width_, height_, gap_;
  std::vector<PlanLabel> labels_;
};

}  // namespace

std::vector<PlanLabel> ArrangePlanLabels(const std::vector<PlanMark>& marks, double plan_width,
                                         double plan_height, double label_height,
                                         const std::function<double(const std::string&)>& width_of) {
  Arrangement arrangement(marks, plan_width, plan_height, label_height * 0.3);
  // The arrangement has the marks as they came, so each machine of a joined group stays an
  // obstacle; only the labels go by group.
  for (const PlanMark& mark : JoinNeighbours(marks, label_height / 2)) {
    arrangement.Add({mark, arrangement.Place(mark, width_of(mark.text), label_height)});
  }
  return arrangement.TakeLabels();
}

}  // namespace halvo
