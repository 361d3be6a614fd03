/*
 * Builds a cage by mirroring one corner block into the eight corners of a box and joining the
 * blocks with tubes. BuildFrameMesh settles a tube width that fits, and FrameBuilder does the rest
 * in its constructor. It first numbers the points of all corners, then adds the faces of the
 * blocks and of the tubes, which refer to points by those numbers. Blocks and tubes therefore
 * share the points where they meet.
 */
#include "rules/meshes/frame_mesh.h"

#include <algorithm>
#include <array>
#include <bit>

namespace halvo {
namespace {

constexpr int kCorners = 8;
constexpr int kCornerPoints = 42;

// One corner block with the stubs of its three tubes, in tube widths from the frame's outer corner inwards.
// C and J are the chamfers, E marks the end of a stub.
constexpr double C = 0.108;
// Equals 1 - C: the same chamfer, measured from the tube's other side.
constexpr double J = 0.892;
// Both a length and a marker. AddCornerPoints compares with it exactly, which works because the
// template holds this very constant; no other coordinate may have the same value.
constexpr double E = 3.5;
constexpr double kTemplate[kCornerPoints][3] = {
    {E, J, 0}, {E, 1, C}, {E, 0, C}, {E, C, 0}, {E, C, 1}, {E, 0, J}, {E, 1, J}, {E, J, 1}, {C, 1, E},
    {0, J, E}, {0, C, E}, {C, 0, E}, {1, J, E}, {J, 1, E}, {J, 0, E}, {1, C, E}, {0, C, C}, {C, C, 0},
    {C, 0, C}, {0, J, C}, {J, 1, 1}, {1, 1, J}, {1, J, 1}, {0, E, C}, {C, E, 0}, {0, C, J}, {C, 0, J},
    {J, E, 0}, {1, E, C}, {C, 1, 1}, {J, C, 0}, {0, J, J}, {C, J, 0}, {1, E, J}, {J, E, 1}, {J, 0, C},
    {J, 0, J}, {J, J, 0}, {1, C, 1}, {C, E, 1}, {0, E, J}, {1, 1, C},
};

// A triangle repeats its third point.
constexpr int kTemplateFaces[][4] = {
    {32, 37, 27, 24}, {41, 21, 33, 28}, {20, 29, 39, 34}, {31, 19, 23, 40}, {37, 32, 17, 30},
    {26, 36, 35, 18}, {35, 36, 5, 2},   {22, 12, 13, 20}, {21, 41, 1, 6},   {22, 38, 15, 12},
    {19, 31, 25, 16}, {25, 31, 9, 10},  {29, 20, 13, 8},  {11, 14, 36, 26}, {37, 30, 3, 0},
    {15, 38, 36, 14}, {38, 22, 7, 4},   {21, 6, 7, 22},   {20, 21, 22, 22}, {9, 31, 29, 8},
    {16, 25, 26, 18}, {25, 10, 11, 26}, {18, 17, 16, 16}, {27, 37, 41, 28}, {32, 24, 23, 19},
    {33, 21, 20, 34}, {39, 29, 31, 40}, {30, 17, 18, 35}, {5, 36, 38, 4},   {35, 2, 3, 30},
    {17, 32, 19, 16}, {1, 41, 37, 0},
};

// The stub end of each axis, in order around the tube.
constexpr std::array<int, 8> kTubeRings[3] = {
    {5, 2, 3, 0, 1, 6, 7, 4},
    {27, 24, 23, 40, 39, 34, 33, 28},
    {12, 13, 8, 9, 10, 11, 14, 15},
};

// Bit 0, 1 or 2 of a corner's number is set when it is mirrored along x, y or z.
bool IsMirrored(int corner, int axis) {
  // Corner 5, binary 101, is mirrored along x and z.
  return corner >> axis & 1;
}
// Each mirroring reverses the sense in which a face runs, and two cancel out. Only corners 1, 2, 4
// and 7 have an odd number of them.
bool TurnsFaces(int corner) {
  return std::popcount(static_cast<unsigned>(corner)) % 2 == 1;
}

class FrameBuilder {
 public:
  FrameBuilder(const std::array<double, 3>& sizes, double tube) {
    for (int axis = 0; axis < 3; ++axis) {
      half_[axis] = sizes[axis] / 2;
      // Measured from the middle of the frame. With a tube of 0.05, a half size of 0.5 gives
      // 0.325, while 0.15 would give -0.025 and becomes 0: the axis collapses.
      stub_end_[axis] = std::max(0.0, half_[axis] - E * tube);
    }
    // Corners must come in ascending order, because a mirrored corner may take over numbers from a
    // lower one.
    for (int corner = 0; corner < kCorners; ++corner) AddCornerPoints(corner, tube);
    for (int corner = 0; corner < kCorners; ++corner) AddCornerFaces(corner);
    for (int axis = 0; axis < 3; ++axis) {
      // On a collapsed axis the stub ends already coincide, and tubes would be faces without area.
      if (!IsCollapsed(axis)) AddTubes(axis);
    }
  }

