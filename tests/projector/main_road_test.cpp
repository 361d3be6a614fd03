// A designer's way from a new projector to the picture on the wall.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <set>

#include "headless/script.h"
#include "host/scene_file.h"
#include "projector/state/lit_cone.h"
#include "rules/light/scene_beam.h"
#include "scene/rig_search.h"
#include "stage.h"

namespace halvo {
namespace {

using host::Vector;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::SizeIs;

class MainRoadTest : public testing::Test {
 protected:
  Stage stage_;
  host::Document document_;
};

// Compares each coordinate on its own, to within 1e-6. The numbers are copied into the matcher, so
// a temporary vector can be passed.
auto Near(const Vector& v) {
  return testing::AllOf(testing::Field(&Vector::x, DoubleNear(v.x, 1e-6)),
                        testing::Field(&Vector::y, DoubleNear(v.y, 1e-6)),
                        testing::Field(&Vector::z, DoubleNear(v.z, 1e-6)));
}

// Gives a pointer into the built cache, or null without such a part. An edit may build the cache
// anew, so the callers copy the place at once and look the part up again afterwards.
const host::Object* BodyOf(const host::Object& projector) {
  const host::Object* part = projector.Cache()->FirstChild();
  while (part && part->Name() != "Body") part = part->Next();
  return part;
}

// The corners of what is drawn with a picture, such as the glow of a screen (4) or a side of a beam (3).
std::vector<std::vector<Vector>> DrawnPictures(host::Document& document, size_t corners) {
  // Draws first, so that the primitives belong to the present state of the document and not to an
  // earlier draw.
  document.ActiveView().Draw();
  std::vector<std::vector<Vector>> pictures;
  for (const host::Primitive& drawn : document.ActiveView().Primitives()) {
    // The number of corners tells the screen from the sides of a beam. The points are copied, so a
    // result can be held against that of a later draw.
    if (drawn.bitmap && !drawn.on_screen && drawn.points.size() == corners) pictures.push_back(drawn.points);
  }
  return pictures;
}

TEST_F(MainRoadTest, NewProjectorDescribesItsImage) {
  const ProjectorOnStage projector(document_);
  // 5 m away with a throw ratio of 0.8: 6.25 m wide, 3255 um a pixel, 5000 lm on 21.97 square metres.
  EXPECT_EQ(projector.Text(param::kMatrixText), "1920 x 1080");
  EXPECT_EQ(projector.Text(param::kWidthText), "6.25 m");
  EXPECT_EQ(projector.Text(param::kDistanceText), "5.00 m");
  EXPECT_EQ(projector.Text(param::kPixelSizeText), "3.26 mm");
  EXPECT_EQ(projector.Text(param::kLuxText), "228 lux");
  // No model was picked, so there is no lens whose range could be shown.
  EXPECT_EQ(projector.Text(param::kBuiltLensWindowText), "N/A (Custom)");
}

TEST_F(MainRoadTest, PickedModelBringsItsLensNameAndLight) {
  const ProjectorOnStage projector(document_, kOrion12);
  EXPECT_EQ(projector->Name(), "Aurivex Orion 12 – Orion standard zoom");
  EXPECT_EQ(projector.Text(param::kLumensText), "12500 lumens");
  EXPECT_EQ(projector.Text(param::kMatrixText), "1920 x 1200");
  // This is a count and not the id of a lens: one lens makes the ratio.
  EXPECT_EQ(projector.Text(param::kBuiltLens), "1");
}

TEST_F(MainRoadTest, AnotherModelComesToWhereTheProjectorStands) {
  constexpr std::int32_t kMonolith25 = 8;  // its lens is chosen anew for the ratio that its formulas give
  const ProjectorOnStage projector(document_, kMonolith25);
  // The new model's own formulas must not shift the object: it stays at the origin and its wall 5
  // m away.
  EXPECT_THAT(projector->Global().off, Near({0, 0, 0}));
  EXPECT_EQ(projector.Text(param::kDistanceText), "5.00 m");
}

TEST_F(MainRoadTest, DistanceMovesTheProjectorAndWidthChoosesTheLens) {
  ProjectorOnStage projector(document_, kOrion12);
  // The wall is the fixed end. It is read before the edit, and the object has to back away from it
  // along z.
  const Vector wall = projector.ScreenPoint();
  projector.Edit(param::kDistance, 800.0);
  EXPECT_THAT(projector->Global().off, Near(wall - Vector(0, 0, 800)));
  EXPECT_EQ(projector.Text(param::kDistanceText), "8.00 m");

  // From here the body is what has to stay. The object itself goes 8 cm nearer to the wall with
  // the longer lens, so its own place would not do for this check.
  const Vector body = BodyOf(*projector)->Global().off;
  projector.Edit(param::kOpticsMode, int32_t{1});
  projector.Edit(param::kScreenWidth, 400.0);
  EXPECT_THAT(projector.ScreenPoint(), Near(wall));
  EXPECT_EQ(projector->Name(), "Aurivex Orion 12 – Orion long zoom");
  EXPECT_EQ(projector.Text(param::kLuxText), "1250 lux");  // 12500 lm on 4 m x 2.5 m
  // The machine stays where it stands, and the longer lens reaches 8 cm further.
  EXPECT_THAT(BodyOf(*projector)->Global().off, Near(body));
  EXPECT_EQ(projector.Text(param::kDistanceText), "7.92 m");
  // 792 / 400 = 1.98: the ratio follows from the corrected distance and not from the 800 that was
  // typed.
  EXPECT_NEAR(projector.Real(param::kThrowRatio), 1.98, 1e-9);
}

TEST_F(MainRoadTest, TypedDistanceHoldsWhenItTakesAnotherLens) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kDistance, 1500.0);
  projector.Edit(param::kThrowRatio, 1.704);  // the end of a zoom's range, which is shorter from close by
  projector.Edit(param::kDistance, 340.0);
  EXPECT_EQ(projector->Name(), "Aurivex Orion 12 – Orion long zoom");
  EXPECT_EQ(projector.Text(param::kDistanceText), "3.40 m");
  // A typed width may cost a few centimetres of distance when the lens changes, but a typed
  // distance may not: the object has to stand exactly 340 before the wall, and not just show it in
  // the text.
  EXPECT_THAT(projector->Global().off, Near(projector.ScreenPoint() - Vector(0, 0, 340)));
}

