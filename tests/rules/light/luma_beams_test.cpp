/*
 * Checks the frustum form of a beam and the depth map that gives it shadows. The frustum has to
 * give the same lux as the beam model it was made from. The map is reset, filled with triangles as
 * seen from the lens, and then consulted when the lux at a point is asked for. Its shadows are
 * compared with rays that the test traces itself. The last tests cover the sum over several beams,
 * whole, by a list of indices and by the side of a face.
 */
#include "rules/light/luma_beams.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

namespace halvo {
namespace {

// 2 m wide and 1 m high at 3 m, along +Y from the origin.
BeamModel Beam() {
  return MakeBeamModel("", {0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 1, 0}, 2, 0.5, 1.5, 3, 0, 0, 1000, 0.1);
}

// A wall across the beam at the given depth, from `left` on, wide and high enough for the whole map.
std::vector<LumaTriangle> Wall(double depth, double left) {
  const Vector3D a{left, depth, -50};
  const Vector3D b{50, depth, -50};
  const Vector3D c{50, depth, 50};
  const Vector3D d{left, depth, 50};
  return {{a, b, c}, {c, a, d}};  // windings differ
}

TEST(ProjectorFrustum, LightsLikeTheBeamItself) {
  std::vector<BeamModel> beams(4, Beam());
  beams[1].lens_shift_h = 0.4;
  beams[1].lens_shift_v = -0.3;
  beams[2].lens_shift_v = 0.5;
  beams[2].shift_base_is_height = true;
  beams[3] = MakeBeamModel("", {1, -2, 3}, {0.6, 0.8, 0}, {0, 0, 1}, {-0.8, 0.6, 0}, 3, 0.75, 1.2, 5, 0.1,
                           0.2, 7000, 0.2);
  for (const BeamModel& beam : beams) {
    const LumaBeamSet set{{MakeProjectorFrustum(beam)}, {}};
    int lit = 0;
    for (int i = 0; i < 1000; ++i) {
      // The points form a 10 x 10 x 10 grid that starts behind the first lens, at y = -0.9, and
      // reaches past the sides, so both lit and dark points are compared.
      const Vector3D p{i % 10 * 0.613 - 2.7, i / 10 % 10 * 0.571 - 0.9, i / 100 * 0.437 - 1.1};
      double lux = 0;
      double distance = 0;
      lit += LuxAndDistanceAtPoint(beam, p, lux, distance);
      // The tolerance scales with the lux, so where the beam is dark the frustum must give exactly
      // 0.
      EXPECT_NEAR(LuxFromFrustums(set, p), lux, lux * 1e-12);
    }
    // Agreement on darkness alone would prove little.
    EXPECT_GT(lit, 10);
  }
}

TEST(ProjectorFrustum, BoxesBeyondOneSideAreOut) {
  const ProjectorFrustum frustum = MakeProjectorFrustum(Beam());
  const struct {
    const char* what;
    Vector3D low;
    Vector3D high;
    bool touches;
  } cases[] = {
      {"inside", {-0.1, 3, -0.1}, {0.1, 3.1, 0.1}, true},
      {"around the whole beam", {-9, -9, -9}, {9, 9, 9}, true},
      {"behind", {-9, -2, -9}, {9, -1, 9}, false},
      {"to the right", {1.1, 1, -1}, {2, 3, 1}, false},
      {"to the left", {-2, 1, -1}, {-1.1, 3, 1}, false},
      {"above", {-1, 1, 0.6}, {1, 3, 2}, false},
      {"below", {-1, 1, -2}, {1, 3, -0.6}, false},
      {"across a side, no corner inside", {0.5, 2.9, -9}, {9, 3, 9}, true},
  };
  // The test may keep a box that the beam misses, but must not drop one that it meets. The last
  // case has no corner in the beam and still counts.
  for (const auto& c : cases) EXPECT_EQ(FrustumMayTouchBox(frustum, c.low, c.high), c.touches) << c.what;
  EXPECT_FALSE(FrustumMayTouchPoints(frustum, {}));
  EXPECT_FALSE(FrustumMayTouchBox({}, {-9, -9, -9}, {9, 9, 9}));

  // The 7 must be gone afterwards: the list is replaced, not extended. The empty frustum in the
  // middle is left out, yet the indices keep counting it.
  std::vector<int> touching = {7};
  FrustumsTouchingBox(std::vector{frustum, ProjectorFrustum{}, frustum}, {-1, 1, -1}, {1, 3, 1}, touching);
  EXPECT_EQ(touching, (std::vector{0, 2}));
}

TEST(ProjectorFrustum, HashFollowsTheLight) {
  const auto hash = [](const BeamModel& beam) { return FrustumHash(MakeProjectorFrustum(beam)); };
  EXPECT_EQ(hash(Beam()), hash(Beam()));
  BeamModel renamed = Beam();
  renamed.name.push_back('A');
  EXPECT_EQ(hash(renamed), hash(Beam()));
  for (double BeamModel::*field :
       {&BeamModel::screen_width, &BeamModel::aspect, &BeamModel::screen_distance, &BeamModel::lens_shift_h,
        &BeamModel::lens_shift_v, &BeamModel::lumens, &BeamModel::aperture_width}) {
    BeamModel changed = Beam();
    // One field at a time moves by about 0.01, starting from a fresh beam, so a field left out of
    // the hash can't hide behind another.
    changed.*field = std::nextafter(changed.*field + 0.01, 9);
    EXPECT_NE(hash(changed), hash(Beam()));
  }
}

class Shadows : public testing::Test {
 protected:
  void Draw(const std::vector<LumaTriangle>& triangles) {
    RasterizeDepthTriangles(map, beams.frustums[0], triangles);
  }
  double Lux(const Vector3D& point) const { return LuxFromFrustums(beams, point); }

