/*
 * Checks which boxes of a regular grid a ray meets, and that the visitor can end the walk. Order
 * of visits is left open, so results are compared as sets.
 */
#include "rules/light/box_tree.h"

#include <gmock/gmock.h>

#include <limits>

namespace halvo {
namespace {

constexpr double kFar = std::numeric_limits<double>::infinity();

// Unit boxes on a grid of 5 x 4 x 3, 2 apart.
std::vector<SpaceBox> Grid() {
  std::vector<SpaceBox> boxes;
  for (int i = 0; i < 60; ++i) {
    // The index counts along x first, then y, then z: box 45 is column 0, row 1, layer 2, with its
    // low corner at (0, 2, 4).
    const Vector3D low{i % 5 * 2.0, i / 5 % 4 * 2.0, i / 20 * 2.0};
    boxes.push_back({low, low + Vector3D{1, 1, 1}});
  }
  return boxes;
}

std::vector<std::size_t> Met(const Vector3D& start, const Vector3D& direction, double reach = kFar) {
  std::vector<std::size_t> met;
  BoxTree(Grid()).VisitAlong(start, direction, reach, [&](std::size_t index) {
    met.push_back(index);
    return false;
  });
  return met;
}

TEST(BoxTree, FindsWhatTheRayMeets) {
  using testing::UnorderedElementsAre;
  EXPECT_THAT(Met({-1, 2.5, 4.5}, {1, 0, 0}), UnorderedElementsAre(45, 46, 47, 48, 49));
  // From x = -1 a reach of 3.5 ends at 2.5, inside box 46.
  EXPECT_THAT(Met({-1, 2.5, 4.5}, {1, 0, 0}, 3.5), UnorderedElementsAre(45, 46));
  // The box that holds the start counts as met.
  EXPECT_THAT(Met({4.5, 2.5, 4.5}, {-1, 0, 0}), UnorderedElementsAre(45, 46, 47));
  // 1.5 falls into the gap between two rows.
  EXPECT_THAT(Met({-1, 1.5, 4.5}, {1, 0, 0}), UnorderedElementsAre());
  const double diagonal = 1 / std::sqrt(3);
  EXPECT_THAT(Met({-1, -1, -1}, {diagonal, diagonal, diagonal}), UnorderedElementsAre(0, 26, 52));
  EXPECT_FALSE(BoxTree().VisitAlong({}, {1, 0, 0}, kFar, [](std::size_t) { return true; }));
}

TEST(BoxTree, StopsWhenTheVisitorHasSeenEnough) {
  int visits = 0;
  EXPECT_TRUE(BoxTree(Grid()).VisitAlong({-1, 0.5, 0.5}, {1, 0, 0}, kFar,
                                         [&](std::size_t) { return ++visits == 2; }));
  EXPECT_EQ(visits, 2);
}

}  // namespace
}  // namespace halvo