TEST_F(MainRoadTest, ImageThatGrowsWithTheLightGetsTheLensForIt) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kOpticsMode, int32_t{4});
  // 12500 lm at 1500 lux cover 8.33 square metres, which at 1920 x 1200 is 3.65 m wide, a ratio of
  // about 1.37.
  projector.Edit(param::kLux, 1500.0);
  EXPECT_EQ(projector->Data().GetInt(param::kLensId), 4);  // 3.65 m from 5 m
  // The lux stays the given value, so the second machine makes the image grow and the ratio falls
  // to about 500 / 516 = 0.97.
  projector.Edit(param::kStacking, true);
  // Twice the light on twice the area: 5.16 m, which takes the short zoom. The stack still looks straight
  // ahead.
  EXPECT_EQ(projector.Text(param::kWidthText), "5.16 m");
  EXPECT_EQ(projector->Data().GetInt(param::kLensId), 3);
  // Neither the new lens nor the added machine may tilt the object or lift it off the height of
  // its screen point.
  EXPECT_THAT(projector->Global().v3, Near({0, 0, 1}));
  EXPECT_NEAR(projector->Global().off.y, projector.ScreenPoint().y, 1e-6);
}

TEST_F(MainRoadTest, LensOfAStackIsChosenForTheLightOfAllItsMachines) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kStacking, true);
  projector.Edit(param::kOpticsMode, int32_t{4});
  // The last two ask for a little more than the short zoom makes. For one machine it would be the next zoom.
  for (const double lux : {1500.0, 1700.0, 1760.0}) {
    projector.Edit(param::kLux, lux);
    EXPECT_EQ(projector->Data().GetInt(param::kLensId), 3) << lux;
  }
}

TEST_F(MainRoadTest, ProjectorMovedAcrossAGapBetweenItsLensesGetsTheLensThatItsImageTakes) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kDistance, 1800.0);
  projector.Edit(param::kOpticsMode, int32_t{1});
  projector.Edit(param::kScreenWidth, 930.0);
  // The wall is at z 500, so from here a width of 930 would ask for about 480 / 930 = 0.52. That
  // lies in the gap between the lenses, and lens 2 is taken at 0.38.
  projector->SetPosition({0, 0, 20});
  document_.Evaluate();
  EXPECT_NEAR(projector.Real(param::kThrowRatio), 0.38, 1e-5);
  EXPECT_EQ(projector->Data().GetInt(param::kLensId), 2);
}

