/*
 * Checks the rules that hold a lens shift within its reach: rounding to the steps shown, travel
 * typed in by hand, and fitting single pictures and stacks into an image circle. For a picture as
 * high as it is wide, kSquare allows 0.5 each way and kDiamond allows |x| + |y| up to 1; most
 * expected values follow from these two. The stack tests go one step further and change the gap or
 * the number of machines when the shift alone can't help.
 */
#include "engine/stack/shift_rules.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/lens/custom_shift.h"
#include "engine/lens/shift_units.h"

namespace halvo {
namespace {

// The picture may move half a width to every side.
const ImageCircle kSquare{{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}, 1, 1};
// The further to one side, the less remains on the other axis.
const ImageCircle kDiamond{{{2, 0}, {0, 2}, {-2, 0}, {0, -2}}, 1, 1};
// Without a polygon there is nothing to hold the shift against, so the rules below let it pass
// unlimited.
const ImageCircle kUnknown;

void ExpectNear(const Point2& actual, const Point2& expected, double tolerance) {
  EXPECT_NEAR(actual.x, expected.x, tolerance);
  EXPECT_NEAR(actual.y, expected.y, tolerance);
}

TEST(ShiftUnits, CutTowardZeroUnlessNextToAStep) {
  // The value lies a tiny fraction of a step below 0.3 and counts as 0.3; the next one is nearly
  // half a step short and is cut to the step before.
  EXPECT_DOUBLE_EQ(SnapTowardZero(0.2999996, 0.0001), 0.3);
  EXPECT_DOUBLE_EQ(SnapTowardZero(0.29996, 0.0001), 0.2999);
  EXPECT_DOUBLE_EQ(SnapTowardZero(-0.29994, 0.0001), -0.2999);
  EXPECT_EQ(SnapTowardZero(0.123, 0), 0.123);
  // Two decimals of a percentage of the half picture make a step of 0.00005 widths.
  EXPECT_DOUBLE_EQ(SnapShiftPairToDisplayPrecision({0.12347, 0}, 1).x, 0.12345);
}

TEST(ShiftUnits, PercentOfTheHalfPicture) {
  EXPECT_DOUBLE_EQ(ShiftPercent(true, 1920, 1080, 0.1), 20);
  // 0.1 widths are 0.1778 heights, or 35.555... percent of the half height, and the rest is cut
  // off, not rounded up.
  EXPECT_DOUBLE_EQ(ShiftPercent(false, 1920, 1080, 0.1), 35.55);
  EXPECT_DOUBLE_EQ(ShiftPercent(false, 0, 1080, 0.1), 10);
}

TEST(CustomShift, ReadsPercentagesAndFractions) {
  EXPECT_EQ(PercentOrFraction(50), 0.5);
  // Still read as a fraction, ten times the whole, whereas 50 above is a percentage.
  EXPECT_EQ(PercentOrFraction(10), 10);
  EXPECT_EQ(PercentOrFraction(-1), 0);
  EXPECT_EQ(PercentOrFraction(std::nan("")), 0);
  const CustomShiftTravel travel = MakeCustomShiftTravel(1920, 1080, 50, 0, 0, 50);
  // Half of the half height, counted in widths: 0.5 * 0.5625 / 2.
  EXPECT_EQ(travel.up, 0.140625);
  EXPECT_EQ(travel.right, 0.25);
  EXPECT_EQ(MakeCustomShiftTravel(0, 0, 0, 0, 0, 0).aspect, 1);
}

TEST(CustomShift, SharesTheTravelBetweenTheAxes) {
  const CustomShiftTravel travel{0.5, 0.5, 0, 0.5, 0.5625};
  // Each axis asks for 0.8 of its travel, 1.6 together, so both are divided by 1.6 to share the
  // whole.
  ExpectNear(HoldCustomShiftInZone(travel, {0.4, 0.4}), {0.25, 0.25}, 1e-15);
  // There is no travel to the left, so x drops to 0 and takes nothing away from y.
  ExpectNear(HoldCustomShiftInZone(travel, {-0.2, 0.1}), {0, 0.1}, 0);
  ExpectNear(HoldCustomShiftInZone(travel, {9, 0}), {0.5, 0}, 0);
}

TEST(CustomShift, ZoneHoldsThePictureAtFullTravel) {
  const ImageCircle zone = CustomShiftImageCircle({0.2, 0.1, 0.3, 0.4, 0.5625});
  const PictureFit fit(zone);
  for (const Point2& shift : {Point2{0, 0.2}, Point2{0, -0.1}, Point2{-0.3, 0}, Point2{0.4, 0}}) {
    EXPECT_TRUE(RectsFitInPolygon(fit, shift));
    // A thousandth more has to fail, or the zone would be larger than the travel.
    EXPECT_FALSE(RectsFitInPolygon(fit, shift * 1.001));
  }
}

TEST(ShiftRules, TheOtherAxisGivesWay) {
  // x gets its 0.6 and y gives up the half it has too much, from 0.8 down to 0.4.
  ExpectNear(FitShiftByBisection(Axis::kHorizontal, kDiamond, {}, false, {0, 0.8}, 0.6), {0.6, 0.4}, 1e-6);
  ExpectNear(FitShiftByBisection(Axis::kVertical, kDiamond, {}, false, {0.8, 0}, 0.6), {0.4, 0.6}, 1e-6);
  // A wish of 3 can't be met: x stops at 1, where nothing is left for y.
  ExpectNear(FitShiftByBisection(Axis::kHorizontal, kDiamond, {}, false, {0.5, 0.2}, 3), {1, 0}, 1e-5);
  EXPECT_EQ(FitShiftByBisection(Axis::kHorizontal, kUnknown, {}, true, {0, 5}, 7.123456),
            (Point2{7.123456, 5}));
}

TEST(ShiftRules, AWishIsMetAsFarAsPossible) {
  ExpectNear(FitShiftTowardTarget(kSquare, {}, false, {3, 0.2}, {}), {0.5, 0.2}, 1e-6);
  ExpectNear(FitShiftTowardTarget(kSquare, {}, true, {3, 0.2}, {}), {0.5, 0.2}, 1e-9);
  ImageCircle wide = kSquare;
  wide.aspect = 0.5625;
  // Each axis is cut to its own display step: 0.00005 across and 0.5625 of that upward.
  ExpectNear(FitShiftTowardTarget(wide, {}, true, {0.123456789, 0.2345678}, {}), {0.12345, 0.2345625}, 1e-9);
  const ImageCircle too_small{{{0, 0}, {0.1, 0}, {0.1, 0.1}}, 1, 1};
  // No position fits at all, so the shift given last comes back as it was.
  EXPECT_EQ(FitShiftTowardTarget(too_small, {}, false, {3, 0.2}, {0.1, 0.1}), (Point2{0.1, 0.1}));
}

TEST(ShiftRules, AStackIsPulledBackIntoTheCircle) {
  const StackGrid grid{true, 1, 2, 0, 0.5};
  // The two pictures stand 0.25 to either side of the centre, which leaves 0.25 of the reach of
  // 0.5. So 0.4 is pulled back, while 0.1 further down may stay.
  const StackFit held = StackFitReport(grid, kSquare, false, {0.4, 0.1}, 1);
  EXPECT_TRUE(held.fits && held.changed);
  EXPECT_TRUE(RectsFitInPolygon(PictureFit(kSquare, StackCellOffsets(grid, 1)), held.shift));
  EXPECT_FALSE(StackFitReport(grid, kSquare, false, {0.1, 0.1}, 1).changed);

  const StackFit impossible = StackFitReport({true, 1, 2, 0, 3}, kSquare, false, {0.4, 0.1}, 1);
  // A stack that can't fit anywhere is reported but not moved.
  EXPECT_FALSE(impossible.fits || impossible.changed);
  EXPECT_FALSE(StackFitReport({}, kSquare, true, {9, 0}, 1).changed);
  EXPECT_TRUE(StackFitReport({}, kSquare, false, {9, 0}, 1).changed);
}

TEST(ShiftRules, GapsShrinkToWholeMillimetres) {
  // Two pictures of 1 m in a circle that leaves 0.5237 m between their machines.
  const double half = 0.5 + 0.5237 / 2;
  const ImageCircle circle{{{-half, -half}, {half, -half}, {half, half}, {-half, half}}, 1, 1};
  const StackGap shrunk = MaxStackGapThatFits({true, 1, 2, 0, 0.6}, false, circle, 0.5, 0.1, 1);
  EXPECT_TRUE(shrunk.limited && shrunk.changed);
  // The widest pitch is 0.5237. Less the 0.5 of the machine this leaves 0.0237, cut down to 23
  // whole millimetres, since rounding up would no longer fit.
  EXPECT_DOUBLE_EQ(shrunk.gap, 0.023);

  const StackGap just_fits = MaxStackGapThatFits({true, 1, 2, 0, 0.523}, true, circle, 0.5, 0.023, 1);
  // Already at the limit: a millimetre more would not fit, yet nothing had to change.
  EXPECT_TRUE(just_fits.limited);
  EXPECT_FALSE(just_fits.changed);
  EXPECT_FALSE(MaxStackGapThatFits({true, 1, 2, 0, 0.51}, true, circle, 0.5, 0.01, 1).limited);
}

TEST(ShiftRules, DragsSlowDownWhereThereIsLittleRoom) {
  const Point2 spread[] = {{-0.5, 0}, {0.5, 0}};
  struct Case {
    double scale;
    std::span<const Point2> offsets;
    double gain;
  };
  // The room is 1 x 1 image widths, and 0 x 1 for the spread stack.
  for (const auto& [scale, offsets, gain] : {Case{5, {}, 0.25}, Case{-5, {}, 0.25}, Case{1, {}, 0.02},
                                             Case{12, {}, 1}, Case{0, {}, 1}, Case{5, spread, 0.25}}) {
    // The gain is the square of the room over 10: 5 gives 0.25, while 1 would give 0.01 and is
    // raised to 0.02. From 10 on, or without a scale, it is 1. The spread stack still counts its
    // larger side.
    EXPECT_DOUBLE_EQ(ShiftReachForDrag(kSquare, offsets, scale, 10, 0.02), gain) << scale;
  }
  EXPECT_EQ(ShiftReachForDrag(kUnknown, {}, 5, 10, 0.02), 1);
}

TEST(ShiftRules, AnchorsCountFromTheLowestRow) {
  const StackGrid grid{true, 3, 2, 0.5, 0.8};
  EXPECT_EQ(StackHalfSpan(grid), (Point2{0, 0.5}));
  EXPECT_EQ(StackRowOffset(grid, 0), (Point2{0.4, 0}));
  EXPECT_EQ(StackRowOffset(grid, 1), (Point2{0.4, 0.5}));
  EXPECT_EQ(StackRowOffset(grid, 2), (Point2{0.4, 1}));
  EXPECT_EQ(StackRowOffset({}, 2), Point2{});
}

TEST(ShiftRules, AStackLosesMachinesUntilItFits) {
  // The lowest machine stands at the rig's origin, so the others need more and more shift.
  const StackGrid grid{true, 5, 1, 0.3, 0};
  const std::int32_t count = ShrinkStackUntilFits(grid, StackCount::kUnits, kSquare, 1, {0, 0.45}, {});
  // The machines need shifts of 0.45, 0.15, -0.15 and -0.45. A fifth would need -0.75, past the
  // reach of 0.5.
  EXPECT_EQ(count, 4);
  EXPECT_EQ(ShrinkStackUntilFits(grid, StackCount::kUnits, kUnknown, 1, {}, {}), 5);
  // An absurd count has to come down to the same 4.
  const StackGrid mistyped{true, 2'000'000'000, 1, 0.3, 0};
  EXPECT_EQ(ShrinkStackUntilFits(mistyped, StackCount::kUnits, kSquare, 1, {0, 0.45}, {}), 4);
}

TEST(ShiftRules, MovingTheRigIsMadeUpForByTheShift) {
  // A move of 0.5 is 0.1 of the width of 5: x gains it and y loses it.
  ExpectNear(ShiftAfterRigMove({0.1, 0.2}, {0.5, 0.5}, 5), {0.2, 0.1}, 1e-15);
  EXPECT_EQ(ShiftAfterRigMove({0.1, 0.2}, {0.5, 0.5}, 0), (Point2{0.1, 0.2}));
  // The residual of 0.03 and 0.04 is 0.05 widths long, and the width is 2.
  EXPECT_DOUBLE_EQ(StackUnitMissDistance({0, 0, {}, {}, {0.03, 0.04}}, 2).distance, 0.1);
}

TEST(ShiftRules, OutlinesFallApartOnlyForBentCircles) {
  const Point2 deltas[] = {{0, 0}, {0.5, 0}};
  EXPECT_EQ(RigShiftLimitOutlines(kSquare, deltas).size(), 1u);
  const Point2 far_apart[] = {{0, 0}, {5, 0}};
  EXPECT_TRUE(RigShiftLimitOutlines(kSquare, far_apart).empty());
  // The corner drawn in to the middle makes the outline concave, so each position keeps an outline
  // of its own instead of one shared overlap.
  const ImageCircle bent{{{-1, -1}, {1, -1}, {0, 0}, {1, 1}, {-1, 1}}, 1, 1};
  const auto outlines = RigShiftLimitOutlines(bent, deltas);
  ASSERT_EQ(outlines.size(), 2u);
  // The second outline is moved against its delta: -1 - 0.5.
  EXPECT_EQ(outlines[1][0], (Point2{-1.5, -1}));
}

}  // namespace
}  // namespace halvo
