/*
 * Checks the range of throw ratios a lens can cover and what is decided from it. A relation is
 * first evaluated into a window, from its commercial bounds or its formulas. Windows are then
 * collected and sorted, tested against a ratio, merged into an envelope, or used to pick a lens
 * and its light loss. A bound that is not positive counts as unknown, and each function has its
 * own answer to that.
 */
#include "engine/lens/lens_throw_windows.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

quern::LensRelation Relation(std::int32_t lens, double low, double high) {
  quern::LensRelation relation;
  relation.IdProjector = 1;
  relation.IdLens = lens;
  relation.CommercialRatioMin = low;
  relation.CommercialRatioMax = high;
  return relation;
}

// Builds a window from a relation without formulas, so its bounds are the commercial ones.
LensThrowWindow Window(std::int32_t lens, double low, double high) {
  return EvaluateLensThrowWindow(Relation(lens, low, high), kWidthMode, 1920, 1080, 0, 0);
}

TEST(LensThrowWindows, FormulasReplaceTheCommercialBoundOnTheirSide) {
  quern::LensRelation relation = Relation(1, 0.8, 1.5);
  relation.FormulaRatioLWSW = "1+SW/10";
  relation.FormulaRatioLTSW = "SW/0";
  relation.FormulaRatioLTL = "L";
  const auto window = [&](std::int32_t mode, double width, double distance) {
    return EvaluateLensThrowWindow(relation, mode, 1920, 1080, width, distance);
  };
  // The wide formula gives 1 + 2/10 = 1.2. The tele formula divides by zero and has no value, so
  // the commercial 1.5 stays and tele_formula is 0.
  const LensThrowWindow by_width = window(kWidthMode, 2, 9);
  EXPECT_EQ(by_width.minimum, 1.2);
  EXPECT_EQ(by_width.maximum, 1.5);
  EXPECT_EQ(by_width.wide_formula, 1.2);
  EXPECT_EQ(by_width.tele_formula, 0);
  EXPECT_TRUE(by_width.has_formulas);

  EXPECT_EQ(window(kPixelSizeMode, 2, 9), by_width);
  // A width of 0.001 is too small for the formulas and leaves the commercial 0.8; at 0.0011 they
  // apply.
  EXPECT_EQ(window(kWidthMode, 0.001, 9).minimum, 0.8);
  EXPECT_EQ(window(kWidthMode, 0.0011, 9).minimum, 1.00011);

  // The formula for the far end may give the smaller ratio.
  const LensThrowWindow by_distance = window(kDistanceMode, 2, 0.5);
  EXPECT_EQ(by_distance.minimum, 0.5);
  EXPECT_EQ(by_distance.maximum, 0.8);
}

// Lens 4 leads by its priority of -1, lens 3 follows as default, and the rest go by rising ratio.
// Lens 5 belongs to another projector and is left out.
TEST(LensThrowWindows, OrderedByPriorityThenDefaultThenRatio) {
  std::vector<quern::LensRelation> relations{Relation(1, 3, 4), Relation(2, 1, 2), Relation(3, 5, 6),
                                             Relation(4, 9, 9), Relation(5, 0.1, 0.2)};
  relations[2].IsDefault = true;
  relations[3].PriorityLensesRange = -1;
  relations[4].IdProjector = 2;
  std::vector<std::int32_t> order;
  for (const auto& window : CollectLensThrowWindows(relations, 1, kWidthMode, 1, 1, 1, 1)) {
    order.push_back(window.lens_id);
  }
  EXPECT_EQ(order, (std::vector<std::int32_t>{4, 3, 2, 1}));
}

// A fixed ratio of 2 accepts a deviation of 0.039 but not 0.05. A single known bound counts as
// fixed too, while a true range from 1 to 2 already refuses 2.01.
TEST(LensThrowWindows, OnlyLensesWithASingleRatioHaveATolerance) {
  const struct {
    LensThrowWindow window;
    double ratio;
    bool covered;
  } cases[]{
      {Window(1, 2, 2), 2.039, true}, {Window(1, 2, 2), 1.961, true}, {Window(1, 2, 2), 2.05, false},
      {Window(1, 0, 2), 2.039, true}, {Window(1, 1, 2), 2, true},     {Window(1, 1, 2), 2.01, false},
      {Window(1, 0, 0), 0, false},    {Window(1, -1, 2), 1.5, false},
  };
  for (const auto& [window, ratio, covered] : cases) {
    EXPECT_EQ(LensWindowCovers(window, ratio), covered)
        << window.minimum << " " << window.maximum << " " << ratio;
  }
}

TEST(LensThrowWindows, BoundsStandInForEachOther) {
  // The unknown lower bound takes the value of the upper one, which makes the lens a fixed one.
  const RatioBounds one = ThrowWindowBounds(Window(1, 0, 1.4));
  EXPECT_TRUE(one.ok);
  EXPECT_EQ(one.low, 1.4);
  EXPECT_TRUE(ThrowWindowIsFixed(Window(1, 0, 1.4)));
  EXPECT_FALSE(ThrowWindowBounds(Window(1, 0, -1)).ok);
  EXPECT_FALSE(ThrowWindowIsFixed(Window(1, 0, 0)));
}

