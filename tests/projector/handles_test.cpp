// Taking hold of a projector in the viewport, as a designer does.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <numbers>

#include "headless/gestures.h"
#include "headless/script.h"
#include "host/application.h"
#include "projector/handles/drag_start.h"
#include "projector/handles/manager_services.h"
#include "projector/state/aim.h"
#include "projector/state/lens_shift_drag.h"
#include "projector/view/shift_card.h"
#include "projector/view/view_handles.h"
#include "scene/rig_search.h"
#include "shell/projector_prefs.h"
#include "viewport_stage.h"

namespace halvo {
namespace {

using host::Vector;

using HandlesTest = ViewportTest;

TEST_F(HandlesTest, EveryDragIsOneStepToUndoAndEscapeLeavesNothing) {
  const auto before = Numbers();
  // The evaluation comes first so that what is derived from the restored parameters is up to date.
  // Undo must then find nothing more, which shows that the drag left one step, or none when
  // escaped.
  const auto expect_undone = [&](const std::string& what) {
    document_.Evaluate();
    EXPECT_THAT(Numbers(), SameNumbers(before)) << what;
    EXPECT_FALSE(document_.Undo()) << what;
  };
  struct Taken {
    std::string what;
    host::Point place;
  };
  // All places are found before the first drag. They hold for the later ones because each drag is
  // taken back before the next.
  std::vector<Taken> taken;
  for (const int handle : {0, 2, 3, 5, 6}) {
    taken.push_back({"handle " + std::to_string(handle), PlaceOf(handle)});
    taken.push_back({"button " + std::to_string(handle), ButtonOf(handle)});
  }
  const PixelRect image = Card().Image();
  taken.push_back({"shift", Rounded({(image.left + image.right) / 2, (image.top + image.bottom) / 2})});
  const PixelRect& bar = state().throw_scale.windows[2].rectangle;
  taken.push_back({"scale", Rounded({(bar.left + bar.right) / 2, (bar.top + bar.bottom) / 2})});

  for (const auto& [what, place] : taken) {
    Drag(place, 30, -20);
    document_.Evaluate();
    EXPECT_THAT(Numbers(), testing::Not(SameNumbers(before))) << what;
    EXPECT_TRUE(document_.Undo()) << what;
    expect_undone(what);
    Drag(place, 30, -20, 0, true);
    expect_undone(what + " escaped");
  }
}

TEST_F(HandlesTest, ScreenPointGoesWhereTheMouseGoesAndTheMachineStays) {
  const Vector lens = Lens();
  const host::Point from = PlaceOf(placement_handle::kScreenPoint);
  Drag(from, 60, -40);
  const Vector screen = projector_.ScreenPoint();
  const Vector seen = view().WorldToScreen(screen);
  EXPECT_NEAR(seen.x, from.x + 60, 1);
  EXPECT_NEAR(seen.y, from.y - 40, 1);
  EXPECT_LT((Lens() - lens).Length(), 1e-6);
  EXPECT_NEAR(projector_.Real(param::kDistance), (screen - lens).Length(), 1e-6);
  // The z axis of the beam matrix points from the screen back to the lens, so it is turned round;
  // a dot product of 1 then means the same direction.
  const Vector beam = -(projector_->Global() * state().rig.beam).v3;
  EXPECT_NEAR(Dot(beam, (screen - lens).Normalized()), 1, 1e-9);
}

TEST_F(HandlesTest, PictureOnTheFloorKeepsItsTurnWhenItIsDraggedBelowTheMachine) {
  projector_.Edit(host::param::kPosition, Vector(0, 500, 0));
  projector_->SetRotation({0, 0.6 - std::numbers::pi / 2, 0});
  document_.Evaluate();
  host::RedrawViews();
  const auto up = [&] { return (projector_->Global() * state().rig.beam).v2.Normalized(); };
  const auto before = Numbers();
  const Vector first_up = up();
  const host::Point from = PlaceOf(placement_handle::kScreenPoint);
  const Vector end = view().WorldToScreen(projector_.ScreenPoint() - Vector(0, 0, 900));

  // There, and back with a trembling hand.
  std::vector<host::PathStep> path;
  Vector last = first_up, far_up;
  constexpr int kSteps = 60;
  for (int i = 1; i < 2 * kSteps; ++i) {
    // The part rises to 1 at step 60 and falls again, so that steps 30 and 90 are both half way.
    // On the way back each odd step has a y greater by one pixel.
    const double part = (kSteps - std::abs(kSteps - i)) / double(kSteps);
    const auto x = static_cast<int>(std::lround(std::lerp(from.x, end.x, part)));
    const auto y = static_cast<int>(std::lround(std::lerp(from.y, end.y, part))) + (i > kSteps ? i % 2 : 0);
    // Comparing each step with the one before makes a sudden turn fail where it happens, even if
    // the end is right; 0.15 is about 9 degrees. The step number is captured by value because the
    // loop is over when the path is played.
    path.push_back({x, y, {}, [&, i] {
                      EXPECT_LT((up() - last).Length(), 0.15) << i;
                      last = up();
                      if (i == kSteps) far_up = last;
                    }});
  }
  path.push_back({from.x, from.y});
  EXPECT_TRUE(Press(view(), from, {.path = path}));
  EXPECT_GT(Dot(far_up, first_up), 0) << "the wrong way up";
  document_.Evaluate();
  EXPECT_THAT(Numbers(), SameNumbers(before));
  EXPECT_LT((up() - first_up).Length(), 1e-6);
}

// The lenses on the way there leave the machine elsewhere and make narrower pictures.
TEST_F(HandlesTest, MachineDraggedToItsWallAndBackIsAsBefore) {
  constexpr std::int32_t kMirrorLens = 2;
  projector_.Edit(param::kOpticsMode, int32_t{1});
  projector_.Edit(host::param::kPosition, Vector(0, 0, 500 - 91.2));
  projector_.Edit(param::kScreenWidth, 240.0);
  ASSERT_EQ(projector_->Data().GetInt(param::kLensId), kMirrorLens);
  host::RedrawViews();
  const auto before = Numbers();
  const host::Point from = PlaceOf(placement_handle::kProjector);
  const Vector wall = view().WorldToScreen(projector_.ScreenPoint());
  const int way = static_cast<int>(std::lround(wall.x)) - from.x;
  for (const int steps : {1, 3, 20}) {
    std::vector<host::PathStep> path;
    // The path goes half as far again as the wall before it turns back. With 3 steps the mouse
    // stops at 1/2, 1 and 3/2 of the way; the number of steps must make no difference to the
    // result.
    for (int i = 1; i <= steps; ++i) path.push_back({from.x + way * 3 / 2 * i / steps, from.y});
    path.push_back({from.x, from.y});
    EXPECT_TRUE(Press(view(), from, {.path = path}));
    document_.Evaluate();
    EXPECT_THAT(Numbers(), SameNumbers(before)) << steps;
  }
  // In two drags, with a lens that makes less than was asked for in between.
  Drag(from, way / 2, 0);
  EXPECT_LT(projector_.Real(param::kScreenWidth), 230);
  // The 240 asked for at first must have been kept through the first drag, although the lens there
  // made less than 230; this drag then gets it back.
  Drag(PlaceOf(placement_handle::kProjector), -way / 2, 0);
  document_.Evaluate();
  EXPECT_NEAR(projector_.Real(param::kScreenWidth), 240, 1e-6);
}

TEST_F(HandlesTest, MachineMovesWithItsScreenOnlyWhenTheUserWantsIt) {
  for (const int handle : {placement_handle::kProjector, placement_handle::kHalfway}) {
    for (const int qualifiers : {0, +host::kShift}) {
      const Vector screen = projector_.ScreenPoint();
      const Vector lens = Lens();
      Drag(PlaceOf(handle), -50, 20, qualifiers);
      const Vector way = Lens() - lens;
      EXPECT_GT(way.Length(), 10);
      // The halfway handle carries the screen along in both cases, the projector handle only with
      // Shift. The flag counts as 1 or 0, so the screen is expected to move by the whole way or
      // not at all.
      const bool follows = handle == placement_handle::kHalfway || qualifiers;
      EXPECT_LT((projector_.ScreenPoint() - screen - way * follows).Length(), 1e-6) << handle;
      EXPECT_NEAR(projector_.Real(param::kDistance), (projector_.ScreenPoint() - Lens()).Length(), 1e-6);
    }
  }
}

TEST_F(HandlesTest, WidthGrowsByTheMouseInWholeCentimetresAsFarAsTheLensesGo) {
  for (const std::int32_t mode : {1, 2, 3, 4}) {
    projector_.Edit(param::kOpticsMode, mode);
    const double width = projector_.Real(param::kScreenWidth);
    const double distance = projector_.Real(param::kMeasuredDistance);
    Drag(PlaceOf(placement_handle::kScreenWidth), -40, 0);
    // Dragging 40 pixels to the left takes off 10 percent, which is 1/400 of the width for a
    // pixel, and the result is rounded to whole centimetres.
    EXPECT_NEAR(projector_.Real(param::kScreenWidth), std::round(width * 0.9), 1e-6) << mode;
    EXPECT_NEAR(projector_.Real(param::kMeasuredDistance), distance, 1e-6) << mode;
    EXPECT_EQ(projector_.Text(param::kFeasibilityText), "Feasible");
    Drag(ButtonOf(placement_handle::kScreenWidth), 1000, 0);
    EXPECT_GT(projector_.Real(param::kScreenWidth), width);
    EXPECT_EQ(projector_.Text(param::kFeasibilityText), "Feasible");
    while (document_.Undo()) document_.Evaluate();
  }
  Drag(ButtonOf(placement_handle::kScreenWidth), -40, 0, host::kShift);
  EXPECT_NEAR(projector_.Real(param::kScreenWidth), 375, 1e-6);
  // With Shift the rounding is finer: one pixel off 375 gives 375 * 399 / 400 = 374.06, which
  // becomes 374.1.
  Drag(ButtonOf(placement_handle::kScreenWidth), -1, 0, host::kShift);
  EXPECT_NEAR(projector_.Real(param::kScreenWidth), 374.1, 1e-6);
}

TEST_F(HandlesTest, WidthHandleStandsOnTheEdgeOfABankedPicture) {
  projector_.Edit(param::kBanking, 0.4);
  const HandlePoints points({state(), *projector_});
  const BeamCorners corners = points.Beam().Screen();
  // The middle of the first two corners is the middle of the upper edge, which leans with the
  // banking. Both points are compared in the scene's axes.
  const Vector top = points.Beam().Frame() * ((corners[0] + corners[1]) * 0.5);
  EXPECT_LT((projector_->Global() * points.Of(placement_handle::kScreenWidth).position - top).Length(), 1e-6);
}

TEST_F(HandlesTest, BankingTurnsByTheMouseAndTwoClicksLevelIt) {
  const auto banking = [&] { return projector_.Real(param::kBanking); };
  const auto place = [&] { return PlaceOf(placement_handle::kBanking); };
  Drag(place(), 150, 0);
  EXPECT_NEAR(banking(), std::numbers::pi / 2, 1e-9);
  user_.Advance(1000);
  // The 150 pixels before gave 90 degrees, 0.6 a pixel. These 60 would lead to 126, but Shift
  // makes it 135. The wait before each drag keeps two presses from counting as two clicks, which
  // level the picture.
  Drag(place(), 60, 0, host::kShift);
  EXPECT_NEAR(banking(), std::numbers::pi * 3 / 4, 1e-9);
  user_.Advance(1000);
  Drag(place(), 100, 0);
  // 100 pixels add 60 degrees to 135, and the sum of 195 is given as 195 - 360 = -165.
  EXPECT_NEAR(banking(), std::numbers::pi * (13.0 / 12 - 2), 1e-9) << "within half a turn";

  // Presses 400 apart stay single clicks, and those 399 apart level the picture. The longer pause
  // comes first because the picture must still be banked for it to show anything.
  for (const double pause : {400.0, 399.0}) {
    user_.Advance(1000);
    Press(view(), place());
    user_.Advance(pause);
    Press(view(), place());
    EXPECT_EQ(banking() == 0, pause < 400);
  }
}

TEST_F(HandlesTest, WhoLooksThroughTheProjectorHasItsHandlesInTheMiddle) {
  view().SetSceneCamera(FindProjectorCamera(projector_->Cache()));
  const Vector lens = Lens(), screen = projector_.ScreenPoint();
  EXPECT_EQ(Hover(view(), {640 + 13, 360}), host::Cursor::kMove);
  EXPECT_EQ(Hover(view(), {640 + 21, 250}), host::Cursor::kMove);
  Drag({640, 360}, 100, 0);
  // The picture is as wide as the view.
  const Vector way = projector_.ScreenPoint() - screen;
  // The 1280 pixels of the view span the width of the picture, so 100 pixels are 100 / 1280 of it:
  // 31.25 cm of a picture 400 cm wide.
  EXPECT_NEAR(way.x, 100 * projector_.Real(param::kScreenWidth) / 1280, 1);
  EXPECT_NEAR(way.y, 0, 1e-6);
  EXPECT_LT((Lens() - lens).Length(), 1e-6);
}

TEST_F(HandlesTest, WhoLooksThroughTheProjectorSeesPastItsGate) {
  // Here the projector itself serves as the camera, not the one in its cache as in the test above.
  view().SetSceneCamera(host::Link(&*projector_));
  EXPECT_THAT(view().Pick(640, 360), testing::IsEmpty());
}

TEST_F(HandlesTest, ProjectorDraggedWithCtrlLeavesACopyWhereItStood) {
  const Vector lens = Lens();
  const Vector seen = view().WorldToScreen(lens - Vector(0, 0, 20));
  const auto slides = [this] {
    int count = 0;
    for (const host::Material* m = document_.FirstMaterial(); m; m = m->Next()) {
      count += m->Name().starts_with("Diapositive_");
    }
    return count;
  };
  // One Ctrl drag makes the copy, gives it a slide material of its own and moves the original,
  // which stays selected. A single undo has to take back all of it.
  Drag({static_cast<int>(seen.x), static_cast<int>(seen.y)}, 0, -60, host::kCtrl);
  const host::Object* copy = projector_->Next();
  ASSERT_TRUE(copy);
  EXPECT_EQ(slides(), 2);
  EXPECT_LT((copy->Global().off - lens).Length(), 1e-6);
  EXPECT_GT((Lens() - lens).Length(), 10);
  EXPECT_EQ(document_.SelectedObjects(), std::vector{&*projector_});
  document_.Undo();
  document_.Evaluate();
  EXPECT_FALSE(projector_->Next());
  EXPECT_EQ(slides(), 1) << "that of the copy went along";
  EXPECT_LT((Lens() - lens).Length(), 1e-6);
}

TEST_F(HandlesTest, ShiftGoesAsFarAsTheLensAndIsRoundedAsItIsShown) {
  const PixelRect image = Card().Image();
  const host::Point middle = Rounded({(image.left + image.right) / 2, (image.top + image.bottom) / 2});
  Drag(middle, 3, -7);
  const double v = projector_.Real(param::kShiftV);
  EXPECT_GT(v, 0.01);
  const double steps = v / (0.625 * 5e-5);
  EXPECT_NEAR(steps, std::round(steps), 1e-6);
  Drag(middle, 0, -3000);
  const ShiftDragContext reach = ShiftReachOf({state(), *projector_});
  const Point2 shift{projector_.Real(param::kShiftH), projector_.Real(param::kShiftV)};
  EXPECT_TRUE(RectsFitInPolygon(PictureFit(reach.circle, reach.rig_probes), shift));
  // At the shift reached the picture fits into the lens's circle, and 0.01 further it does not, so
  // the drag stopped at the limit and not before it.
  EXPECT_FALSE(RectsFitInPolygon(PictureFit(reach.circle, reach.rig_probes), shift + Point2{0, 0.01}));
}

TEST_F(HandlesTest, ShiftLeavesTheAxisWhereTheUserTookIt) {
  // This puts the axis halfway between lens and screen point. The matrices are compared exactly
  // below: the drag may not touch the axis at all.
  ResolveAimMode6(*projector_);
  document_.Evaluate();
  const host::Matrix axis = projector_->Global();
  const PixelRect image = Card().Image();
  Drag(Rounded({(image.left + image.right) / 2, (image.top + image.bottom) / 2}), 3, -7);
  document_.Evaluate();
  EXPECT_GT(projector_.Real(param::kShiftV), 0.01);
  EXPECT_EQ(projector_->Global(), axis);
}

class OnATruss : public ViewportTest {
 protected:
  // The projector leaves its old place before the truss takes it in. The initializer of truss_ has
  // already run, after the base class made the document.
  OnATruss() { truss_->InsertLast(projector_->Remove()); }

