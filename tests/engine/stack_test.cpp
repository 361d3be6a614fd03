/*
 * Checks how a stack of projectors is laid out, from the choice of frame and the distance between
 * machines to the shift each lens needs. Grid offsets are divided by the picture width and centred
 * on the stack, and each machine shifts against its own offset so that all pictures meet. The
 * spacing and layout tests follow the values from settings and data sheet to the pitch, and check
 * what replaces missing or impossible input.
 */
#include <gtest/gtest.h>

#include "engine/lens/accessory_choice.h"
#include "engine/stack/stack_grid.h"
#include "engine/stack/stack_layout.h"
#include "engine/stack/stack_spacing.h"

namespace halvo {
namespace {

ImageCircle Square(double half) {
  return {{{-half, -half}, {half, -half}, {half, half}, {-half, half}}, 1, 1};
}

TEST(StackGrid, OnlyTheOutermostCellsAreTested) {
  const StackGrid grid{true, 3, 3, 0.5, 0.8};
  // With pitches of 0.8 and 0.5 and a picture 2 wide, the outer machines stand 0.4 and 0.25 from
  // the middle. If these four corners fit a convex circle, the five between them do too.
  const std::vector<Point2> expected{{-0.4, 0.25}, {0.4, 0.25}, {-0.4, -0.25}, {0.4, -0.25}};
  EXPECT_EQ(StackCellOffsets(grid, 2), expected);
  EXPECT_TRUE(StackCellOffsets({false, 3, 3, 0.5, 0.8}, 2).empty());
  EXPECT_TRUE(StackCellOffsets({true, 1, 1, 0.5, 0.8}, 2).empty());
  // A single column has two ends; its left and right corners would be duplicates.
  EXPECT_EQ(StackCellOffsets({true, 2, 1, 0.5, 0.8}, 1).size(), 2u);
}

TEST(StackGrid, MachinesShiftTowardTheCommonPicture) {
  const auto cells = StackCellPlacements({true, 2, 1, 0.5, 0}, {}, true, 1, {0.1, 0.2});
  ASSERT_EQ(cells.size(), 2u);
  EXPECT_EQ(cells[0].offset, (Point2{0, -0.25}));
  // The lower machine stands 0.25 below the middle and has to shift up by as much on top of the
  // common shift.
  EXPECT_EQ(cells[0].shift, (Point2{0.1, 0.2 + 0.25}));
  EXPECT_EQ(cells[1].shift, (Point2{0.1, 0.2 - 0.25}));
  EXPECT_FALSE(CellShiftClamped(cells[0]));
}

TEST(StackGrid, ReportsWhatALensCannotReach) {
  const auto cells = StackCellPlacements({true, 2, 1, 1, 0}, Square(0.75), false, 1, {});
  ASSERT_EQ(cells.size(), 2u);
  EXPECT_TRUE(CellShiftClamped(cells[0]));
  // The machines stand 0.5 from the middle, but the circle allows a shift of 0.25. The other 0.25
  // is reported as residual.
  EXPECT_NEAR(cells[0].shift.y, 0.25, 1e-6);
  EXPECT_NEAR(cells[0].residual.y, 0.25, 1e-6);
}

TEST(StackGrid, FindsTheWidestPitchThatFits) {
  const ImageCircle circle = Square(0.75);
  const StackGrid grid{true, 1, 2, 0, 0.9};
  EXPECT_FALSE(StackFitsImageCircle(grid, circle, 1));
  // The circle leaves 0.75 - 0.5 on each side, so the machines may stand 0.5 apart.
  EXPECT_NEAR(LargestFittingCrossPitch(grid, circle, 0.3, 1), 0.5, 1e-6);
  EXPECT_EQ(LargestFittingCrossPitch(grid, circle, 0.9, 1), 0.9);
  // The smallest pitch allowed is 0.6 and fails already, so the grid's own pitch comes back.
  EXPECT_EQ(LargestFittingCrossPitch(grid, circle, 0.6, 1), 0.9) << "not even the smallest fits";
}

TEST(AccessoryChoice, KeepsBuiltInEntriesApart) {
  EXPECT_EQ(EncodeAccessoryChoice(7), 1007);
  EXPECT_EQ(DecodeAccessoryChoice(1007), 7);
  EXPECT_EQ(DecodeAccessoryChoice(1000), 0);
  // An id of 0 stands for no accessory, so it matches no choice, not even 1000, which decodes to
  // 0.
  EXPECT_FALSE(AccessoryChoiceIs(1007, 0));
  EXPECT_FALSE(AccessoryChoiceIs(1000, 0));
}

TEST(StackSpacing, PitchComesFromTheMostSpecificSource) {
  struct Case {
    const char* name;
    // A plain function pointer is enough, as the lambdas below capture nothing.
    void (*set)(StackSpacingInputs&);
    double pitch;
    PitchSource source;
  };
  const Case cases[] = {
      {"data sheet", [](auto& in) { in.datasheet_pitch_m = 0.4; }, 0.4, PitchSource::kDatasheet},
      {"frame before data sheet",
       [](auto& in) {
         in.datasheet_pitch_m = 0.4;
         // 1007 decodes to 7, the accessory id that the loop sets, so the frame's own pitch
         // counts.
         in.frame_choice_id = 1007;
         in.db_frame_pitch_m = 0.5;
       },
       0.5, PitchSource::kFrame},
      {"frame that isn't the resolved one",
       [](auto& in) {
         in.datasheet_pitch_m = 0.4;
         // This decodes to 8 while the resolved frame is 7. Its pitch belongs to another frame and
         // must be passed over.
         in.frame_choice_id = 1008;
         in.db_frame_pitch_m = 0.5;
       },
       0.4, PitchSource::kDatasheet},
      {"typed, but not less than the frame",
       [](auto& in) {
         // The typed pitch is raised to the frame's height, but the source remains the typed one.
         in.typed_pitch_m = 0.3;
         in.frame_choice_id = 1007;
         in.db_frame_has_mesh = true;
         in.db_frame_h_m = 0.45;
       },
       0.45, PitchSource::kTyped},
      {"custom frame",
       [](auto& in) {
         in.frame_choice_id = 1;
         in.custom_frame_h_m = 0.6;
       },
       0.6, PitchSource::kCustomFrame},
      {"custom frame without a height",
       [](auto& in) {
         in.frame_choice_id = 1;
         // Below the smallest pitch of 0.01, so the height counts as not given and the body's 0.2
         // is used.
         in.custom_frame_h_m = 0.005;
       },
       0.2, PitchSource::kBodyHeight},
      {"nothing at all", [](auto& in) { in.body_h_m = 0; }, 0.01, PitchSource::kBodyHeight},
  };
  for (const Case& c : cases) {
    // Fresh inputs for each case, so that no setting leaks into the next. The case is applied last
    // and can override the defaults.
    StackSpacingInputs in;
    in.enabled = true;
    in.has_database = true;
    in.db_frame_accessory_id = 7;
    in.body_h_m = 0.2;
    c.set(in);
    const StackSpacing out = ResolveStackSpacing(in, 0.01);
    EXPECT_EQ(out.pitch, c.pitch) << c.name;
    EXPECT_EQ(out.pitch_source, c.source) << c.name;
  }
}

TEST(RigLoad, AddsUpOnlyWhatIsPublished) {
  const RigLoadTotals three = RigLoad(3, 5000, 20, 500, 150);
  EXPECT_EQ(three.rig_lumens, 15000);
  // A loss of 150 percent is held at 100, or the light on the screen would turn negative.
  EXPECT_EQ(three.loss_percent, 100);
  EXPECT_EQ(three.on_screen_lumens, 0);
  EXPECT_EQ(three.weight_kg, 60);
  EXPECT_EQ(three.power_w, 1500);

  const RigLoadTotals none = RigLoad(0, 0, -1, 0, 10);
  // Zero machines count as one, and the weight of -1 as not published, so neither spoils the
  // totals.
  EXPECT_EQ(none.machines, 1);
  EXPECT_EQ(none.loss_percent, 10);
  EXPECT_FALSE(none.lumens_published || none.load_published);
  EXPECT_EQ(none.weight_kg, 0);
}

TEST(StackLayout, TakesTheBodyFromWhereTheProjectorComesFrom) {
  ProjectorSpec spec;
  spec.projector_found = true;
  spec.body_size = {50, 20, 60};
  StackSettings settings;
  settings.stacking = true;
  settings.units = 2;
  settings.units_cross = -3;
  settings.extra_gap = 2;
  settings.custom_body_width = 70;
  settings.custom_body_height = 30;

  const StackLayout from_catalogue = ResolveStackLayout(settings, &spec);
  // The height of 20 sets the pitch. Across, the width of 50 is the minimum and the extra gap of 2
  // comes on top.
  EXPECT_DOUBLE_EQ(from_catalogue.pitch, 20);
  EXPECT_DOUBLE_EQ(from_catalogue.cross_pitch_min, 50);
  EXPECT_DOUBLE_EQ(from_catalogue.cross_pitch, 52);
  EXPECT_EQ(from_catalogue.units_cross, 1);
  // Two machines high times one across, since the -3 was raised to 1.
  EXPECT_EQ(from_catalogue.lumens_factor, 2);

  settings.custom_projector = true;
  EXPECT_DOUBLE_EQ(ResolveStackLayout(settings, &spec).cross_pitch_min, 70);
}

TEST(StackLayout, NamesItsFrameAlsoWhileStackingIsOff) {
  ProjectorSpec spec;
  spec.projector_found = true;
  spec.has_db_frame = true;
  spec.db_frame_accessory_id = 7;
  spec.db_frame_label = "Tower";
  spec.datasheet_max = 3;
  StackSettings settings;
  settings.units = 4;
  EXPECT_EQ(ResolveStackLayout(settings, &spec).model_max, 3);
  settings.frame_choice = 1007;
  const StackLayout layout = ResolveStackLayout(settings, &spec);
  EXPECT_EQ(layout.frame_label, "Tower");
  // The limit of 3 from the data sheet no longer applies once a frame from the database is chosen.
  EXPECT_EQ(layout.model_max, 0);
  // While stacking is off the layout counts one machine, whatever the settings say.
  EXPECT_EQ(layout.units, 1);
  settings.frame_choice = 1;
  EXPECT_EQ(ResolveStackLayout(settings, nullptr).frame_label, "Custom frame");
}

TEST(StackLayout, KnowsAnImageCircleOnlyWithThreePoints) {
  ProjectorSpec spec;
  spec.projector_found = true;
  spec.aspect_vh = 0;
  spec.image_circle = {{0, 0}, {1, 0}};
  // Two points enclose no area.
  EXPECT_FALSE(ImageCircleIsUsable(ImageCircleOfSpec(&spec)));
  spec.image_circle.push_back({1, 1});
  EXPECT_TRUE(ImageCircleIsUsable(ImageCircleOfSpec(&spec)));
  EXPECT_EQ(ImageCircleOfSpec(&spec).aspect, 1);
  EXPECT_FALSE(ImageCircleIsUsable(ImageCircleOfSpec(nullptr)));
}

}  // namespace
}  // namespace halvo