TEST_F(MainRoadTest, NewTargetStandsAtTheDistanceThatWasSetWithoutOne) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kFreeFromTarget, true);
  projector.Edit(param::kDistance, 800.0);
  const std::string width = projector.Text(param::kWidthText);
  // The screen point comes back at the 800 that was set in the meantime and not at the 500 where
  // the former one was, and the image keeps its width.
  projector.Edit(param::kFreeFromTarget, false);
  EXPECT_THAT(projector.ScreenPoint(), Near({0, 0, 800}));
  EXPECT_EQ(projector.Text(param::kDistanceText), "8.00 m");
  EXPECT_EQ(projector.Text(param::kWidthText), width);
}

// The mode says which value is given, and the others follow from it. For the pixel size: 1.5 mm x
// 1920 is 2.88 m wide and 1.80 m high, and 12500 lm on 5.184 square metres are 2411 lux.
TEST_F(MainRoadTest, AnyOneValueOfTheImageGivesTheOthers) {
  struct Case {
    std::int32_t mode;
    std::int32_t parameter;
    double value;
    const char* width;
    const char* pixel_size;
    const char* lux;
  };
  const Case cases[] = {
      {1, param::kScreenWidth, 350, "3.50 m", "1.82 mm", "1633 lux"},
      {3, param::kPixelSize, 1.5, "2.88 m", "1.50 mm", "2411 lux"},
      {4, param::kLux, 2000, "3.16 m", "1.65 mm", "2000 lux"},
  };
  for (const Case& c : cases) {
    // A new projector for each case, so that no value is left over from the mode before.
    ProjectorOnStage projector(document_, kOrion12);
    projector.Edit(param::kOpticsMode, c.mode);
    projector.Edit(c.parameter, c.value);
    EXPECT_EQ(projector.Text(param::kWidthText), c.width) << c.mode;
    EXPECT_EQ(projector.Text(param::kPixelSizeText), c.pixel_size) << c.mode;
    EXPECT_EQ(projector.Text(param::kLuxText), c.lux) << c.mode;
  }
}

TEST_F(MainRoadTest, ScreenIsDrawnWhereTheBeamMeetsTheWall) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kOpticsMode, int32_t{1});
  projector.Edit(param::kScreenWidth, 400.0);
  projector.Edit(param::kShownShiftV, 0.32);  // of half the height: 40 cm up
  projector.Edit(param::kShowScreen, true);
  document_.SetActiveObject(&*projector);

  const auto screens = DrawnPictures(document_, 4);
  ASSERT_THAT(screens, SizeIs(1));
  // 400 wide is 250 high at 1920 x 1200. The half height of 125 and the shift of 40 give 125 + 40
  // = 165 and -125 + 40 = -85. The corners run from the top left by way of the top right, an order
  // on which the camera tests below rely.
  EXPECT_THAT(screens[0], ElementsAre(Near({-200, 165, 500}), Near({200, 165, 500}), Near({200, -85, 500}),
                                      Near({-200, -85, 500})));
  // A side of the beam starts at the object and goes on to a corner of the screen, so the beam and
  // the picture have to agree on the shift.
  for (const auto& side : DrawnPictures(document_, 3)) {
    EXPECT_THAT(side[0], Near(projector->Global().off));
    EXPECT_THAT(screens[0], testing::Contains(Near(side[1])));
  }

  // The screen belongs to the selected projector, so without a selection none is drawn.
  document_.SetActiveObject(nullptr);
  EXPECT_THAT(DrawnPictures(document_, 4), SizeIs(0));
}

