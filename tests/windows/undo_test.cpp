// A designer changes a projector in every way there is, and takes it all back.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

#include "headless/attribute_page.h"
#include "headless/gestures.h"
#include "headless/program.h"
#include "host/description.h"
#include "host/scene_file.h"
#include "interaction/camera_mapping.h"
#include "interaction/hook_stage.h"
#include "paths.h"
#include "projector/view/shift_card.h"
#include "projector/view/view_handles.h"
#include "scene/materials/module_materials.h"
#include "windows/commands/commands.h"
#include "windows/configuration/projector_config_dialog.h"
#include "windows/gadgets/gadget_shell.h"
#include "windows/gadgets/projector_gadgets.h"
#include "windows/manager/projector_manager_dialog.h"

namespace halvo {
namespace {

// What the module adds to a scene by itself follows from the rest: cameras for the slides, and materials of
// catalogue models.
void RemoveOwnNodes(host::Document& scene) {
  RemoveModuleCamerasAndTags(scene.FirstObject());
  for (host::Material *material = scene.FirstMaterial(), *next; material; material = next) {
    next = material->Next();
    if (material->Data().Has(kMaterialMark)) scene.RemoveMaterial(material);
  }
}

class UndoTest : public testing::Test {
 protected:
  UndoTest() {
    host::SetDescriptionFolder(HALVO_SOURCE_DIR "/res/description");
    RegisterProjectorManager();
    RegisterProjectorConfigCommand();
    for (const char* name : {"Left", "Right"}) {
      projector_ = Scene().InsertObject(host::NewObject(kCustomProjectorType));
      projector_->EditParameter(param::kSource, int32_t{0});
      projector_->EditParameter(param::kProjectorId, kOrion12);
      projector_->SetName(name);
    }
    auto wall = host::NewPolygonObject(4, 1);
    wall->Points() = {{-200, -200, 520}, {-200, 200, 520}, {200, 200, 520}, {200, -200, 520}};
    wall->Polygons() = {{0, 1, 2, 3}};
    Scene().InsertObject(std::move(wall));
    // From the side and above.
    View().frame = {0, 0, 1279, 719};
    View().editor_camera = host::RotationFromHpb({std::numbers::pi / 2 + 0.3, -0.3, 0});
    View().editor_camera.off = host::Vector(0, 0, 250) - View().editor_camera.v3 * 1100.0;
    Scene().SetActiveObject(projector_);
    Rest();
  }
  ~UndoTest() override {
    for (const int32_t id : {kProjectorManager, kProjectorConfiguration}) {
      if (host::Dialog* dialog = host::OpenDialog(id)) dialog->Close();
    }
  }

  host::Document& Scene() { return stage_.Scene(); }
  host::View& View() { return Scene().ActiveView(); }
  void Rest() {
    stage_.Settle();
    host::RedrawViews();
    stage_.Settle();
  }
  std::string SavedScene() {
    const auto copy = host::ReadScene(host::WriteScene(Scene()));
    RemoveOwnNodes(*copy);
    return host::WriteScene(*copy);
  }

  void Type(std::int32_t id, const host::Value& value) {
    Scene().StartUndo();
    Scene().AddUndo(host::UndoType::kWholeObject, *projector_);
    projector_->EditParameter(id, value);
    Scene().EndUndo();
  }
  void DragInView(const Point2& from, int right, int down) {
    const host::Point start{static_cast<int>(std::lround(from.x)), static_cast<int>(std::lround(from.y))};
    EXPECT_TRUE(host::Press(
        View(), start,
        {.path = {{start.x + right / 2, start.y + down / 2}, {start.x + right, start.y + down}}}));
  }
  void DragHandle(int id) {
    const HandlePoints points(AsProjector(*projector_).value());
    for (const HandleInView& handle : LayoutViewHandles(points, *projector_, View())) {
      if (handle.id == id) return DragInView(handle.place, 30, -20);
    }
    ADD_FAILURE() << "no handle " << id;
  }
  void DragLensShift() {
    const PixelRect image = ShiftCard(AsProjector(*projector_).value(), View()).Image();
    DragInView({(image.left + image.right) / 2, (image.top + image.bottom) / 2}, 3, -5);
  }
  // The cell of the first row: that of the projector that was added last.
  void DragInManager(int x) {
    host::RunCommand(kProjectorManager);
    const host::Point cell{x, 25};
    host::Press(*host::OpenDialog(kProjectorManager), ProjectorManagerDialog::kRows, cell,
                {.path = {{x - 20, 30}, {x - 40, 35}}});
  }
  void TypeIntoCalculationBlock(const char* text) {
    host::AttributePage page(Scene(), kCustomProjectorType);
    page.SetWidth(410);
    host::CustomGui& block = *page.Gui(param::kCalcBlock);
    host::Press(block, kGadgetArea, {340, 40}, {.double_click = true});
    host::Type(block, text);
    host::PressKey(block, host::key::kReturn);
  }
  void ApplyInPanel(std::int32_t gadget, const host::Value& value) {
    host::RunCommand(kProjectorConfiguration);
    host::Dialog& panel = *host::OpenDialog(kProjectorConfiguration);
    EXPECT_TRUE(host::Change(panel, gadget, value));
    EXPECT_TRUE(host::Press(panel, config::kApply));
  }