  OcclusionDepthMap map = [] {
    OcclusionDepthMap empty;
    ResetOcclusionDepthMap(empty, 64);
    return empty;
  }();
  // The set keeps the address of the map, so what is drawn later shows in the lux without building
  // the set again.
  LumaBeamSet beams{{MakeProjectorFrustum(Beam())}, {&map}};
};

TEST_F(Shadows, FallBehindWhatStandsInTheBeam) {
  EXPECT_GT(Lux({0.5, 3, 0}), 0);
  Draw(Wall(2, 0));
  EXPECT_EQ(Lux({0.5, 3, 0}), 0);
  EXPECT_GT(Lux({-0.5, 3, 0}), 0);
  EXPECT_GT(Lux({0.001, 3, 0}) + Lux({-0.001, 3, 0}), 0) << "the border is sharper than a cell of the map";
  // With the sum above, this says that exactly one of the two points, 1 mm to either side of the
  // border, is lit.
  EXPECT_EQ(Lux({0.001, 3, 0}) * Lux({-0.001, 3, 0}), 0);
  EXPECT_GT(Lux({0.2, 1.9, 0}), 0) << "in front of the wall";
  EXPECT_GT(Lux({0.2, 2, 0}), 0) << "on the wall";
  EXPECT_EQ(Lux({0.2, 2.005, 0}), 0) << "close behind it";
  // This wall is farther away and drawn later, and must not overwrite the nearer depth.
  Draw(Wall(2.5, -50));
  EXPECT_EQ(Lux({0.2, 2.005, 0}), 0) << "the nearer wall stays";
}

// Wherever a point lies among triangles of all sizes, drawn in any order, it is hidden exactly when one of
// them stands on its way to the lens.
TEST_F(Shadows, AreThoseOfRays) {
  // A fixed seed makes failures repeatable. The numbers are scaled by hand because the standard
  // distributions may differ between libraries.
  std::mt19937 random(7);
  const auto between = [&](double low, double high) {
    return low + (high - low) * static_cast<double>(random()) / std::mt19937::max();
  };
  std::vector<LumaTriangle> triangles;
  for (int i = 0; i < 60; ++i) {
    const double size = i % 20 == 0 ? 1 : 0.15;
    // Every fifth triangle may have its middle behind the lens, so that some cross the lens plane.
    const Vector3D middle{between(-0.8, 0.8), between(i % 5 == 0 ? -0.5 : 1.5, 4), between(-0.4, 0.4)};
    const auto corner = [&] {
      return middle + Vector3D{between(-size, size), between(-size, size), between(-size, size)};
    };
    triangles.push_back({corner(), corner(), corner()});
  }
  Draw(triangles);

  const auto hit_at = [](const LumaTriangle& t, const Vector3D& way) {  // in parts of the way
    const Vector3D normal = Cross(t.b - t.a, t.c - t.a);
    // The lens is the origin, so 0 is the lens and 1 the point itself. A hit at 0.5 lies halfway
    // between them.
    const double part = Dot(t.a, normal) / Dot(way, normal);
    const Vector3D hit = way * part;
    // The normal comes from the same winding as the edges, so the three checks work for either
    // winding. A miss returns -1, which the caller's limits reject.
    const bool inside = Dot(Cross(t.b - t.a, hit - t.a), normal) >= 0 &&
                        Dot(Cross(t.c - t.b, hit - t.b), normal) >= 0 &&
                        Dot(Cross(t.a - t.c, hit - t.c), normal) >= 0;
    return inside ? part : -1;
  };
  int hidden = 0, lit = 0;
  for (int i = 0; i < 20000; ++i) {
    const double depth = between(0.5, 5);
    // The beam spans a third of the depth to either side and a sixth up and down. The points stay
    // just within that, so a dark one can only be in shadow.
    const Vector3D point{between(-0.33, 0.33) * depth, depth, between(-0.16, 0.16) * depth};
    const bool blocked = std::ranges::any_of(triangles, [&](const LumaTriangle& triangle) {
      const double part = hit_at(triangle, point);
      // A hit less than 0.02 in front of the lens plane doesn't count, nor does one within the
      // margin at either end of the way.
      return part * depth > 0.02 && part > kSegmentMargin && part < 1 - kSegmentMargin;
    });
    ASSERT_EQ(Lux(point) > 0, !blocked) << i;
    ++(blocked ? hidden : lit);
  }
  EXPECT_GT(std::min(hidden, lit), 500);
}

TEST_F(Shadows, ALensCloseToAFloorLightsAllOfIt) {
  for (const double height : {0.001, 0.01, 0.1}) {
    // The map keeps the nearest surface, so the higher floor of the previous round would put this
    // one in shadow.
    ResetOcclusionDepthMap(map, 64);
    Draw({{{-50, -9, -height}, {50, -9, -height}, {0, 90, -height}}});
    // The lower border of the beam meets the floor at 6 times the height, so 7 starts inside. The
    // floor is seen at an ever flatter angle from there and must not shadow itself.
    for (double y = height * 7; y < 30; y *= 1.01)
      EXPECT_GT(Lux({0.1 * y, y, -height}), 0) << height << " " << y;
  }
}

TEST_F(Shadows, OnlySurfacesInFrontOfTheLensCount) {
  // At 0.015 this wall is too close to the lens to count, and the next one is behind it.
  Draw(Wall(0.015, -50));
  Draw(Wall(-1, -50));
  EXPECT_GT(Lux({0, 3, 0}), 0);
}

TEST_F(Shadows, ResetAlwaysLeavesACell) {
  ResetOcclusionDepthMap(map, -3);
  EXPECT_EQ(map.size, 1);
  EXPECT_EQ(map.cells.size(), 1u);
}

TEST(LuxOnFace, IsThatOfTheLensesBeforeIt) {
  const BeamModel back =
      MakeBeamModel("", {0, 6, 0}, {-1, 0, 0}, {0, 0, 1}, {0, -1, 0}, 2, 0.5, 1.5, 3, 0, 0, 500, 0.1);
  const LumaBeamSet beams{{MakeProjectorFrustum(Beam()), MakeProjectorFrustum(back)}, {}};
  EXPECT_DOUBLE_EQ(LuxOnFace(beams, {0, 3, 0}, {0, -1, 0}), 500);
  // The normal points at the second lens, whose 500 lumens on 2 m² give 250 lux. The first beam
  // arrives from the other side and adds nothing.
  EXPECT_DOUBLE_EQ(LuxOnFace(beams, {0, 3, 0}, {0, 1, 0}), 250);
  EXPECT_EQ(LuxOnFace(beams, {0, 3, 0}, {1, 0, 0}), 0) << "the light passes along it";
}

TEST(LuxFromFrustums, AddsTheListedBeams) {
  BeamModel dark = Beam();
  dark.lumens = 0;
  const ProjectorFrustum frustum = MakeProjectorFrustum(Beam());
  const LumaBeamSet beams{{frustum, MakeProjectorFrustum(dark), frustum, ProjectorFrustum{}}, {}};
  EXPECT_DOUBLE_EQ(LuxFromFrustums(beams, {0, 3, 0}), 1000);
  // Only index 2 adds light: -1 and 4 are out of range, 1 is dark and 3 is an empty frustum.
  EXPECT_DOUBLE_EQ(LuxFromFrustums(beams, {0, 3, 0}, std::vector{2, -1, 4, 1, 3}), 500);
  // An empty list means no beams, unlike a call without a list, which adds up the whole set.
  EXPECT_EQ(LuxFromFrustums(beams, {0, 3, 0}, std::span<const int>{}), 0);
}

}  // namespace
}  // namespace halvo
