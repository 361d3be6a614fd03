/*
 * Places cubes along the x axis and checks how far the scene's bounds reach for the editor, for
 * rendering and with hidden objects included.
 */
#include "scene/scene_bounds.h"

#include <gtest/gtest.h>

#include <cmath>

#include "host/document.h"

namespace halvo {
namespace {

class SceneBounds : public testing::Test {
 protected:
  host::Object* AddCube(double x, host::Object* parent = nullptr) {
    host::Object* cube = document_.InsertObject(host::NewObject(host::type::kCube), parent);
    cube->Data().Set(host::param::kCubeSize, host::Vector(10));
    cube->SetPosition({x, 0, 0});
    return cube;
  }
  double Reach(host::Sight sight) {
    // Positions and visibility change between calls, so the document is evaluated anew before
    // measuring.
    document_.Evaluate();
    return BoundsOfScene(document_, sight).high.x;
  }

  host::Document document_;
};

TEST_F(SceneBounds, CountsWhatIsSeen) {
  using enum host::Sight;
  EXPECT_TRUE(BoundsOfScene(document_, kView).IsEmpty());
  AddCube(0)->SetRotation({0.7853981633974483, 0, 0});
  // Turned by 45 degrees, a cube of 10 reaches half its diagonal, about 7.07.
  EXPECT_NEAR(Reach(kView), 5 * std::sqrt(2), 1e-9);

  host::Object* const far = AddCube(1000);
  host::Object* const below = AddCube(100, far);
  far->editor_visibility = host::Visibility::kOff;
  EXPECT_LT(Reach(kView), 10) << "hidden with the one above it";
  // The child's position counts from its parent: 1000 + 100 + 5.
  EXPECT_EQ(Reach(kRender), 1105);
  below->editor_visibility = host::Visibility::kOn;
  // The child's own kOn overrides the hidden parent.
  EXPECT_EQ(Reach(kView), 1105);
  far->render_visibility = host::Visibility::kOff;
  EXPECT_LT(Reach(kRender), 10);
  EXPECT_EQ(Reach(kHiddenToo), 1105);
}

}  // namespace
}  // namespace halvo
