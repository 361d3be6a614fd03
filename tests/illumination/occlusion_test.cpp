/*
 * Checks which surfaces of a scene interrupt a straight segment, and which surface lies under a
 * pixel. Most tests send one slightly slanted segment from the origin through a wall or a cube and
 * vary its length, the object's visibility, or the objects passed as ignored and as emitter.
 * SceneSurfaces is built anew for each query, so every check sees the document as it stands at
 * that moment.
 */
#include <gtest/gtest.h>

#include "host/viewport.h"
#include "illumination/scene_surfaces.h"

namespace halvo {
namespace {

using host::Vector;
using host::Visibility;

class OcclusionTest : public testing::Test {
 protected:
  // A square of 2 m across the z axis.
  host::PolygonObject* AddWall(double z, host::Object* parent = nullptr) {
    auto wall = host::NewPolygonObject(4, 0);
    wall->Points() = {{-100, -100, 0}, {100, -100, 0}, {100, 100, 0}, {-100, 100, 0}};
    // Repeating the last index makes a triangle. The diagonal runs from lower left to upper right,
    // so a point with x > y lies in polygon 0 and one with x < y in polygon 1.
    wall->Polygons() = {{0, 1, 2, 2}, {0, 2, 3, 3}};  // lower right, upper left
    wall->SetPosition({0, 0, z});
    return static_cast<host::PolygonObject*>(document_.InsertObject(std::move(wall), parent));
  }
  host::Object* AddGroup(host::Object* parent = nullptr) {
    return document_.InsertObject(host::NewObject(host::type::kNull), parent);
  }
  // From the origin along z, a little to the lower right.
  bool Blocked(double distance, const host::Object* ignored = nullptr,
               const host::Object* emitter = nullptr) const {
    // At a wall halfway along, the segment passes (5, -10), which is in polygon 0.
    return SceneSurfaces(document_).SegmentBlocked({}, {10, -20, distance}, ignored, emitter);
  }

  host::Document document_;
};

TEST_F(OcclusionTest, OnlyWhatStandsClearOfBothEndsBlocks) {
  AddWall(500);
  EXPECT_TRUE(Blocked(1000));
  EXPECT_FALSE(Blocked(500)) << "the lit surface itself";
  EXPECT_FALSE(Blocked(400));
  EXPECT_FALSE(Blocked(-1000));
  // A segment that starts on the surface isn't blocked by it, nor is one without any length.
  EXPECT_FALSE(SceneSurfaces(document_).SegmentBlocked({0, 0, 500}, {0, 0, 1000}, nullptr, nullptr));
  EXPECT_FALSE(SceneSurfaces(document_).SegmentBlocked({0, 0, 500}, {0, 0, 500}, nullptr, nullptr));
}

TEST_F(OcclusionTest, DistancesOfAScaledObjectCountInTheScene) {
  host::Object* wall = AddWall(0);
  // The segment crosses the wall's plane at x = 5. Scaled by 0.01 the wall reaches only to x = 1
  // and is missed; scaled by 0.1 it reaches to 10 and is hit.
  wall->SetLocal({{0, 0, 500}, {0.01, 0, 0}, {0, 100, 0}, {0, 0, 7}});
  EXPECT_FALSE(Blocked(1000)) << "2 cm wide";
  wall->SetLocal({{0, 0, 500}, {0.1, 0, 0}, {0, 100, 0}, {0, 0, 7}});
  EXPECT_TRUE(Blocked(1000));
  EXPECT_FALSE(Blocked(490));
}

TEST_F(OcclusionTest, HiddenObjectsCastNoShadowUnlessTheyShowThemselves) {
  host::Object* group = AddGroup();
  host::Object* wall = AddWall(500, AddGroup(group));
  EXPECT_TRUE(Blocked(1000));
  group->editor_visibility = Visibility::kOff;
  EXPECT_FALSE(Blocked(1000));
  // The wall's own kOn outweighs the kOff that it would take over from two levels up.
  wall->editor_visibility = Visibility::kOn;
  EXPECT_TRUE(Blocked(1000));
  wall->SetBits(host::bit::kControlObject);
  EXPECT_FALSE(Blocked(1000)) << "a generator shows it in its own way";
}

TEST_F(OcclusionTest, AGeneratorIsMetByWhatItBuilt) {
  host::Object* cube = document_.InsertObject(host::NewObject(host::type::kCube));
  cube->SetPosition({0, 0, 500});
  // Until the document is evaluated the cube has built no surfaces, so there is nothing to hit.
  EXPECT_FALSE(Blocked(1000));
  document_.Evaluate();
  EXPECT_TRUE(Blocked(1000));
  EXPECT_FALSE(Blocked(1000, cube));
  EXPECT_FALSE(Blocked(1000, nullptr, cube));
  AddWall(300, cube);
  // Switching the cube off hides both what it built and the wall beneath it.
  cube->editor_visibility = Visibility::kOff;
  EXPECT_FALSE(Blocked(1000));
}

TEST_F(OcclusionTest, AGateShadowsItsOwnProjectorBesideTheSlide) {
  host::Object* projector = AddGroup();
  host::PolygonObject* gate = AddWall(500, projector);
  EXPECT_FALSE(Blocked(1000, nullptr, projector));
  host::SelectionTag* slide = gate->InsertTag(host::NewSelectionTag("diapo"));
  // Without the tag, the projector's own parts don't stand in its way. The tag makes the wall a
  // gate, which blocks wherever no polygon is selected.
  EXPECT_TRUE(Blocked(1000, nullptr, projector));
  slide->Select(0);
  EXPECT_FALSE(Blocked(1000, nullptr, projector));
  EXPECT_FALSE(Blocked(1000));
  // This segment crosses at (-10, 5), in the unselected polygon 1, so it is still blocked.
  EXPECT_TRUE(SceneSurfaces(document_).SegmentBlocked({}, {-20, 10, 1000}, nullptr, projector));
  // The tag's name is what makes a gate; under another one the wall counts as an ordinary part of
  // the projector again.
  slide->SetName("glass");
  EXPECT_FALSE(Blocked(1000, nullptr, projector));
}

TEST_F(OcclusionTest, TheNearestSurfaceUnderAPixelIsPicked) {
  host::View& view = document_.ActiveView();
  view.editor_camera = {};
  const Vector pixel = view.WorldToScreen({30, 40, 600});
  EXPECT_FALSE(PickSurfacePoint(view, pixel.x, pixel.y));
  AddWall(900);
  // Inserted after the farther wall, so that distance has to decide.
  AddWall(600);
  const auto hit = PickSurfacePoint(view, pixel.x, pixel.y);
  ASSERT_TRUE(hit);
  EXPECT_LT((hit->point - Vector(30, 40, 600)).Length(), 1e-3);
}

}  // namespace
}  // namespace halvo