  void Hold(int handle) {
    TakeAxis(AsProjector(*projector_).value(), handle);
    document_.Evaluate();
  }
  void MoveTruss(const Vector& way) {
    truss_->SetPosition(truss_->Position() + way);
    document_.Evaluate();
  }
  void DragButton(int handle, int right) {
    state().last_banking_click = -1e9;  // two clicks level the picture
    Drag(ButtonOf(handle), right, 0);
    document_.Evaluate();
  }

  host::Object* const truss_ = document_.InsertObject(host::NewObject(host::type::kNull));
};

TEST_F(OnATruss, AHandleOfTheImageLeavesTheProjectorHeldAsItWas) {
  for (const int held :
       {placement_handle::kHalfway, placement_handle::kScreenPoint, placement_handle::kProjector}) {
    for (const int handle : {placement_handle::kScreenWidth, placement_handle::kBanking}) {
      for (const int right : {0, -20}) {
        SCOPED_TRACE(testing::Message() << "held by " << held << ", " << handle << " dragged by " << right);
        Hold(held);
        const host::Matrix axis = projector_->Global();
        DragButton(handle, right);
        // Only the place and the v3 axis are compared, as a banking drag may turn the projector
        // about that axis.
        EXPECT_LT((projector_->Global().off - axis.off).Length(), 1e-6);
        EXPECT_LT((projector_->Global().v3 - axis.v3).Length(), 1e-6);

        const Vector way(10, 0, 0), lens = Lens(), screen = projector_.ScreenPoint();
        MoveTruss(way);
        // Held at the screen point, the projector lets the truss carry the picture while the
        // machine stays; held at the machine it is the other way round, and held halfway both go.
        const bool machine_goes = held != placement_handle::kScreenPoint;
        const bool picture_goes = held != placement_handle::kProjector;
        EXPECT_LT((Lens() - lens - way * machine_goes).Length(), 1e-6);
        EXPECT_LT((projector_.ScreenPoint() - screen - way * picture_goes).Length(), 1e-6);
      }
    }
  }
}

TEST_F(OnATruss, AClickOnAHandleDoesNotMakeTheNextMoveALeap) {
  const std::vector<int> places = {placement_handle::kHalfway, placement_handle::kScreenPoint,
                                   placement_handle::kProjector};
  for (const int held : places) {
    for (const int handle : HudButtonRow::kHandles) {
      SCOPED_TRACE(testing::Message() << "held by " << held << ", click on " << handle);
      Hold(held);
      // A move of about 102 comes before the click. If the click left anything of it to be made
      // up, the next move of 0.01 would carry lens or picture far beyond 0.02.
      MoveTruss({60, 20, -80});
      const Vector lens = Lens(), screen = projector_.ScreenPoint();
      DragButton(handle, 0);
      MoveTruss({0.01, 0, 0});
      EXPECT_LT((Lens() - lens).Length(), 0.02);
      EXPECT_LT((projector_.ScreenPoint() - screen).Length(), 0.02);
    }
  }
}

TEST_F(HandlesTest, ScaleGivesTheLensUnderTheMouseAndTheRatioThatItIsDraggedTo) {
  for (const std::int32_t mode : {1, 2}) {
    projector_.Edit(param::kOpticsMode, mode);
    host::RedrawViews();
    const ThrowRatioScaleLayout scale = state().throw_scale;
    for (const ThrowRatioScaleBand& band : scale.windows) {
      const PixelRect& r = band.rectangle;
      const host::Point middle = Rounded({(r.left + r.right) / 2, (r.top + r.bottom) / 2});
      ASSERT_TRUE(Press(view(), middle));
      EXPECT_EQ(projector_->Data().GetInt(param::kLensId), band.lens_id);
      EXPECT_EQ(projector_.Text(param::kFeasibilityText), "Feasible") << band.lens_id;
      if (band.fixed) continue;

      const double before = projector_.Real(param::kThrowRatio);
      ASSERT_FALSE(scale.horizontal);
      Drag(middle, 0, -9);
      // The scale is logarithmic, so the change of the ratio is turned into its share of the
      // track. If the maximum were 4 times the minimum, doubling the ratio would take log 2 / log
      // 4, or half of the track.
      const double pixels = std::log(projector_.Real(param::kThrowRatio) / before) /
                            std::log(scale.maximum / scale.minimum) * scale.track.Height();
      EXPECT_NEAR(pixels, 9, 1) << band.lens_id;
    }
  }
}

TEST_F(HandlesTest, ScaleMovesAndGrowsWithCtrl) {
  const PixelRect before = state().throw_scale.rectangle;
  // Ctrl near the upper left corner moves the scale, and near the lower right corner sizes it:
  // dragging that one up by 200 takes 200 off the height.
  Drag(Rounded({before.left + 3, before.top + 12}), -100, 0, host::kCtrl);
  const PixelRect moved = state().throw_scale.rectangle;
  EXPECT_NEAR(moved.left, before.left - 100, 1);
  EXPECT_NEAR(moved.top, before.top, 1);
  Drag(Rounded({moved.right - 3, moved.bottom - 3}), 0, -200, host::kCtrl);
  EXPECT_NEAR(state().throw_scale.rectangle.Height(), moved.Height() - 200, 1);
}

TEST_F(HandlesTest, ProjectorWithoutATargetIsDraggedToItsDistance) {
  projector_.Edit(param::kFreeFromTarget, true);
  const Vector lens = Lens();
  const double distance = projector_.Real(param::kDistance);
  const host::Point from = PlaceOf(placement_handle::kScreenPoint);
  // The goal lies 100 further along the projector's own z axis. The casts cut its place to whole
  // pixels, so the distance is met only within 15.
  const Vector further = view().WorldToScreen(projector_->Global() * Vector(0, 0, distance + 100));
  Drag(from, static_cast<int>(further.x) - from.x, static_cast<int>(further.y) - from.y);
  EXPECT_NEAR(projector_.Real(param::kDistance), distance + 100, 15);
  EXPECT_LT((Lens() - lens).Length(), 1e-6);
}

TEST_F(HandlesTest, ACardHasItsNameAlsoWhereTheShiftIsNotKnown) {
  projector_.Edit(param::kProjectorId, int32_t{1});
  ASSERT_FALSE(Card().Diagram());
  EXPECT_TRUE(Card().HasName());
  // A card without a diagram has its name but no buttons. Switching the buttons off takes the name
  // away too.
  EXPECT_FALSE(Card().HasButtons());
  projector_.Edit(param::kShowCardButtons, false);
  EXPECT_FALSE(Card().HasName());
}

TEST_F(HandlesTest, WhatIsHiddenOrBehindTheViewerIsNotTaken) {
  projector_.Edit(param::kShowCard, false);
  projector_.Edit(param::kShowThrowScale, false);
  const PixelRect scale = state().throw_scale.rectangle;
  EXPECT_EQ(Hover(view(), Rounded({scale.left + 50, scale.top + 3})), host::Cursor::kArrow);
  const host::Point screen = PlaceOf(placement_handle::kScreenPoint);
  const host::Point ring = PlaceOf(placement_handle::kBanking);
  for (const auto& [id, hidden] : {std::pair{param::kShowHandles, screen}, {param::kActive, ring}}) {
    // Each handle must be found before its switch is turned off, or the arrow would prove nothing.
    // kShowHandles stays off for the second pair, so the ring must be there without it.
    EXPECT_EQ(Hover(view(), hidden), host::Cursor::kMove) << id;
    projector_.Edit(id, false);
    EXPECT_EQ(Hover(view(), hidden), host::Cursor::kArrow) << id;
  }
  projector_.Edit(param::kActive, true);
  // The camera is put 1100 along its own v3, past the projector, so that its handles are behind
  // the viewer.
  view().editor_camera.off = Vector(0, 0, 250) + view().editor_camera.v3 * 1100.0;
  EXPECT_TRUE(LayoutViewHandles(HandlePoints({state(), *projector_}), *projector_, view()).empty());
}

TEST_F(HandlesTest, ManagerTakesProjectorsWithoutTheMouse) {
  const auto before = Numbers();
  const Vector screen = projector_.ScreenPoint();
  // This call puts the axis at the screen point and the next one halfway between it and the lens;
  // picture and machine must stay.
  ResolveAimKeepTarget(*projector_);
  EXPECT_LT((projector_->Global().off - screen).Length(), 1e-6);
  ResolveAimMode6(*projector_);
  EXPECT_LT((projector_->Global().off - (screen + Lens()) * 0.5).Length(), 1e-6);
  document_.Evaluate();
  EXPECT_THAT(Numbers(), SameNumbers(before)) << "only the axis has moved";

  EXPECT_TRUE(SetProjectorImageWidth(*projector_, 350));
  document_.Evaluate();
  EXPECT_EQ(projector_.Text(param::kWidthText), "3.50 m");
  EXPECT_LT((ProjectorScreenPoint(*projector_).value() - screen).Length(), 1e-6);
  const std::int32_t lens = projector_->Data().GetInt(param::kLensId);
  for (const std::int32_t mode : {1, 3, 4}) {
    for (const double width : {150.0, 350.0}) {
      projector_.Edit(param::kOpticsMode, mode);
      EXPECT_TRUE(SetProjectorImageWidth(*projector_, width));
      document_.Evaluate();
      EXPECT_NEAR(projector_.Real(param::kScreenWidth), width, 0.01) << mode;
      // A width of 150 needs another lens than 350, and going back to 350 must give the first lens
      // again in each of these modes.
      EXPECT_EQ(projector_->Data().GetInt(param::kLensId) == lens, width == 350) << mode;
    }
  }
  // An object that is no projector is refused: setting the width fails and there is no screen
  // point.
  const auto other = host::NewObject(host::type::kNull);
  EXPECT_FALSE(SetProjectorImageWidth(*other, 350) || ProjectorScreenPoint(*other));
}

}  // namespace
}  // namespace halvo
