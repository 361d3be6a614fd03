/*
 * Puts a projector and a flat wall into an open document and checks what the light meter writes
 * into the view, both through a sonde object and through the mouse tool. The tests change the
 * selection, the sonde or the mouse position, then redraw and search the text primitives. The
 * fixture's document is the active one, and its picture falls on the wall, so the expected figures
 * follow from the projector's optics.
 */
#include "illumination/meter/meter.h"

#include <gmock/gmock.h>

#include "headless/gestures.h"
#include "headless/script.h"
#include "host/application.h"
#include "projector/stage.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

constexpr std::int32_t kLuxMeter = 1069640;

class MeterTest : public testing::Test {
 protected:
  MeterTest() {
    EXPECT_TRUE(RegisterSonde() && RegisterLuxMeter());
    document_ = host::OpenDocument(std::make_unique<host::Document>());
    host::SetActiveDocument(document_);
    ProjectorOnStage projector(*document_);
    projector.Edit(param::kFreeFromTarget, true);
    projector.Edit(param::kOpticsMode, int32_t{1});
    // A ratio of 1.5 and a width of 400 put the picture at 1.5 * 400 = 600, the depth of the wall
    // below.
    projector.Edit(param::kThrowRatio, 1.5);
    projector.Edit(param::kScreenWidth, 400.0);
    projector->SetLocal({});
    auto wall = host::NewPolygonObject(4, 1);
    wall->Points() = {{-300, -300, 600}, {-300, 300, 600}, {300, 300, 600}, {300, -300, 600}};
    wall->Polygons() = {{0, 1, 2, 3}};
    document_->InsertObject(std::move(wall));
    document_->Evaluate();
    View().frame = {0, 0, 399, 399};
    View().editor_camera = {};
    View().editor_camera.off = {200, 0, -100};
  }
  ~MeterTest() override {
    // The tool is put away while the document still exists, and the active document is cleared
    // last so that no test inherits a closed one.
    host::SetActiveTool(0);
    host::CloseDocument(document_);
    host::SetActiveDocument(nullptr);
  }

  host::View& View() { return document_->ActiveView(); }
  // Draws before reading, so each call reflects the current selection, parameters and mouse
  // position.
  std::vector<std::string> Texts() {
    View().Draw();
    std::vector<std::string> texts;
    for (const host::Primitive& primitive : View().Primitives()) {
      if (primitive.kind == host::Primitive::kText) texts.push_back(primitive.text);
    }
    return texts;
  }
  host::Point PixelOf(const host::Vector& point) {
    const host::Vector pixel = View().WorldToScreen(point);
    return {static_cast<int>(pixel.x), static_cast<int>(pixel.y)};
  }

  Stage stage_;
  host::Script script_;
  host::Document* document_ = nullptr;
};

TEST_F(MeterTest, ASondeTellsItsLightWhileItIsSelected) {
  host::Object* sonde = document_->InsertObject(host::NewObject(kSondeType));
  sonde->SetPosition({100, 20, 600});
  document_->Evaluate();
  EXPECT_GT(sonde->Bounds().half_size.Length(), 1);
  EXPECT_THAT(Texts(), Not(Contains(HasSubstr("lux"))));
  document_->SetActiveObject(sonde);
  // 5000 lumens on 4 m x 2.25 m give 555.6 lux, the way from the origin to (100, 20, 600) is 608.6
  // cm, and 4000 mm over 1920 pixels is 2.08 mm.
  EXPECT_THAT(Texts(), Contains("555.6 lux | 6.09 m | 2.08 mm/px"));
  sonde->EditParameter(2007, false);
  EXPECT_THAT(Texts(), Contains("555.6 lux | 2.08 mm/px"));
  // The picture reaches only to x = 200, so x = 290 is still on the wall but outside the beam.
  sonde->SetPosition({290, 20, 600});
  EXPECT_THAT(Texts(), Contains("No projector lights this point"));
}

TEST_F(MeterTest, TheToolMeasuresUnderTheMouseAndLeavesASonde) {
  host::SetActiveTool(kLuxMeter);
  const host::Point lit = PixelOf({100, 20, 600});
  EXPECT_EQ(host::Hover(View(), lit), host::Cursor::kMeasure);
  EXPECT_THAT(Texts(), Contains(HasSubstr("555.6 lux")));
  host::Hover(View(), {399, 2});
  EXPECT_THAT(Texts(), Not(Contains(HasSubstr("lux"))));

  // Neither a press beside the lit wall nor one with button 2 may leave a sonde; only the plain
  // press on the lit pixel does.
  host::Press(View(), {399, 2});
  host::Press(View(), lit, {.button = 2});
  EXPECT_NE(document_->FirstObject()->Type(), kSondeType);
  host::Press(View(), lit);
  const host::Object* sonde = document_->FirstObject();
  ASSERT_EQ(sonde->Type(), kSondeType);
  EXPECT_EQ(document_->ActiveObject(), sonde);
  EXPECT_NEAR(sonde->Position().z, 600, 1e-3);
  // PixelOf cuts the position to whole pixels, so x and y come back only roughly, while z is fixed
  // by the flat wall.
  EXPECT_LT((sonde->Position() - host::Vector(100, 20, 600)).Length(), 3);
  EXPECT_TRUE(document_->Undo());
  EXPECT_NE(document_->FirstObject()->Type(), kSondeType);
}

}  // namespace
}  // namespace halvo
