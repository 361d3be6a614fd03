// A selected projector in a view from the side, and hands to take it with.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "headless/gestures.h"
#include "headless/script.h"
#include "host/application.h"
#include "projector/state/aim.h"
#include "projector/view/shift_card.h"
#include "projector/view/view_handles.h"
#include "shell/projector_prefs.h"
#include "stage.h"

namespace halvo {

class ViewportTest : public testing::Test {
 protected:
  ViewportTest()
      : document_(*host::OpenDocument(std::make_unique<host::Document>())), projector_(document_, kOrion12) {
    host::SetActiveDocument(&document_);
    // An empty preferences page, so that settings from an earlier test do not change how handles
    // look or behave.
    host::SetWorldContainer(kPrefsPage, host::Container(kPrefsPage));
    view().frame = {0, 0, 1279, 719};
    // From the side and above, with the beam across the view.
    view().editor_camera = host::RotationFromHpb({std::numbers::pi / 2 + 0.3, -0.3, 0});
    projector_.Edit(param::kShowScreen, true);
    document_.SetActiveObject(&*projector_);
    // Comes after the rotation, since it steps back 1100 along the view direction v3. The point
    // (0, 0, 250) thus lies in the middle of the view.
    view().editor_camera.off = host::Vector(0, 0, 250) - view().editor_camera.v3 * 1100.0;
    host::RedrawViews();
  }
  ~ViewportTest() override { host::CloseDocument(&document_); }

  host::View& view() { return document_.ActiveView(); }
  ProjectorState& state() { return *StateOf(*projector_); }
  host::Vector Lens() { return ProjectorPointInWorld(state().placement, *projector_); }

  // Lays the handles out anew on each call, because a drag moves them. A handle that is not shown
  // fails the test and gives the point (0, 0).
  host::Point PlaceOf(int handle) {
    for (const HandleInView& placed :
         LayoutViewHandles(HandlePoints({state(), *projector_}), *projector_, view())) {
      if (placed.id == handle) return Rounded(placed.place);
    }
    ADD_FAILURE() << "no handle " << handle;
    return {};
  }
  ShiftCard Card() { return ShiftCard({state(), *projector_}, view()); }
  host::Point ButtonOf(int handle) {
    // The position in kHandles is the number of the button. The handle must be in that list, as a
    // missing one would give an index past the last button.
    const auto slot = std::ranges::find(HudButtonRow::kHandles, handle) - HudButtonRow::kHandles.begin();
    return Rounded(Card().Row().Button(static_cast<int>(slot)));
  }
  static host::Point Rounded(const Point2& p) {
    return {static_cast<int>(std::lround(p.x)), static_cast<int>(std::lround(p.y))};
  }

  // The pointer goes halfway first and then to the end. Halves are cut to whole pixels, so 5 to
  // the right passes 2, but the end is exact.
  void Drag(host::Point from, int right, int down, int qualifiers = 0, bool escape = false) {
    EXPECT_TRUE(Press(view(), from,
                      {.qualifiers = qualifiers,
                       .path = {{from.x + right / 2, from.y + down / 2}, {from.x + right, from.y + down}},
                       .escape = escape}));
  }

  // What a drag can change, as the user reads it.
  std::vector<double> Numbers() {
    const host::Container& data = projector_->Data();
    const host::Vector lens = Lens(), screen = projector_.ScreenPoint();
    return {lens.x,
            lens.y,
            lens.z,
            screen.x,
            screen.y,
            screen.z,
            data.GetReal(param::kScreenWidth),
            data.GetReal(param::kDistance),
            data.GetReal(param::kThrowRatio),
            data.GetReal(param::kShiftH),
            data.GetReal(param::kShiftV),
            data.GetReal(param::kBanking),
            data.GetInt(param::kLensId) + 0.0};
  }

  // Comes first, so that the types and the catalogue are there before the document opens and the
  // projector is made.
  Stage stage_;
  host::Script user_;
  host::Document& document_;
  ProjectorOnStage projector_;
};

// Compares with a tolerance of 1e-6 and stops at the first difference. The list under test must be
// at least as long as the earlier one, whose length sets the loop.
MATCHER_P(SameNumbers, before, "") {
  for (std::size_t i = 0; i < before.size(); ++i) {
    if (std::abs(arg[i] - before[i]) > 1e-6) {
      *result_listener << "number " << i << " is " << arg[i] << " and was " << before[i];
      return false;
    }
  }
  return true;
}

}  // namespace halvo