  const bool has_gadgets_ = RegisterProjectorGadgets();
  HookStage stage_;
  host::Object* projector_ = nullptr;
};

TEST_F(UndoTest, EveryStepIsTakenBackToTheLastBit) {
  struct Step {
    std::string what;
    std::function<void()> run;
  };
  const auto type = [this](std::int32_t id, const host::Value& value) {
    return Step{"typed " + std::to_string(id), [=, this] { Type(id, value); }};
  };
  const auto handle = [this](int id) {
    return Step{"handle " + std::to_string(id), [=, this] { DragHandle(id); }};
  };
  const auto manager = [this](const char* what, int x) {
    return Step{what, [=, this] { DragInManager(x); }};
  };
  const std::vector<Step> steps = {
      type(param::kDistance, 700.0),
      type(param::kThrowRatio, 2.5),
      manager("width in the manager", 457),
      type(param::kOpticsMode, int32_t{1}),
      type(param::kScreenWidth, 320.0),
      handle(placement_handle::kScreenPoint),
      manager("banking in the manager", 479),
      handle(placement_handle::kScreenWidth),
      manager("target in the manager", 435),
      {"lens shift", [this] { DragLensShift(); }},
      handle(placement_handle::kHalfway),
      type(param::kShownShiftV, 0.1),
      handle(placement_handle::kBanking),
      {"calculation block", [this] { TypeIntoCalculationBlock("2,7"); }},
      handle(placement_handle::kProjector),
      type(param::kColour, host::Vector(1, 0, 0)),
      type(param::kOpticsMode, int32_t{4}),
      type(param::kLux, 900.0),
      type(param::kStacking, true),
      type(param::kStackUnitsCross, int32_t{2}),
      type(param::kFreeFromTarget, true),
      handle(placement_handle::kScreenPoint),
      type(param::kFreeFromTarget, false),
      type(host::param::kPosition, host::Vector(30, 20, -100)),
      {"frame in the panel", [this] { ApplyInPanel(config::kFrame, 1001); }},
      type(param::kProjectorId, kHelio16),
      {"custom projector in the panel", [this] { ApplyInPanel(config::kType, 1); }},
      type(param::kBodyWidth, 64.0),
  };

  std::vector<std::string> scenes;
  for (const Step& step : steps) {
    scenes.push_back(SavedScene());
    step.run();
    Rest();
    EXPECT_TRUE(SavedScene() != scenes.back()) << step.what;
  }
  for (std::size_t i = steps.size(); i-- > 0;) {
    ASSERT_TRUE(Scene().Undo()) << steps[i].what;
    Rest();
    const std::string now = SavedScene();
    const auto differs = std::ranges::mismatch(scenes[i], now).in1 - scenes[i].begin();
    const std::size_t from = std::max<std::ptrdiff_t>(0, differs - 60);
    EXPECT_TRUE(now == scenes[i]) << steps[i].what << "\nbefore: " << scenes[i].substr(from, 200)
                                  << "\nafter:  " << now.substr(from, 200);
  }
  EXPECT_FALSE(Scene().Undo());
}

}  // namespace
}  // namespace halvo
