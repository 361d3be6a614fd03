/*
 * Measures the light that one known beam throws on flat or bent polygons, and checks when a shadow
 * map is rebuilt. The fixture keeps a single map across calls of Build, so a second call within a
 * test shows what is reused, measured again or refined. The scene test instead edits receivers,
 * settles the geometry, updates the depth maps and reads the lux behind a card.
 */
#include "rules/light/luma_tiles.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>

#include "rules/light/luma_scene.h"

namespace halvo {
namespace {

// 4 m wide and 2 m high at 6 m, along the scene's +Z from its origin: 1000 / 8 lux there.
LumaBeamSet OneBeam(double lumens = 1000) {
  // Beams are in metres with the second and third axes swapped against the polygons, so the lit
  // corner (200, 100, 600) is (2, 6, 1) here.
  const BeamModel beam =
      MakeBeamModel("", {0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 1, 0}, 4, 0.5, 1.5, 6, 0, 0, lumens, 0);
  return {{MakeProjectorFrustum(beam)}, {}};
}

// The corners run so that the normal of the first two edges points along -Z, back towards the
// beam's origin.
LumaPolygon Square(double x, double y, double size) {
  return {{{{x, y, 600}, {x, y + size, 600}, {x + size, y + size, 600}, {x + size, y, 600}}}, 7, 0};
}

class LumaTilesTest : public testing::Test {
 protected:
  // The hash stands for the beam's state: equal hashes let tiles from the previous call be kept,
  // and other lumens force them to be measured again.
  void Build(const std::vector<LumaPolygon>& polygons, const LumaDetail& detail = {}, double lumens = 1000) {
    const LumaBeamSet beams = OneBeam(lumens);
    const std::uint64_t hash = FrustumHash(beams.frustums[0]);
    BuildLumaMap(map_, polygons, beams, {&hash, 1}, detail);
  }
  // Sums the cells whose four corners all lie within 2 % of the given lux, so a cell across the
  // light's edge counts for nothing. A cell's area is that of its two triangles along the diagonal
  // from corner 0 to corner 2.
  double Area(double lux) const {
    double area = 0;
    for (const auto& tile : map_.tiles) {
      for (const LumaCell& cell : tile->cells) {
        const bool alike =
            std::ranges::all_of(cell, [&](auto& s) { return std::abs(s.lux - lux) < 0.02 * lux; });
        const Vector3D across = cell[2].place - cell[0].place;
        if (alike) {
          area +=
              (Cross(cell[1].place - cell[0].place, across) + Cross(across, cell[3].place - cell[0].place))
                  .Length() /
              2;
        }
      }
    }
    return area;
  }

