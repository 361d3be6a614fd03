// What can be read in the pictures of a report.
#include "report/pages/frame_render.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <optional>

#include "host/ids.h"
#include "projector/slides/projector_materials.h"
#include "projector/stage.h"
#include "report/document/scene_data.h"
#include "shader/test_pattern_shader.h"
#include "shell/projector_prefs.h"
#include "small_objects/small_objects.h"

namespace halvo {
namespace {

constexpr std::int32_t kOrionMirrorLens = 2;
constexpr std::int32_t kExternalRenderer = 1036219;

// Each test starts with a wall facing an Orion 12 projector. The node and the test pattern shader
// are registered before the projector is made from them.
class FrameRenderTest : public testing::Test {
 protected:
  FrameRenderTest() {
    RegisterOpenBox();
    RegisterTestPatternShader();
    AddCube({0, 0, 250}, {2000, 2000, 20});
    projector_.emplace(document_, kOrion12);
    projector_->Edit(param::kScreenWidth, 240.0);
  }

  void AddCube(const host::Vector& place, const host::Vector& size) {
    auto cube = host::NewObject(host::type::kCube);
    cube->SetPosition(place);
    cube->Data().Set(host::param::kCubeSize, size);
    document_.InsertObject(std::move(cube));
    document_.Evaluate();
  }
  // The width is fixed at 160 whatever the request says, and a height of 0 becomes 100, so a test
  // names a height when the shape matters.
  std::unique_ptr<host::Bitmap> Render(FrameRequest request) {
    request.width = 160;
    if (request.height == 0) request.height = 100;
    std::string error;
    auto picture = RenderReportFrame(document_, request, 60, error);
    EXPECT_TRUE(picture) << error;
    return picture;
  }
  // One key is source, pattern and solo at once: the picture is taken from the projector's own
  // view, with its test pattern and without the light of others.
  std::unique_ptr<host::Bitmap> RenderPattern(int height = 100) {
    const std::string key = ProjectorKey(**projector_);
    return Render({.source_key = key, .height = height, .test_pattern_keys = {key}, .solo_key = key});
  }

  Stage stage_;
  host::Document document_;
  // Optional because it can be built only in the constructor's body, after the registrations.
  // Declared after the document, so it is destroyed before it.
  std::optional<ProjectorOnStage> projector_;
};

// Averages all bytes of the rows from first_row up to but not including end, so 60 and 100 read
// rows 60 to 99. The range must not be empty, since its length is the divisor.
double MeanOf(const host::Bitmap& picture, int first_row, int end) {
  double sum = 0;
  for (int y = first_row; y < end; ++y) {
    const auto row = picture.Row(y);
    sum += std::accumulate(row.begin(), row.end(), 0.0) / static_cast<double>(row.size());
  }
  return sum / (end - first_row);
}
double MeanOf(const host::Bitmap& picture) {
  return MeanOf(picture, 0, picture.Height());
}

TEST_F(FrameRenderTest, AStackIsAsBrightAsOneMachine) {
  const double one = MeanOf(*RenderPattern());
  projector_->Edit(param::kStacking, true);
  projector_->Edit(param::kStackUnits, 2);
  EXPECT_NEAR(MeanOf(*RenderPattern()), one, 10);
}

TEST_F(FrameRenderTest, AnExternalRendererOfTheSceneTakesNoLightAway) {
  // The preference is shared beyond this fixture, so the last line of the test sets it to 1.0
  // again.
  EditPrefs([](host::Container& prefs) { prefs.Set(pref::kLuminousSlides, 0.0); });
  UpdateProjectorNode(**projector_);
  const double before = MeanOf(*RenderPattern());
  document_.ActiveRenderSettings().Data().Set(host::param::kRenderEngine, kExternalRenderer);
  document_.Evaluate();
  EXPECT_NEAR(MeanOf(*RenderPattern()), before, 1);
  EditPrefs([](host::Container& prefs) { prefs.Set(pref::kLuminousSlides, 1.0); });
}

// A mirror throws the picture back over the machine.
TEST_F(FrameRenderTest, AMachineDoesNotStandInItsOwnView) {
  projector_->Edit(param::kLensId, kOrionMirrorLens);
  const auto picture = RenderPattern();
  // A body standing in one band would pull the two means apart. Rows 40 to 59 are left out.
  EXPECT_NEAR(MeanOf(*picture, 60, 100), MeanOf(*picture, 0, 40), 20);
}

// The wall beside the picture is in view, on both sides or above and below.
TEST_F(FrameRenderTest, AFrameOfAnotherShapeShowsTheWholePicture) {
  const auto width_of_light = [](const host::Bitmap& picture) {
    const auto row = picture.Row(picture.Height() / 4);
    // A pixel has three bytes, so 240 bright bytes in a row count as 80 pixels.
    return std::ranges::count_if(row, [](std::uint8_t value) { return value > 100; }) / 3;
  };
  EXPECT_GT(width_of_light(*RenderPattern(100)), 150);
  // At 160 by 50 the 1.6:1 picture is limited by the height: 50 * 1.6 = 80 pixels of light, with
  // dark wall at both sides.
  EXPECT_NEAR(static_cast<double>(width_of_light(*RenderPattern(50))), 80, 4);
}

TEST_F(FrameRenderTest, NoLightGoesThroughAWallOnThePlan) {
  AddCube({0, -100, 0}, {4000, 10, 4000});
  // Reads the top 40 rows of the plan. The lamp must make no difference there, because the cube at
  // y = -100 stands between.
  const auto behind_wall = [&] { return MeanOf(*Render({.source_key = "top"}), 0, 40); };
  const double lit = behind_wall();
  projector_->Edit(param::kLamp, false);
  EXPECT_NEAR(behind_wall(), lit, 0.5);
}

}  // namespace
}  // namespace halvo
