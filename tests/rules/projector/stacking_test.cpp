/*
 * Tests the rules for a stack of projectors and the texts that describe it. The fixture starts
 * with a stack of one machine; a test then changes counts, gap, shift or spec and either calls a
 * rule, which alters the parameters in place, or reads a line of the summary through Text. Lengths
 * are in centimetres and shifts in image widths, so 25 cm on the 500 cm image is a shift of 0.05.
 * Most expected values follow from the distance between a machine and the middle of the stack.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>

#include "rules/projector/sample.h"
#include "rules/projector/stack_rules.h"
#include "rules/projector/stack_summary.h"

namespace halvo {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

// Machines of 50 x 20 cm with an image of 500 cm, and half a picture of shift to each side: 250 cm.
class StackTest : public testing::Test {
 protected:
  // Stacking is on with a single machine, so a test only has to raise a count. The used matrix of
  // 1920 x 1200 has the 0.625 proportion of the spec, unlike the 1000 x 500 in SampleParameters.
  StackTest() {
    p.stacking = true;
    p.stack_units = 1;
    p.stack_units_cross = 1;
    p.used_matrix_h = 1920;
    p.used_matrix_v = 1200;
  }

  // Formats the whole summary anew on each call, so it reflects the latest changes to p, spec and
  // light_loss. The fallback text keeps a missing id apart from a line that is present but empty.
  std::string Text(param::Id id) {
    for (const ParameterText& text : FormatStackingSummary(p, {&spec, {}, light_loss})) {
      if (text.id == id) return text.text;
    }
    return "no such text";
  }

  // Google Test builds a new fixture for each test, so changes to these members do not carry over.
  ProjectorSpec spec = SampleSpec();
  ProjectorParameters p = SampleParameters();
  bool light_loss = false;
};

TEST_F(StackTest, AnEditThatTheShiftCannotServeIsTakenBack) {
  p.stack_units_cross = 11;  // the outermost one stands 250 cm from the middle
  EXPECT_FALSE(StackProjector(p, &spec, param::kStackUnitsCross));
  EXPECT_EQ(p.stack_units_cross, 11);

  // The outermost of 14 stands 6.5 x 50 = 325 cm from the middle, beyond the 250 cm of shift. The
  // count returns to 11, which is both the former value and the most that fits, as 12 would need
  // 275 cm.
  p.stack_units_cross = 14;
  EXPECT_EQ(
      StackProjector(p, &spec, param::kStackUnitsCross),
      "Cannot add a projector to the stack: its lens shift cannot reach the image from where it would "
      "stand.\n\nThe projectors already in place and the image are left untouched. Use a wider image, a "
      "lens with more shift, or fewer machines.");
  EXPECT_EQ(p.stack_units_cross, 11);

  // The same count with kStacking as the edited parameter switches stacking off instead of
  // lowering the count.
  p.stack_units_cross = 14;
  const auto message = StackProjector(p, &spec, param::kStacking);
  ASSERT_TRUE(message);
  EXPECT_THAT(*message, StartsWith("This projector cannot be stacked as asked: "));
  EXPECT_FALSE(p.stacking);
}

TEST_F(StackTest, TheGapIsHeldToWhatTheShiftMakesUp) {
  p.stack_units_cross = 2;
  p.stack_gap = 600;  // 650 from centre to centre, of which 500 can be made up
  EXPECT_TRUE(ClampExtraCrossGap(p, &spec, StackLayoutOf(p, &spec), 500));
  // Two machines can be 2 x 250 = 500 cm apart from centre to centre; less a body width of 50 that
  // leaves a gap of 450.
  EXPECT_NEAR(p.stack_gap, 450, 0.11);
  EXPECT_TRUE(p.gap_held);
  // The result tells whether this call changed the gap, while gap_held stays set as long as the
  // gap sits at its limit. A gap below the limit clears it.
  EXPECT_FALSE(ClampExtraCrossGap(p, &spec, StackLayoutOf(p, &spec), 500));
  EXPECT_TRUE(p.gap_held);
  p.stack_gap = 100;
  EXPECT_FALSE(ClampExtraCrossGap(p, &spec, StackLayoutOf(p, &spec), 500));
  EXPECT_FALSE(p.gap_held);
}

TEST_F(StackTest, TheCommonShiftLeavesRoomForEveryMachine) {
  p.stack_units_cross = 2;  // each 25 cm from the middle: 0.05 image widths
  p.shift_h = 0.5;
  StoreStackOrigin(p, &spec, StackLayoutOf(p, &spec), 500);
  // One machine needs the common shift plus 0.05 and may not pass 0.5, so the common shift is
  // lowered to 0.45.
  EXPECT_NEAR(p.shift_h, 0.45, 1e-4);
  EXPECT_EQ(p.one_shift_serves_all, true);
  // At 325 cm from the middle the outer machines are out of reach even with a common shift of
  // zero, so no single value can serve them all.
  p.stack_units_cross = 14;
  StoreStackOrigin(p, &spec, StackLayoutOf(p, &spec), 500);
  EXPECT_EQ(p.one_shift_serves_all, false);
}

TEST_F(StackTest, TheProjectorFollowsTheMiddleOfItsStack) {
  EXPECT_FALSE(CheckStackOrigin(p, &spec));
  EXPECT_EQ(p.applied_stack_origin, Vector3D());
  p.stack_units = 3;  // 20 cm apart
  // Without a spec nothing is applied, which is why the next call still reports the full move.
  EXPECT_FALSE(CheckStackOrigin(p, nullptr));
  // The middle of three machines 20 cm apart lies 20 cm above the lowest. The vertical shift drops
  // by 20 / 500 = 0.04 to keep the image where it was, and the origin is remembered so that a
  // repeated call does not move the projector again.
  EXPECT_EQ(CheckStackOrigin(p, &spec), (Vector3D{0, 20, 0}));
  EXPECT_DOUBLE_EQ(p.shift_v, -0.04);
  EXPECT_EQ(p.applied_stack_origin, (Vector3D{0, 20, 0}));
  EXPECT_FALSE(CheckStackOrigin(p, &spec));
}

TEST_F(StackTest, AnOlderSceneNamesTheAnchorOfItsStack) {
  p.stack_units = 3;
  const StackLayout stack = StackLayoutOf(p, &spec);
  EXPECT_EQ(StackAppliedOrigin(p, stack), Vector3D());
  // The old anchor counts while no origin has been set; once one is set, as below, it wins over
  // the anchor.
  p.old_stack_anchor = 2;
  EXPECT_NE(StackAppliedOrigin(p, stack), Vector3D());
  p.applied_stack_origin = Vector3D{1, 2, 3};
  EXPECT_EQ(StackAppliedOrigin(p, stack), (Vector3D{1, 2, 3}));
}

// A custom frame is decided first, whatever the counts say. Without a frame a model limit of 1
// reads as no limit given, and with a frame a table count of 0 or a hung count of -1 is left out.
// The texts begin with a space because the summary appends them to its sentence.
TEST(FormatFrameStackLimit, KnowsTheLimitOfTheFrame) {
  struct {
    bool has_frame, custom;
    std::int32_t model_max, table, hung;
    const char* text;
  } const cases[] = {
      {true, true, 0, -1, -1, " A custom frame has no stack limit."},
      {false, false, 3, -1, -1, " Model max 3 without frame."},
      {false, false, 1, -1, -1, " The datasheet gives no stack limit."},
      {true, false, 0, 4, -1, " The frame takes 4 on a table."},
      {true, false, 0, 4, 2, " The frame takes 4 on a table, 2 hung."},
      {true, false, 0, 0, 2, " The frame takes 2 hung."},
      {true, false, 0, -1, -1, " The frame's stack limit is not published."},
  };
  for (const auto& c : cases) {
    StackLayout stack;
    stack.has_frame = c.has_frame;
    stack.frame_is_custom = c.custom;
    stack.model_max = c.model_max;
    stack.frame_max_table = c.table;
    stack.frame_max_ceiling = c.hung;
    EXPECT_EQ(FormatFrameStackLimit(stack), c.text);
  }
}

TEST_F(StackTest, TheSummaryDescribesTheArrangement) {
  const std::string limit = " The datasheet gives no stack limit.";
  // Stacking is switched on here, but a single machine is still described as off.
  EXPECT_EQ(Text(param::kStackLayoutText), "Stacking off -- one machine.");
  p.stack_units = 3;
  EXPECT_EQ(Text(param::kStackLayoutText), "3 machines piled up, 0.20 m apart (body height)." + limit);
  p.stack_units_cross = 2;
  EXPECT_EQ(Text(param::kStackLayoutText),
            "3 piled up x 2 side by side, 0.20 m apart (body height) and 0.50 m across." + limit);
  p.stack_units = 1;
  p.gap_held = true;
  EXPECT_EQ(Text(param::kStackLayoutText), "2 machines side by side, 0.50 m across." + limit +
                                               " Horizontal gap held to what the lens shift can make up.");
  spec.image_circle.clear();
  EXPECT_THAT(Text(param::kStackLayoutText), HasSubstr(" No image circle is published for this model, "));
  // This warning follows straight after the limit, although the held gap and the empty image
  // circle still apply.
  p.one_shift_serves_all = false;
  EXPECT_THAT(Text(param::kStackLayoutText), HasSubstr(limit + " LENS SHIFT CANNOT SPAN THIS FRAME -- "));
}

TEST_F(StackTest, TheSummaryAddsUpLightAndLoad) {
  // Ratio 0.8 is the wide end of the lens, where loss_w applies: 5000 less 10 % is 4500. The loss
  // enters the text only once light_loss is set.
  p.throw_ratio = 0.8;
  spec.loss_w = 10;
  spec.loss_t = 20;
  spec.weight_kg = 20;
  EXPECT_EQ(Text(param::kStackLightText), "5000 lm on screen (rated output).");
  EXPECT_EQ(Text(param::kStackLoadText), "20 kg for this machine.");
  light_loss = true;
  EXPECT_EQ(Text(param::kStackLightText),
            "5000 lm rated, less 10.0 % in the lens at TR 0.800 = 4500 lm on screen.");
  p.stack_units = 2;
  spec.power_w = 300;
  EXPECT_EQ(
      Text(param::kStackLightText),
      "2 x 5000 lm = 10000 lm, less 10.0 % in the lens at TR 0.800 = 9000 lm on screen. Black level adds "
      "up too.");
  EXPECT_EQ(Text(param::kStackLoadText), "40 kg, 600 W at 220 V in the frame.");
  light_loss = false;
  EXPECT_EQ(Text(param::kStackLightText), "2 x 5000 lm = 10000 lm on screen. Black level adds up too.");
  spec.lumens = 0;
  // Weight and power use -1 for a value that is not published, while for the output above 0 is
  // enough.
  spec.weight_kg = spec.power_w = -1;
  EXPECT_EQ(Text(param::kStackLightText), "This model's output is not published.");
  EXPECT_EQ(Text(param::kStackLoadText), "Weight and power draw are not published for this model.");
}

TEST_F(StackTest, EveryMachineHasItsShift) {
  EXPECT_EQ(Text(7020), "One machine: the shift on the Optics tab is the whole of it.");
  EXPECT_EQ(Text(7021), "");
  // Machines are listed row by row from 7020, so row 2, col 2 of a 2 x 2 stack is 7020 + 2 + 1 =
  // 7023. The percentages refer to half an image width: 25 of 250 cm is 10 %.
  p.stack_units_cross = 2;
  EXPECT_EQ(Text(7020), "col 1            H -10.00 %  V +0.00 %");
  EXPECT_EQ(Text(7021), "col 2            H +10.00 %  V +0.00 %");
  p.stack_units = 2;
  EXPECT_THAT(Text(7023), StartsWith("row 2, col 2     H +10.00 %  V "));

  // Column 2 now needs 0.5 + 0.05 but the lens stops at 0.5, shown as 100 %, so its image lands
  // 0.05 x 500 = 25 cm off. The 10 cm of height are still made up by the vertical shift.
  p.shift_h = 0.5;
  p.one_shift_serves_all = false;
  EXPECT_THAT(Text(7021), HasSubstr("H +100.00 %"));
  EXPECT_THAT(Text(7021), testing::EndsWith("  lens runs out -- lands 25.0 cm off"));
  // The machine stands 25 cm across and 10 cm up or down from the middle, and the root of 625 +
  // 100 is 26.9.
  p.screen_width = 0;  // no shift helps: the images stay as far apart as the machines
  EXPECT_THAT(Text(7021), testing::EndsWith("  lens runs out -- lands 26.9 cm off"));
}

TEST_F(StackTest, ALongListEndsWithTheNumberOfTheRest) {
  p.stack_units = 2;
  p.stack_units_cross = 4;
  EXPECT_THAT(Text(7027), StartsWith("row 2, col 4 "));
  // There are eight lines. Twelve machines do not fit, so the last line gives way to the count of
  // those after the seventh: 12 - 7 = 5.
  p.stack_units = 3;
  EXPECT_THAT(Text(7026), StartsWith("row 2, col 3 "));
  EXPECT_EQ(Text(7027), "... and 5 more machines -- see the report for the whole rig.");
}

}  // namespace
}  // namespace halvo
