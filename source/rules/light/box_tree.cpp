/*
 * Builds a tree of bounding boxes as one flat list, each node directly followed by its subtree.
 * VisitAlong walks that list forwards and uses Meets to decide whether to go on to the next node
 * or to jump past the subtree.
 */
#include "rules/light/box_tree.h"

#include <algorithm>
#include <numeric>

namespace halvo {
namespace {

constexpr double Vector3D::*kAxes[] = {&Vector3D::x, &Vector3D::y, &Vector3D::z};

}  // namespace

BoxTree::BoxTree(const std::vector<SpaceBox>& boxes) {
  std::vector<std::size_t> order(boxes.size());
  std::iota(order.begin(), order.end(), std::size_t{0});
  // Halving n boxes down to single ones makes 2n - 1 nodes.
  nodes_.reserve(2 * boxes.size());
  if (!boxes.empty()) Build(boxes, order.data(), order.data() + order.size());
}

// Halves the list along the longest side until single boxes are left.
void BoxTree::Build(const std::vector<SpaceBox>& boxes, std::size_t* first, std::size_t* last) {
  const std::size_t self = nodes_.size();
  SpaceBox around;
  for (const std::size_t* item = first; item != last; ++item) around.Add(boxes[*item]);
  nodes_.push_back({around, 0, *first});
  if (last - first > 1) {
    const Vector3D size = around.high - around.low;
    const auto longest = *std::ranges::max_element(kAxes, {}, [&](const auto axis) { return size.*axis; });
    std::size_t* const middle = first + (last - first) / 2;
    // Low plus high is twice the centre, which sorts the same as the centre.
    std::nth_element(first, middle, last, [&](std::size_t a, std::size_t b) {
      return boxes[a].low.*longest + boxes[a].high.*longest < boxes[b].low.*longest + boxes[b].high.*longest;
    });
    Build(boxes, first, middle);
    Build(boxes, middle, last);
  }
  // Known only now that both halves are appended. Three boxes give five nodes whose `after` values
  // are 5, 2, 5, 4, 5; the single boxes are those where it is their own position plus one.
  nodes_[self].after = nodes_.size();
}

// A ray along a side divides by zero there: the infinities compare as they should.
bool BoxTree::Meets(const SpaceBox& box, const Vector3D& start, const Vector3D& inverse, double reach) {
  // Starting at 0 leaves out boxes that lie wholly behind the start.
  double enter = 0;
  double leave = reach;
  for (const auto axis : kAxes) {
    const double one = (box.low.*axis - start.*axis) * inverse.*axis;
    const double other = (box.high.*axis - start.*axis) * inverse.*axis;
    enter = std::max(enter, std::min(one, other));
    leave = std::min(leave, std::max(one, other));
  }
  return enter <= leave;
}

}  // namespace halvo
