// Cards and projectors under the mouse, before the host's own tools get it.
#include "host/registration.h"
#include "illumination/luma/luma_legend.h"
#include "illumination/luma/luma_video_post.h"
#include "interaction/projector_hits.h"
#include "interaction/projector_scene_hook.h"
#include "projector/viewport_stage.h"
#include "scene/luma_settings.h"

namespace halvo {
namespace {

using host::Vector;

// Bases are built in the order they are listed, so as the first base of ViewportInputTest this
// registers the scene hook before ViewportTest is constructed. With the two bases swapped, that
// construction would run without the hook.
struct RegisteredHook {
  RegisteredHook() { RegisterProjectorSceneHook(); }
};

class ViewportInputTest : private RegisteredHook, public ViewportTest {
 protected:
  // The active tool is state of the host, not of the fixture. Without this, the move tool chosen
  // in one test would still be active in the next.
  ~ViewportInputTest() override { host::SetActiveTool(0); }
  host::Point Diagram() {
    const PixelRect image = Card().Image();
    return Rounded({(image.left + image.right) / 2, (image.top + image.bottom) / 2});
  }
};

TEST_F(ViewportInputTest, TwoQuickClicksOnTheDiagramTakeTheShiftBack) {
  projector_.Edit(param::kShownShiftV, 0.2);
  const double shift = projector_.Real(param::kShiftV);
  // 400 is just too slow for a double click and 399 just quick enough. The slow pair comes first
  // because it must leave the shift alone; after a reset there would be nothing left to take back.
  for (const double pause : {400.0, 399.0}) {
    // Keeps the last press of one round from pairing with the first press of the next.
    user_.Advance(1000);
    EXPECT_TRUE(Press(view(), Diagram()));
    user_.Advance(pause);
    EXPECT_TRUE(Press(view(), Diagram()));
    EXPECT_EQ(projector_.Real(param::kShiftV), pause < 400 ? 0 : shift);
  }
  // Just the reset counts as a step: one undo restores the shift, and a second finds nothing.
  EXPECT_TRUE(document_.Undo());
  EXPECT_EQ(projector_.Real(param::kShiftV), shift);
  EXPECT_FALSE(document_.Undo());
}

TEST_F(ViewportInputTest, ShiftIsDraggedOnCardsOfProjectorsThatAreNotSelected) {
  projector_.Edit(param::kDrawUnselected, true);
  // With nothing selected, the card can be hit only because kDrawUnselected was switched on above.
  document_.SetActiveObject(nullptr);
  const auto before = Numbers();
  const host::Point from = Diagram();
  EXPECT_EQ(Hover(view(), from), host::Cursor::kMove);
  Drag(from, 0, -6);
  EXPECT_GT(projector_.Real(param::kShiftV), 0.02);
  EXPECT_LT((projector_->Global() * StateOf(*projector_)->rig.beam).v3.z, 0);
  EXPECT_TRUE(document_.Undo());
  // The last argument abandons the drag. Neither the numbers nor the undo list may show it, and as
  // "before" dates from before the first drag, the comparison covers that undo as well.
  Drag(from, 0, -6, 0, true);
  document_.Evaluate();
  EXPECT_THAT(Numbers(), SameNumbers(before));
  EXPECT_FALSE(document_.Undo());
}

TEST_F(ViewportInputTest, MoveToolTakesProjectorsWithShiftOrCtrl) {
  host::SetActiveTool(host::tool::kMove);
  const Vector lens = Lens();
  // A point 30 below the lens in the scene, projected to the screen, so that the press lands on
  // the body and not on a card.
  const Vector seen = view().WorldToScreen(lens - Vector(0, 0, 30));
  const host::Point body{static_cast<int>(seen.x), static_cast<int>(seen.y)};
  Drag(body, 0, -60, host::kCtrl);
  ASSERT_TRUE(projector_->Next());
  // With Ctrl a second projector appears, and the one that follows in the tree stands where the
  // lens was before the drag.
  EXPECT_LT((projector_->Next()->Global().off - lens).Length(), 1e-6);
  EXPECT_TRUE(document_.Undo());
  EXPECT_FALSE(projector_->Next());
  document_.Evaluate();

  const Vector screen = projector_.ScreenPoint();
  Drag(body, 0, -60, host::kShift);
  EXPECT_GT((Lens() - lens).Length(), 10);
  // With Shift the screen point travels by the same vector as the lens, so the distance and
  // direction between them survive the move.
  EXPECT_LT((projector_.ScreenPoint() - screen - (Lens() - lens)).Length(), 1e-6);
  EXPECT_TRUE(document_.Undo());
  document_.Evaluate();

  // A press with Ctrl and no movement takes the projector out of the selection. The press after it
  // hits no projector, so it is left to the host.
  EXPECT_TRUE(Press(view(), body, {.qualifiers = host::kCtrl}));
  EXPECT_FALSE(projector_->HasBits(host::bit::kSelected));
  EXPECT_FALSE(Press(view(), {1200, 30}, {.qualifiers = host::kShift}));
}

TEST_F(ViewportInputTest, CardsAreMovedAndResizedWithCtrl) {
  // The placement is a preference that outlives the test, so it is put back at the end.
  const HudPlacement start = PrefProjectorHudPlacement();
  const ShiftCard card = Card();
  const host::Point face = Rounded(card.Centre());
  Drag(face, 100, -80, host::kCtrl);
  EXPECT_NEAR(Card().Centre().x, card.Centre().x + 100, 1);
  EXPECT_NEAR(Card().Centre().y, card.Centre().y - 80, 1);

  // Hover takes no qualifiers of its own, so Ctrl is held down for it and released before Drag,
  // which brings its own.
  user_.HoldQualifiers(host::kCtrl);
  const ShiftCard moved = Card();
  const host::Point grip = Rounded(moved.Grip() - Point2{5, 5});
  EXPECT_EQ(Hover(view(), grip), host::Cursor::kResize);
  EXPECT_EQ(Hover(view(), Rounded(moved.Centre())), host::Cursor::kMove);
  user_.HoldQualifiers(0);
  // The abandoned drag goes first, so that the radius can still be compared with the untouched
  // card.
  Drag(grip, 300, 200, host::kCtrl, true);
  EXPECT_NEAR(Card().Radius(), moved.Radius(), 1e-6);
  Drag(grip, 300, 200, host::kCtrl);
  EXPECT_GT(Card().Radius(), moved.Radius() * 1.1);
  const auto corner = [](const ShiftCard& c) { return c.Row().frame.left; };
  EXPECT_NEAR(corner(Card()), corner(moved), 8) << "it grows from its corner";
  StoreProjectorHudPlacement(start);
}

TEST_F(ViewportInputTest, LegendOfTheLumaMapIsMovedWithCtrlWhileItIsShown) {
  RegisterLumaMapVideoPost();
  document_.ActiveRenderSettings().InsertVideoPost(host::NewVideoPost(kLumaMapType));
  const auto place = [&] { return LumaLegendLayout(view(), PrefLumaHudPlacement()); };
  const HudPlacement start = PrefLumaHudPlacement();
  StoreLumaHudPlacement({0.5, 0.2, 1});
  // While hidden, the press is not taken and the legend stays: 60 * shown is 0, then 60.
  for (const bool shown : {false, true}) {
    view().Data().Set(kShowLumaMap, shown);
    host::RedrawViews();
    const LumaLegendPlace before = place();
    const host::Point corner{static_cast<int>(before.x) + 5, static_cast<int>(before.y) + 5};
    EXPECT_EQ(Press(view(), corner, {.qualifiers = host::kCtrl, .path = {{corner.x + 60, corner.y + 70}}}),
              shown);
    EXPECT_NEAR(place().x, before.x + 60 * shown, 1);
    EXPECT_NEAR(place().y, before.y + 70 * shown, 1);
  }
  StoreLumaHudPlacement(start);
}

}  // namespace
}  // namespace halvo