// The lower and upper ends are gathered separately. The first window adds its 2 to the upper end
// and nothing to the lower, so alone it gives no envelope. Unlike in ThrowWindowBounds, one bound
// does not stand in for the other.
TEST(LensThrowWindows, EnvelopeSkipsUnknownBounds) {
  const std::vector windows{Window(1, 0, 2), Window(2, 1.5, 1.8), Window(3, 0.7, 0.9)};
  const RatioBounds envelope = ThrowRatioEnvelope(windows);
  EXPECT_TRUE(envelope.ok);
  EXPECT_EQ(envelope.low, 0.7);
  EXPECT_EQ(envelope.high, 2);
  EXPECT_FALSE(ThrowRatioEnvelope({}).ok);
  EXPECT_FALSE(ThrowRatioEnvelope({&windows[0], 1}).ok);
}

TEST(LensThrowWindows, RangeOfAProjector) {
  // Only the wide formula has a value, so a range by formula mixes 1.1 with the commercial 2.
  LensThrowWindow with_formula = Window(5, 1, 2);
  with_formula.has_formulas = true;
  with_formula.wide_formula = 1.1;
  const std::vector windows{with_formula, Window(7, 3, 4), Window(8, 0, 0)};
  // Without a lock the range spans the known windows, gaps included: 1 to 2 and 3 to 4 give 1 to
  // 4. A locked lens narrows it to its own window; if that lens is unknown, the custom bounds are
  // used even with the custom flag off. An invalid range is returned as 1 to 1, so its numbers
  // remain usable.
  const struct {
    const char* what;
    ThrowRatioRange range;
    double minimum, maximum;
    bool valid;
  } cases[]{
      {"any lens", ResolveThrowRatioRange(windows, 5, false, false, false, 0, 0), 1, 4, true},
      {"locked", ResolveThrowRatioRange(windows, 7, true, false, false, 0, 0), 3, 4, true},
      {"locked, by formula", ResolveThrowRatioRange(windows, 5, true, true, false, 0, 0), 1.1, 2, true},
      {"locked, no formula wanted", ResolveThrowRatioRange(windows, 5, true, false, false, 0, 0), 1, 2, true},
      {"locked without ratios", ResolveThrowRatioRange(windows, 8, true, false, false, 0, 0), 0.01, 0.01,
       true},
      {"locked, unknown lens", ResolveThrowRatioRange(windows, 9, true, false, false, 0.8, 2), 0.8, 2, true},
      {"custom", ResolveThrowRatioRange(windows, 5, false, false, true, 0.8, 2), 0.8, 2, true},
      {"custom, reversed", ResolveThrowRatioRange({}, 5, false, false, true, 2, 0.8), 0.8, 2, true},
      {"custom without a range", ResolveThrowRatioRange({}, 5, false, false, true, 0, 2), 1, 1, false},
      {"nothing", ResolveThrowRatioRange({}, 5, false, false, false, 0.8, 2), 1, 1, false},
  };
  for (const auto& [what, range, minimum, maximum, valid] : cases) {
    EXPECT_EQ(range.minimum, minimum) << what;
    EXPECT_EQ(range.maximum, maximum) << what;
    EXPECT_EQ(range.valid, valid) << what;
  }
}

TEST(LensThrowWindows, ChoosesALensOnlyWhenTheCurrentOneCannotStay) {
  const std::vector windows{Window(5, 1, 2), Window(6, 1.5, 2.5), Window(7, 3, 4)};
  // A current lens that covers the ratio stays, even if another one comes earlier. If no window
  // covers it, an unknown current lens gives way to the nearest: 2.8 is 0.3 above lens 6 but 0.2
  // below lens 7. A ratio as small as 0.001 changes nothing.
  const struct {
    std::int32_t current;
    double ratio;
    std::int32_t lens, count;
    bool changed, by_nearest;
  } cases[]{
      {6, 1.8, 6, 2, false, false},       // covers, as another one does
      {7, 1.8, 5, 2, true, false},        // the first that covers
      {9, 2.8, 7, 0, true, true},         // between all windows
      {5, 2.8, 5, 0, false, false},       // the same, but the current lens belongs to the projector
      {5, 2 + 1e-7, 5, 1, false, false},  // at its end but for rounding; only the other one is counted
      {5, 2 + 1e-4, 6, 1, true, false},  {9, 0.001, 9, 0, false, false},
  };
  for (const auto& [current, ratio, lens, count, changed, by_nearest] : cases) {
    const LensChoice choice = ChooseLensForThrowRatio(windows, current, ratio);
    EXPECT_EQ(choice.lens_id, lens) << current << " at " << ratio;
    EXPECT_EQ(choice.cover_count, count) << current << " at " << ratio;
    EXPECT_EQ(choice.changed, changed) << current << " at " << ratio;
    EXPECT_EQ(choice.by_nearest, by_nearest) << current << " at " << ratio;
  }
}

TEST(LensThrowWindows, LightLossRunsFromWideToTele) {
  // The bounds are passed with the larger one first, and the loss must still rise from 1 to 2: at
  // 1.5 it is halfway between 10 and 20. Beyond the bounds it stays at the value of the end.
  const auto loss = [](double wide, double tele, double ratio) {
    return LensLightLossPercent(wide, tele, 2, 1, ratio);
  };
  EXPECT_EQ(loss(10, 20, 0.5).percent, 10);
  EXPECT_EQ(loss(10, 20, 1.5).percent, 15);
  EXPECT_EQ(loss(10, 20, 3).percent, 20);
  EXPECT_FALSE(loss(10, 20, 3).some_loss_missing);
  // A loss of -1 is unknown, and the other end then applies to all ratios.
  EXPECT_EQ(loss(10, -1, 3).percent, 10);
  EXPECT_EQ(loss(-1, 20, 0.5).percent, 20);
  EXPECT_EQ(loss(-1, -1, 1).percent, 0);
  EXPECT_TRUE(loss(-1, -1, 1).some_loss_missing);
}

}  // namespace
}  // namespace halvo
