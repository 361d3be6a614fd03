// Finds the few of many boxes that a ray meets.
#pragma once

#include <cstddef>
#include <vector>

#include "engine/geometry/space_box.h"

namespace halvo {

class BoxTree {
 public:
  BoxTree() = default;
  explicit BoxTree(const std::vector<SpaceBox>& boxes);

  // Calls `visit` with the position of every box that the ray meets within its reach, in no useful order,
  // until it returns true; then this does too. The visitor may shorten the reach.
  template <class Visit>
  bool VisitAlong(const Vector3D& start, const Vector3D& direction, const double& reach, Visit visit) const {
    const Vector3D inverse{1 / direction.x, 1 / direction.y, 1 / direction.z};
    for (std::size_t i = 0; i < nodes_.size();) {
      const Node& node = nodes_[i];
      if (!Meets(node.box, start, inverse, reach)) {
        i = node.after;
        continue;
      }
      if (node.after == i + 1 && visit(node.item)) return true;
      ++i;
    }
    return false;
  }

 private:
  // Each is followed by all below it. One with nothing below it is a box of the list.
  struct Node {
    SpaceBox box;
    std::size_t after = 0;  // all of that
    std::size_t item = 0;
  };

  static bool Meets(const SpaceBox& box, const Vector3D& start, const Vector3D& inverse, double reach);
  void Build(const std::vector<SpaceBox>& boxes, std::size_t* first, std::size_t* last);

  std::vector<Node> nodes_;
};

}  // namespace halvo