TEST_F(MainRoadTest, TheScaleShowsTheLensesOfTheSelectedProjector) {
  ProjectorOnStage projector(document_, kOrion12);
  // A reference to the projector's live state, so each check below sees what the last draw left
  // there.
  const ThrowRatioScaleLayout& scale = StateOf(*projector)->throw_scale;
  const auto draws_scale = [&](host::View& view) {
    view.Draw();
    return std::ranges::any_of(view.Primitives(), [](const auto& drawn) { return drawn.text == "TR"; });
  };
  host::View& active = document_.ActiveView();
  host::View& other = document_.AddView();
  // Drawing the projector while it is not selected doesn't bring the scale with it.
  projector.Edit(param::kDrawUnselected, true);
  EXPECT_FALSE(draws_scale(active));

  document_.SetActiveObject(&*projector);
  EXPECT_TRUE(draws_scale(active));
  EXPECT_THAT(scale.windows, SizeIs(5));
  // Drawing the second view must neither show the scale nor spoil the layout that was kept for the
  // active one.
  EXPECT_FALSE(draws_scale(other));
  EXPECT_TRUE(scale.valid) << "still that of the active view";

  // Where no lens makes the ratio, the scale shows which ratios there are.
  projector.Edit(param::kFreeFromTarget, true);
  // Written straight to the data and drawn without an evaluation, so that nothing replaces the
  // ratio by one that a lens makes.
  projector->Data().Set(param::kThrowRatio, 0.6);
  EXPECT_TRUE(draws_scale(active));

  // A locked lens leaves nothing to choose. The layout has to become invalid too, and not just
  // stay undrawn.
  projector.Edit(param::kLensLock, true);
  EXPECT_FALSE(draws_scale(active));
  EXPECT_FALSE(scale.valid);
}

TEST_F(MainRoadTest, MachinesOfAStackMeetOnOnePicture) {
  ProjectorOnStage projector(document_, kHelio16);
  projector.Edit(param::kShowScreen, true);
  document_.SetActiveObject(&*projector);
  // The corners from before the stacking are the yardstick: the second machine has to aim at the
  // same picture.
  const auto before = DrawnPictures(document_, 4);
  projector.Edit(param::kStacking, true);
  const auto after = DrawnPictures(document_, 4);

  // The stack grows upwards from the machine that was there; its picture stays.
  ASSERT_THAT(after, SizeIs(1));
  for (size_t i = 0; i < 4; ++i) EXPECT_THAT(after[0][i], Near(before[0][i]));
  const auto sides = DrawnPictures(document_, 3);
  // Four sides for each of the two machines.
  ASSERT_THAT(sides, SizeIs(8));
  std::set<double> heights;
  for (const auto& side : sides) {
    // Rounded to thousandths, so that noise in the last digits doesn't count as another height in
    // the set.
    heights.insert(std::round(side[0].y * 1000) / 1000);
    EXPECT_THAT(after[0], testing::Contains(Near(side[1])));
  }
  // The lower machine stays at 0, and the upper one stands 29 above it.
  EXPECT_THAT(heights, ElementsAre(0, 29));
  EXPECT_EQ(projector.Text(param::kLumensText), "33000 lumens");
  EXPECT_EQ(CountStackUnits(*projector), 2);
}

TEST_F(MainRoadTest, EveryMachineOfAStackThrowsThePictureFromWhereItStands) {
  for (const std::int32_t lens_type : {0, 2}) {  // the second sends the beam back over the machine
    ProjectorOnStage projector(document_);
    projector.Edit(param::kLensType, lens_type);
    projector.Edit(param::kDistance, 2000.0);
    projector.Edit(param::kStackUnitsCross, int32_t{2});
    projector.Edit(param::kStacking, true);
    projector.Edit(param::kShowScreen, true);
    document_.SetActiveObject(&*projector);
    const auto screens = DrawnPictures(document_, 4);
    ASSERT_THAT(screens, SizeIs(1));

    const auto cameras = CollectNumberedCameras(projector->Cache());
    // Two machines across and two upwards, each with a camera of its own.
    EXPECT_THAT(cameras, SizeIs(4));
    host::View& view = document_.ActiveView();
    // The edges are inclusive, so this is 1920 x 1080 pixels, the shape of the picture. Seen from
    // any machine, the top left corner of the picture has to fall on pixel (0, 0).
    view.frame = {0, 0, 1919, 1079};
    for (const NumberedCamera& camera : cameras) {
      view.SetSceneCamera(camera.camera);
      const Vector top_left = view.WorldToScreen(screens[0][0]);
      EXPECT_NEAR(top_left.x, 0, 0.01) << lens_type << " " << camera.number;
      EXPECT_NEAR(top_left.y, 0, 0.01) << lens_type << " " << camera.number;
    }
    // Both rounds use the same view, so it gives the camera back before the next projector comes.
    view.SetSceneCamera({});
  }
}