  LumaMap map_;
};

TEST_F(LumaTilesTest, FineCellsFollowTheEdgeOfTheLight) {
  Build({Square(-300, -300, 600)}, {.cell_size = 10, .refinement = 0});
  const double coarse = Area(125);
  EXPECT_NEAR(coarse, 400 * 200, 12000);
  Build({Square(-300, -300, 600)}, {.cell_size = 10, .refinement = 4});
  // The lit area is 400 by 200, or 80000. Refinement cuts the allowed error from 15 % to 1.5 %,
  // because fewer and smaller cells straddle the edge.
  EXPECT_NEAR(Area(125), 400 * 200, 1200);
  EXPECT_GT(Area(125), coarse);
  EXPECT_FALSE(map_.partial);
}

TEST_F(LumaTilesTest, OnlyNewLightIsMeasured) {
  const std::vector<LumaPolygon> wall{Square(-300, -300, 600)};
  Build(wall);
  EXPECT_EQ(map_.measured_tiles, map_.tiles.size());
  const std::size_t cells = map_.cells;
  Build(wall);
  EXPECT_EQ(map_.measured_tiles, 0u);
  EXPECT_EQ(map_.cells, cells);
  Build(wall, {}, 2000);
  EXPECT_EQ(map_.measured_tiles, map_.tiles.size());
  EXPECT_NEAR(map_.tiles[map_.tiles.size() / 2]->cells[0][0].lux, 250, 2);
}

TEST_F(LumaTilesTest, BordersOfTheLightAreStraightLines) {
  LumaPolygon wall = Square(-300, -300, 600);
  // Turns the wall by a 3-4-5 angle, so that the light's borders cross the grid at a slant. The
  // lit corners are 224 from the middle and the wall's sides 300, so it still catches the whole
  // beam.
  for (Vector3D& corner : wall.corners)
    corner = {corner.x * 0.8 - corner.y * 0.6, corner.x * 0.6 + corner.y * 0.8, 600};
  Build({wall});
  EXPECT_NEAR(Area(125), 400 * 200, 40) << "its corners alone are cut off";
  for (const auto& tile : map_.tiles) {
    for (const LumaCell& cell : tile->cells) {
      for (const LumaSample& corner : cell) {
        EXPECT_LT(std::max(std::abs(corner.place.x) - 200, std::abs(corner.place.y) - 100), 0.2);
      }
    }
  }
}

TEST_F(LumaTilesTest, ABentPolygonIsTheTwoTrianglesThatEverybodySees) {
  LumaPolygon sail = Square(-50, -50, 100);
  sail.corners[3].z -= 40;
  Build({sail});
  // Raising corner 3 leaves corners 0, 1 and 2 in the plane z = 600; this is the normal of the
  // other triangle, 0, 2, 3. Every sample has to lie in one of the two planes.
  const Vector3D normal =
      Cross(sail.corners[2] - sail.corners[0], sail.corners[3] - sail.corners[0]).Normalized();
  for (const auto& tile : map_.tiles) {
    for (const LumaCell& cell : tile->cells) {
      for (const auto& [place, lux] : cell) {
        const double off_second = Dot(place - sail.corners[0], normal);
        EXPECT_LT(std::min(std::abs(place.z - 600), std::abs(off_second)), 1e-9);
      }
    }
  }
  // Without enough cells the loop above would prove nothing.
  EXPECT_GT(map_.cells, 100u);
}

TEST_F(LumaTilesTest, DarkSurfacesAreLeftOutUnlessAskedFor) {
  Build({Square(500, 0, 100)});
  EXPECT_TRUE(map_.tiles.empty());
  Build({Square(500, 0, 100)}, {.show_unlit = true});
  EXPECT_EQ(map_.cells, 2u) << "both faces";
}

TEST_F(LumaTilesTest, BudgetsHoldAndWhatTheyLeftCoarseIsRefinedLater) {
  std::vector<LumaPolygon> walls;
  for (int i = 0; i < 100; ++i) {
    walls.push_back(Square(-300, -300, 600));
    walls.back().index = i;
  }
  const LumaDetail fine{.cell_size = 0.2, .refinement = 4};
  Build(walls, fine);
  EXPECT_TRUE(map_.partial);
  EXPECT_LE(map_.cells, static_cast<std::size_t>(kLumaCells));
  EXPECT_LE(map_.samples, kLumaSamples);
  // The map that ran out of budget is kept. A single wall fits, so its coarse tiles may not simply
  // be taken over as finished.
  walls.resize(1);
  Build(walls, fine);
  EXPECT_FALSE(map_.partial);
}

TEST(LumaScene, AShadowMapIsRebuiltWhereSomethingChanged) {
  LumaScene scene;
  LumaBeamSet beams = OneBeam();
  const std::vector<std::uint64_t> keys{1};
  // The line from the origin to the probe (0.2, 6, -0.2) passes y = 3 at (0.1, 3, -0.1), which is
  // inside the triangle for x = 0 and far outside it for x = 50.
  const auto triangle_at = [](double x) {
    return std::vector<LumaTriangle>{{{x, 3, -1}, {x + 1, 3, -1}, {x, 3, 1}}};
  };
  const auto update = [&] {
    // The geometry has to be settled before the maps are updated, as the return value counts the
    // maps rebuilt for this one change.
    SettleGeometry(scene);
    UpdateOcclusionDepthMaps(scene, beams, keys, 64);
    return scene.maps_rebuilt;
  };
  LumaReceiver& card = scene.receivers[10];
  ReplaceGeometry(scene, card, 0, triangle_at(0));
  EXPECT_EQ(update(), 1);
  EXPECT_EQ(LuxFromFrustums(beams, {0.2, 6, -0.2}), 0);
  EXPECT_EQ(update(), 0);

  // The host built the same card anew.
  ReplaceGeometry(scene, scene.receivers[11], 0, triangle_at(0));
  // The reference to receiver 10 is still used after 11 was added, so the container must not move
  // its elements. The old triangles are taken out before the receiver is erased.
  ReplaceGeometry(scene, card, 0, {});
  scene.receivers.erase(10);
  EXPECT_EQ(update(), 0);

  ReplaceGeometry(scene, scene.receivers[12], 0, triangle_at(50));
  EXPECT_EQ(update(), 0) << "far from the beam";
  ReplaceGeometry(scene, scene.receivers[11], 0, triangle_at(50));
  EXPECT_EQ(update(), 1);
  EXPECT_GT(LuxFromFrustums(beams, {0.2, 6, -0.2}), 0);
  // The number passed here equals the beam's key, and such triangles cast no shadow in that beam.
  ReplaceGeometry(scene, scene.receivers[11], 1, triangle_at(0));
  update();
  EXPECT_GT(LuxFromFrustums(beams, {0.2, 6, -0.2}), 0) << "a part of the projector itself";
}

}  // namespace
}  // namespace halvo
