/*
 * Checks the small calculations behind edits of a projection: fitting an image to a requested
 * value, deriving geometry from a distance, stepping toward a target and limiting typed numbers.
 * The mode decides which quantity is given and which ones follow from it.
 */
#include "engine/lens/optics_edits.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/lens/lens_throw_windows.h"

namespace halvo {
namespace {

TEST(OpticsEdits, AnImageGrowsToItsRequest) {
  // The image starts 200 wide at distance 300. A pixel size of 3 instead of 1 triples width and
  // distance; a quarter of the illuminance doubles the width; half the width gives four times the
  // illuminance, 1600.
  const auto honour = [](std::int32_t mode) {
    return HonourRequest(mode, 200, 300, 1, 400, 100, 3, 100, 100);
  };
  EXPECT_EQ(honour(kWidthMode).width, 100);
  EXPECT_EQ(honour(kWidthMode).illuminance, 1600);
  EXPECT_EQ(honour(kPixelSizeMode).width, 600);
  EXPECT_EQ(honour(kPixelSizeMode).distance, 900);
  EXPECT_EQ(honour(kIlluminanceMode).width, 400);
  EXPECT_EQ(honour(kIlluminanceMode).illuminance, 100);
  EXPECT_EQ(honour(kDistanceMode).width, 200);
  EXPECT_FALSE(honour(kDistanceMode).width_driven);
}

TEST(OpticsEdits, DistanceKeepsTheRatioOrTheWidth) {
  // With the ratio kept, the width is 300 / 1.5 = 200. With the width kept, the ratio becomes 300
  // / 100 = 3.
  const ThrowGeometry by_distance = ThrowGeometryFromDistance(kDistanceMode, 300, 100, 1.5, 100);
  EXPECT_EQ(by_distance.width, 200);
  EXPECT_TRUE(by_distance.ratio_given);
  const ThrowGeometry by_width = ThrowGeometryFromDistance(kWidthMode, 300, 100, 1.5, 100);
  EXPECT_EQ(by_width.ratio, 3);
  EXPECT_EQ(by_width.distance, 0);
  EXPECT_FALSE(ThrowGeometryFromDistance(kWidthMode, 0.0009, 100, 1.5, 100).valid);
}

TEST(OpticsEdits, StepsTowardTheTarget) {
  DistanceStep step = TargetDistanceStep(true, 150, 200, 100);
  EXPECT_TRUE(step.changed);
  // The step is relative to the target, (200 - 150) / 200, so a target of 0 allows no step.
  EXPECT_EQ(step.relative_change, 0.25);
  EXPECT_FALSE(TargetDistanceStep(true, 150, 0, 100).changed);
  step = TargetDistanceStep(false, -5, 0, 100);
  EXPECT_TRUE(step.changed);
  EXPECT_EQ(step.distance, 1);
  // A difference of 5e-7 counts as having arrived.
  EXPECT_FALSE(TargetDistanceStep(false, 200 + 5e-7, 200, 100).changed);
}

TEST(OpticsEdits, TypedValuesHaveFloors) {
  const double nan = std::numeric_limits<double>::quiet_NaN();
  EXPECT_EQ(FloorCalcBlockInput(kWidthMode, 0, 100), 0.01);
  // The floor scales with the last argument, and 0 there counts as 1.
  EXPECT_EQ(FloorCalcBlockInput(kWidthMode, 0, 0), 1e-4);
  EXPECT_EQ(FloorCalcBlockInput(kDistanceMode, 0, 100), 1);
  // NaN has to end at the floor as well, though it fails every comparison.
  EXPECT_EQ(FloorCalcBlockInput(kPixelSizeMode, nan, 100), 0.001);
  EXPECT_EQ(FloorCalcBlockInput(kIlluminanceMode, 0.05, 100), 0.1);
  EXPECT_EQ(ClampIntoRange(-1, 0.5, 2), 0.5);
  EXPECT_EQ(ClampIntoRange(3, 0.5, 2), 2);
  EXPECT_EQ(QuadPixelToggleStep(true, true, kPixelSizeMode, 1), 0.5);
  EXPECT_EQ(QuadPixelToggleStep(false, true, kPixelSizeMode, 1), 2);
  EXPECT_EQ(QuadPixelToggleStep(true, true, kWidthMode, 1), 1);
}

}  // namespace
}  // namespace halvo