TEST_F(MainRoadTest, MachineThatIsThereStaysWhenABankedStackGrows) {
  ProjectorOnStage projector(document_, kHelio16);
  projector.Edit(param::kDistance, 1200.0);
  projector.Edit(param::kBanking, 0.4);
  // The lone machine's place is kept as numbers, because stacking builds other parts under other
  // names.
  const Vector body = BodyOf(*projector)->Global().off;
  projector.Edit(param::kStacking, true);
  const host::Object* unit = projector->Cache()->FirstChild();
  while (unit && unit->Name() != "Stack Unit 0.0") unit = unit->Next();
  ASSERT_TRUE(unit);
  // The body hangs one level deeper in a stack, below its unit, so a second walk is needed.
  const host::Object* part = unit->FirstChild();
  while (part && part->Name() != "Stack Body 0.0") part = part->Next();
  ASSERT_TRUE(part);
  EXPECT_THAT(part->Global().off, Near(body));
}

TEST_F(MainRoadTest, AStackInANewSceneStandsWhereTheSceneSays) {
  const auto scene = host::ReadScene(R"(halvo-host-scene 1
object 1067157 {
data {1002 i5 2001 i1 2002 r600 2008 r1.5 7007 true 7001 i2 7009 i2}
own [(10 20 30) (1 0 0) (0 1 0) (0 0 1) true i2 i2]
})");
  ASSERT_TRUE(scene);
  host::Object& stack = *scene->FirstObject();
  // Built three times, since a stack that is shifted to make room for its machines could wander a
  // little further with each build. The place in the scene already is the final one.
  for (int build = 0; build < 3; ++build) {
    stack.MarkChanged(host::change::kData);
    scene->Evaluate();
    EXPECT_THAT(stack.Global().off, Near({10, 20, 30}));
    EXPECT_EQ(CountStackUnits(stack), 4);
  }
}

TEST_F(MainRoadTest, AProjectorWrittenByHandThrowsItsPictureOntoTheWall) {
  const auto scene = host::ReadScene(R"(halvo-host-scene 1
new 1067157 {
  name "Backdrop"
  set {5000 i0 1002 i3}
  set {903 (0 250 -900) 2003 r900 2008 r1.5}
})");
  ASSERT_TRUE(scene);
  const host::Object& projector = *scene->FirstObject();
  EXPECT_EQ(projector.Name(), "Backdrop");
  // At 900 and a ratio of 1.5 the picture is 600 wide, and the screen point lands at z -900 + 900
  // = 0. The second evaluation must not move anything.
  for (int build = 0; build < 2; ++build) {
    scene->Evaluate();
    EXPECT_THAT(projector.Global().off, Near({0, 250, -900}));
    EXPECT_THAT(projector.Data().GetVector(param::kScreenPoint), Near({0, 250, 0}));
    EXPECT_EQ(projector.Data().GetText(param::kWidthText), "6.00 m");
    EXPECT_EQ(projector.Data().GetText(param::kLuxText), "556 lux");
  }
}

TEST_F(MainRoadTest, PictureIsAsWideAsItsNumberOnAScaledTruss) {
  host::Object* truss = document_.InsertObject(host::NewObject(host::type::kNull));
  // The truss doubles everything below it. The picture is measured in the world, so the build has
  // to undo that scale to keep the width true.
  truss->SetLocal({{100, 300, 0}, {2, 0, 0}, {0, 2, 0}, {0, 0, 2}});
  host::Object* projector = document_.InsertObject(host::NewObject(kCustomProjectorType), truss);
  projector->Data().Set(param::kShowScreen, true);
  document_.SetActiveObject(projector);
  document_.Evaluate();
  const auto screens = DrawnPictures(document_, 4);
  ASSERT_THAT(screens, SizeIs(1));
  EXPECT_NEAR((screens[0][1] - screens[0][0]).Length(), projector->Data().GetReal(param::kScreenWidth), 1e-6);
}

TEST_F(MainRoadTest, ALensThatNobodyChoseHasAName) {
  ProjectorOnStage projector(document_, kOrion12);
  projector->Data().Set(param::kLensId, int32_t{0});
  // The id was written straight to the data, so the object is marked as changed to have it built
  // again. The text then names the lens that the build fell back on.
  projector->MarkChanged(host::change::kData);
  document_.Evaluate();
  EXPECT_EQ(projector.Text(param::kLensText), "Orion standard zoom");
}