  MeshData ToMesh() const { return BuilderToMeshData(mesh_, 1); }

 private:
  // The exact comparison holds, since std::max returns 0 itself for an axis that is too short.
  bool IsCollapsed(int axis) const { return stub_end_[axis] == 0; }

  void AddCornerPoints(int corner, double tube) {
    for (int j = 0; j < kCornerPoints; ++j) {
      std::array<double, 3> point;
      int shared_with = -1;
      for (int axis = 0; axis < 3; ++axis) {
        const double inwards = kTemplate[j][axis];
        // The template counts inwards from the outer corner, the mesh outwards from the centre.
        // With half = 0.5 and tube = 0.05, a coordinate of 1 becomes 0.45.
        point[axis] = inwards == E ? stub_end_[axis] : half_[axis] - inwards * tube;
        if (!IsMirrored(corner, axis)) continue;
        point[axis] = -point[axis];
        // The stub ends in the middle plane, where the point coincides with that of the unmirrored
        // corner: with z collapsed, corner 5 takes the number from corner 5 - 4 = 1. A template
        // point has E on one axis at most, so there is one candidate.
        if (inwards == E && IsCollapsed(axis)) shared_with = corner - (1 << axis);
      }
      if (shared_with >= 0) {
        numbers_[corner][j] = numbers_[shared_with][j];
      } else {
        numbers_[corner][j] = static_cast<std::int32_t>(mesh_.points.size());
        mesh_.points.push_back({point[0], point[1], point[2]});
      }
    }
  }

  void AddCornerFaces(int corner) {
    const auto& number = numbers_[corner];
    for (const auto& [a, b, c, d] : kTemplateFaces) {
      BuilderFace face{number[a], number[b], number[c], c == d ? kNoCorner : number[d]};
      // In a triangle the kNoCorner entry has to stay last, so only the first three are reversed.
      if (TurnsFaces(corner)) std::reverse(face.begin(), c == d ? face.end() - 1 : face.end());
      mesh_.faces.push_back(face);
    }
  }

  void AddTubes(int axis) {
    const auto& ring = kTubeRings[axis];
    for (int corner = 0; corner < kCorners; ++corner) {
      // Starting from unmirrored corners alone adds each tube once. Along y these are corners 0,
      // 1, 4 and 5, joined to 2, 3, 6 and 7.
      if (IsMirrored(corner, axis)) continue;
      const auto& near = numbers_[corner];
      const auto& far = numbers_[corner + (1 << axis)];
      for (std::size_t i = 0; i < ring.size(); ++i) {
        const int current = ring[i];
        const int next = ring[(i + 1) % ring.size()];
        // Both corners use the same ring of template points, so equal positions face each other
        // and the sides run straight. The ends stay open, because the stubs continue there.
        BuilderFace face{near[next], near[current], far[current], far[next]};
        if (TurnsFaces(corner)) std::ranges::reverse(face);
        mesh_.faces.push_back(face);
      }
    }
  }

  std::array<double, 3> half_;
  std::array<double, 3> stub_end_;  // 0 for an axis without tubes
  // Index into mesh_.points by corner and template point. Two corners hold the same index where
  // they meet on a collapsed axis.
  std::array<std::array<std::int32_t, kCornerPoints>, kCorners> numbers_;
  FaceListMesh mesh_;
};

}  // namespace

FrameMeshResult BuildFrameMesh(double width, double height, double depth, double thickness) {
  FrameMeshResult result;
  // Written as a negation so that NaN is turned away as well.
  if (!(width > 0 && height > 0 && depth > 0)) return result;

  const double smallest = std::min({width, height, depth});
  // Below half the smallest size, the blocks of opposite corners can't overlap. For 1.2 x 0.6 x
  // 0.8, a thickness of 0.05 is kept, while 0.3 is not below 0.3 and becomes 0.15.
  const double tube = thickness > 0 && thickness < smallest / 2 ? thickness : smallest / 4;
  result.mesh = FrameBuilder({width, height, depth}, tube).ToMesh();
  result.ok = true;
  return result;
}

}  // namespace halvo
