/*
 * Checks the solver that turns a projector state and a request into width, distance, ratio, pixel
 * size and illuminance. The state holds either a custom ratio range or catalogue relations, and
 * the mode of the request names the quantity that leads. Later tests cover lens reselection, typed
 * widths, the locked lens and readouts at other distances, which share the same state. Lengths are
 * in scene units, 100 to the metre, unless the state says otherwise.
 */
#include "engine/lens/optics.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace halvo {
namespace {

constexpr std::int32_t kProjector = 1;

quern::LensRelation Lens(std::int32_t id, double low, double high) {
  quern::LensRelation relation;
  relation.IdProjector = kProjector;
  relation.IdLens = id;
  relation.CommercialRatioMin = low;
  relation.CommercialRatioMax = high;
  return relation;
}

// The lens is entered both as the specified and as the node's lens, but it is not locked, so all
// given relations count.
OpticsState Catalogued(std::vector<quern::LensRelation> lenses, std::int32_t lens) {
  OpticsState state;
  state.lumens = 10000;
  state.relations = lenses;
  state.projector_id = kProjector;
  state.database_mode = state.database_ready = true;
  state.spec_lens_id = state.node_lens_id = lens;
  return state;
}

// Leaves the catalogue off, so the ratio range comes from the two custom bounds.
OpticsState Custom(double lumens, double minimum, double maximum) {
  OpticsState state;
  state.lumens = lumens;
  state.custom_minimum = minimum;
  state.custom_maximum = maximum;
  return state;
}

TEST(Optics, CustomProjectorByWidth) {
  const OpticsState state = Custom(10000, 0.8, 2);
  // A width of 200 gives 200 * 1.5 = 300 for the distance and 200 * 0.8 to 200 * 2 for its limits.
  // The image measures 2 by 1.125 metres, which is the area for the illuminance.
  OpticsRequest request;
  request.width = 200;
  request.ratio = 1.5;
  OpticsSolution solution = SolveOptics(state, request);
  EXPECT_EQ(solution.distance, 300);
  EXPECT_EQ(solution.status, kFeasible);
  EXPECT_EQ(solution.image_height, 112.5);
  EXPECT_EQ(solution.distance_minimum, 160);
  EXPECT_EQ(solution.distance_maximum, 400);
  EXPECT_DOUBLE_EQ(solution.illuminance, 10000 / (2 * 1.125));
  EXPECT_DOUBLE_EQ(solution.pixel_size, 2000.0 / 1920);

  // 2.5 exceeds the custom maximum, so the ratio is cut to 2 and the distance to 400.
  request.ratio = 2.5;
  solution = SolveOptics(state, request);
  EXPECT_EQ(solution.ratio, 2);
  EXPECT_EQ(solution.distance, 400);

  // Holding keeps the requested distance of 200 * 2.5 = 500, while the working distance still
  // shows the 400 the lens can do.
  request.hold = true;
  solution = SolveOptics(state, request);
  EXPECT_EQ(solution.distance, 500);
  EXPECT_EQ(solution.working_distance, 400);
  EXPECT_FALSE(solution.request_width_set);
}

TEST(Optics, PixelSizeAndIlluminanceGiveTheWidth) {
  OpticsState state = Custom(10000, 0.8, 2);
  OpticsRequest request;
  request.mode = kPixelSizeMode;
  // 1920 pixels of 0.5 mm make 960 mm, or 96 units.
  request.pixel_target = 0.5;
  EXPECT_EQ(SolveOptics(state, request).width, 96);

  request.mode = kIlluminanceMode;
  request.illuminance_target = 500;
  EXPECT_DOUBLE_EQ(SolveOptics(state, request).width, 100 * std::sqrt(10000 / (500 * 0.5625)));
  EXPECT_DOUBLE_EQ(SolveOptics(state, request).illuminance, 500);

  // Without lumens no width follows from an illuminance, so the requested width is used and the
  // target itself is reported.
  state.lumens = 0;
  request.width = 300;
  EXPECT_EQ(SolveOptics(state, request).width, 300);
  EXPECT_EQ(SolveOptics(state, request).illuminance, 500);
}

TEST(Optics, NothingGivenStillGivesAnImage) {
  OpticsState state = Custom(-1, 0, 0);
  state.matrix_h = state.matrix_v = 0;
  const OpticsSolution solution = SolveOptics(state, {});
  EXPECT_EQ(solution.width, 5);
  EXPECT_EQ(solution.ratio, 1);
  EXPECT_EQ(solution.distance, 5);
  EXPECT_EQ(solution.pixels_across, 1);
  EXPECT_FALSE(solution.range.valid);
}

TEST(Optics, CountsNoMorePixelsThanANumberHolds) {
  OpticsState state = Custom(10000, 0.8, 2);
  // Doubling the largest 32-bit number would overflow, so the count has to stop at that number.
  state.matrix_h = state.matrix_v = std::numeric_limits<std::int32_t>::max();
  state.pixel_factor = 2;
  EXPECT_EQ(SolveOptics(state, {}).pixels_across, state.matrix_h);
}

TEST(Optics, DistanceGivesTheWidthThroughTheLens) {
  quern::LensRelation lens = Lens(3, 1, 4);
  // At 5 metres the formulas give 1.5 and 2.5. The requested 4 is cut to 2.5, and 500 / 2.5 makes
  // the width 200, while the given distance stays as it is.
  lens.FormulaRatioLWL = "1+L/10";
  lens.FormulaRatioLTL = "2+L/10";
  OpticsState state = Catalogued({lens}, 3);
  state.lens_locked = state.use_formula_range = true;
  OpticsRequest request;
  request.mode = kDistanceMode;
  request.hold = true;  // means nothing here
  request.distance = 500;
  request.ratio = 4;
  const OpticsSolution solution = SolveOptics(state, request);
  EXPECT_EQ(solution.ratio, 2.5);
  EXPECT_EQ(solution.width, 200);
  EXPECT_EQ(solution.distance, 500);
  EXPECT_EQ(solution.request_width, 200);
  EXPECT_EQ(solution.range.minimum, 1.5);
  EXPECT_EQ(solution.cover_count, -1);
}

TEST(Optics, ATargetInTheSceneFixesTheDistance) {
  const OpticsState state = Catalogued({Lens(1, 1, 2), Lens(2, 3, 4)}, 1);
  OpticsRequest request;
  request.width = 100;
  request.ratio = 1.5;
  // The measured distance asks for a ratio of 600 / 100 = 6, beyond both lenses. The solution
  // keeps the distance and widens the image; the working values keep the width of 100 and shorten
  // the distance to 100 * 4.
  request.measured_distance = 600;
  const OpticsSolution solution = SolveOptics(state, request);
  EXPECT_EQ(solution.distance, 600);
  EXPECT_EQ(solution.width, 150);  // the smallest image at 6 m has a ratio of 4
  EXPECT_EQ(solution.ratio, 4);
  EXPECT_EQ(solution.working_width, 100);
  EXPECT_EQ(solution.working_distance, 400);
  // Only lens 2 reaches 4, but the node's own lens keeps its index.
  EXPECT_EQ(solution.cover_count, 1);
  EXPECT_EQ(solution.node_lens_index, 0);
  EXPECT_EQ(solution.windows.size(), 2u);
}

TEST(Optics, TheLensTakesLight) {
  quern::LensRelation lens = Lens(1, 1, 2);
  lens.LuminosityLossW = 10;
  lens.LuminosityLossT = 20;
  OpticsState state = Catalogued({lens}, 1);
  OpticsRequest request;
  request.width = 200;
  request.ratio = 1.5;
  EXPECT_EQ(SolveOptics(state, request).lumens_after_loss, 10000);
  state.apply_light_loss = true;
  // The ratio 1.5 lies halfway between losses of 10 and 20 percent, so 15 percent goes; at ratio 1
  // it is 10.
  EXPECT_EQ(SolveOptics(state, request).lumens_after_loss, 8500);
  request.ratio = 1;
  EXPECT_EQ(SolveOptics(state, request).lumens_after_loss, 9000);

  // The width for an illuminance agrees with the illuminance at that width.
  request.mode = kIlluminanceMode;
  request.illuminance_target = 700;
  // At a fixed distance the width sets the ratio, the ratio sets the loss, and the loss changes
  // the width needed. Hence the result is compared with a tolerance.
  request.measured_distance = 800;
  EXPECT_NEAR(SolveOptics(state, request).illuminance, 700, 1e-3);
}

// At distance 350 a width of 200 means 1.75, which is 0.25 from either lens. The new width puts
// the ratio a millionth inside the nearest bound, so that rounding cannot push it out again. A
// width of 184 means 1.90, nearer to the upper lens.
TEST(Optics, BetweenTwoLensesTheNearerOneWins) {
  const std::vector lenses{Lens(1, 1, 1.5), Lens(2, 2, 3)};
  const auto width_at = [&](std::int32_t node_lens, double width) {
    return ReselectLensForRatio(Catalogued(lenses, node_lens), kWidthMode, 0, width, 350);
  };
  EXPECT_DOUBLE_EQ(width_at(9, 200), 350 / (1.5 * 0.999999));  // as far from both: the lower one
  EXPECT_DOUBLE_EQ(width_at(2, 200), 350 / (2.0 * 1.000001));  // unless the user has chosen the upper one
  EXPECT_DOUBLE_EQ(width_at(9, 184), 350 / (2.0 * 1.000001));
  EXPECT_EQ(width_at(9, 300), 300);  // covered
}

// The start has ratio 4 against a limit of 1.1. Widening the image lowers the ratio and raises the
// limit, so one step with the old limit would miss; the two meet near a width of 306 and a ratio
// of 1.31.
TEST(Optics, ReselectionFollowsAWindowThatMovesWithTheWidth) {
  quern::LensRelation lens = Lens(1, 1, 2);
  lens.FormulaRatioLWSW = "0.5";
  lens.FormulaRatioLTSW = "1+SW/10";
  const double width = ReselectLensForRatio(Catalogued({lens}, 1), kWidthMode, 0, 100, 400);
  EXPECT_NEAR(400 / width, 1 + width / 1000, 1e-3);
}

TEST(Optics, TypedWidthStaysInTheLensRange) {
  const OpticsState state = Custom(0, 1, 2);
  // The distance is 200 * 1.5 = 300. A width of 500 would need a ratio of 0.6, so it stops at 300,
  // where the ratio reaches the minimum of 1; the typed number is returned beside it.
  const ScreenWidthInput input = ScreenWidthInputCore(state, kWidthMode, 0, 500, 200, 1.5, 0);
  EXPECT_TRUE(input.ok);
  EXPECT_EQ(input.typed_width, 500);
  EXPECT_EQ(input.width, 300);
  EXPECT_EQ(input.ratio, 1);
  EXPECT_FALSE(ScreenWidthInputCore(state, kWidthMode, 0, -1, 200, 1.5, 0).ok);
}

TEST(Optics, ALockedLensHoldsARatioWithSomeTolerance) {
  OpticsState state = Catalogued({Lens(1, 1, 2)}, 1);
  // -1 means that no lens is locked and the question does not arise; otherwise the answer is 1 or
  // 0.
  EXPECT_EQ(LensWindowHoldsRatio(state, kWidthMode, 100, 0, 1.5), -1);
  state.lens_locked = true;
  // Falling short by 0.00005 is accepted, by 0.0002 it is not.
  EXPECT_EQ(LensWindowHoldsRatio(state, kWidthMode, 100, 0, 0.99995), 1);
  EXPECT_EQ(LensWindowHoldsRatio(state, kWidthMode, 100, 0, 0.9998), 0);
}

TEST(Optics, ReadoutAtAnotherDistance) {
  const OpticsState state = Catalogued({Lens(1, 1, 2)}, 1);
  OpticsRequest request;
  request.mode = kPixelSizeMode;
  request.width = 192;
  // The width of 192 is kept because 288 / 192 = 1.5 suits the lens.
  DistanceReadout readout = OpticsReadout(state, request, 288);
  EXPECT_TRUE(readout.valid && readout.has_pixel_size);
  EXPECT_EQ(readout.ratio, 1.5);
  EXPECT_EQ(readout.pixel_size, 1);

  request.mode = kIlluminanceMode;
  // Here 800 / 192 is above the lens maximum of 2, so the width grows to 800 / 2 = 400, an area of
  // 4 by 2.25 metres.
  readout = OpticsReadout(state, request, 800);
  EXPECT_EQ(readout.width, 400);
  EXPECT_FALSE(readout.has_pixel_size);
  EXPECT_DOUBLE_EQ(readout.illuminance, 10000 / 9.0);

  request.mode = kDistanceMode;
  // No readout exists when the distance itself leads, nor for a distance of 0.
  EXPECT_FALSE(OpticsReadout(state, request, 288).valid);
  request.mode = kWidthMode;
  EXPECT_FALSE(OpticsReadout(state, request, 0).valid);
}

}  // namespace
}  // namespace halvo