TEST_F(MainRoadTest, RefusedStackIsExplainedAfterTheMouseIsReleased) {
  host::Script user;
  ProjectorOnStage projector(document_, kHelio16);
  projector.Edit(param::kOpticsMode, int32_t{1});
  projector.Edit(param::kScreenWidth, 100.0);
  // The button is held before the stack is asked for, as when the user is still dragging on the
  // page.
  user.MovePointer({.pressed = true});
  projector.Edit(param::kStackUnits, int32_t{3});
  projector.Edit(param::kStacking, true);
  // The refusal itself doesn't wait: the switch is off at once, and only the message is held back
  // until the release.
  EXPECT_FALSE(projector->Data().GetBool(param::kStacking));
  user.Advance(150);
  EXPECT_THAT(user.Messages(), SizeIs(0));
  user.MovePointer({});
  user.Advance(150);
  EXPECT_THAT(user.Messages(), ElementsAre(testing::StartsWith("This projector cannot be stacked as asked")));
}

TEST_F(MainRoadTest, LightOnTheWallIsWhatTheTextSays) {
  const ProjectorOnStage projector(document_, kOrion12);
  const auto cone = GetLitProjectorCone(*projector);
  ASSERT_TRUE(cone);
  double lux = 0, distance = 0;
  const Vector wall = projector.ScreenPoint();
  ASSERT_TRUE(SceneConeLuxAtPoint(*cone, {wall.x, wall.y, wall.z}, lux, distance));
  EXPECT_NEAR(distance, 500, 1e-6);
  // The light rule and the text on the page come to the number by separate ways, so both are
  // rounded to whole lux before they are compared.
  EXPECT_EQ(std::to_string(std::lround(lux)) + " lux", projector.Text(param::kLuxText));
}

// The parameter of the built lens counts the lenses that make the throw ratio, whichever is chosen.
TEST_F(MainRoadTest, WithoutALensForTheRatioThereIsNoLight) {
  const ProjectorOnStage projector(document_, kOrion12);
  // Takes the chosen lens away each time, so that the ratio alone decides, and builds anew. It
  // returns the count of fitting lenses as text.
  const auto build_at = [&](double ratio) {
    projector->Data().Set(param::kLensId, int32_t{0});
    projector->Data().Set(param::kThrowRatio, ratio);
    projector->MarkChanged(host::change::kData);
    document_.Evaluate();
    return projector.Text(param::kBuiltLens);
  };
  EXPECT_EQ(build_at(1.69), "2");  // where the ranges of two zooms meet
  EXPECT_TRUE(GetLitProjectorCone(*projector));

  // Between the mirror lens and the shortest zoom there is nothing.
  projector->Data().Set(param::kOpticsMode, int32_t{1});
  projector->Data().Set(param::kFreeFromTarget, true);
  EXPECT_EQ(build_at(0.6), "0");
  EXPECT_EQ(projector.Text(param::kFeasibilityText), "Out of range");
  // Without a lens there must be no cone at all, and not one with zero light.
  EXPECT_FALSE(GetLitProjectorCone(*projector));
}

TEST_F(MainRoadTest, ViewsThroughTheProjectorKeepTheirCamera) {
  ProjectorOnStage projector(document_, kOrion12);
  const host::Object* camera = FindProjectorCamera(projector->Cache());
  ASSERT_TRUE(camera);
  projector.Edit(param::kShownShiftV, 0.32);
  // The same object and not just an equal one: a view holds the camera by pointer, so a build has
  // to update it in place.
  EXPECT_EQ(FindProjectorCamera(projector->Cache()), camera);

  // The picture fills the frame of such a view, whatever the lens shift.
  projector.Edit(param::kShowScreen, true);
  document_.SetActiveObject(&*projector);
  host::View& view = document_.ActiveView();
  view.frame = {0, 0, 1919, 1199};
  view.SetSceneCamera(camera);
  const auto screens = DrawnPictures(document_, 4);
  ASSERT_THAT(screens, SizeIs(1));
  const Vector top_left = view.WorldToScreen(screens[0][0]), bottom_right = view.WorldToScreen(screens[0][2]);
  EXPECT_NEAR(top_left.x, 0, 0.01);
  EXPECT_NEAR(top_left.y, 0, 0.01);
  // The corner lies one past the last pixel, so it is 1920 and 1200 where the frame ends at 1919
  // and 1199.
  EXPECT_NEAR(bottom_right.x, 1920, 0.01);
  EXPECT_NEAR(bottom_right.y, 1200, 0.01);
}

}  // namespace
}  // namespace halvo
