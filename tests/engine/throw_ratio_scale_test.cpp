/*
 * Checks the scale on which lenses are drawn as bars over their throw ratios: which lenses get a
 * bar, where the scale begins and ends, how bars are ordered, and when a dragged ratio snaps to a
 * fixed lens. The remaining tests cover the mark for the current lens and the edits that count as
 * a change.
 */
#include "engine/lens/throw_ratio_scale.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

LensThrowWindow Window(std::int32_t lens, double low, double high, std::int32_t priority = 0) {
  LensThrowWindow window;
  window.lens_id = lens;
  window.minimum = low;
  window.maximum = high;
  window.priority = priority;
  return window;
}

TEST(ThrowRatioScale, ShowsABarForEveryLensWithARatio) {
  const std::vector windows{Window(1, 1, 2), Window(2, 0, 0), Window(3, 0, 5), Window(4, 6, 7)};
  ThrowScale scale = ThrowScaleBars(windows, 3, false, false, 2, 0.5, 0, 0, false);
  ASSERT_EQ(scale.bars.size(), 2u);
  // The second lens has no ratio and gets no bar, so the bar's place differs from the index into
  // the windows, which is what it keeps.
  EXPECT_EQ(scale.bars[1].window_index, 2);
  EXPECT_TRUE(scale.bars[1].current);
  EXPECT_EQ(scale.minimum, 0.5);
  EXPECT_EQ(scale.maximum, 5);

  scale = ThrowScaleBars(windows, 4, true, false, 0, 6.5, 0, 0, false);
  ASSERT_EQ(scale.bars.size(), 1u);
  EXPECT_EQ(scale.minimum, 6);
}

TEST(ThrowRatioScale, ACurrentLensAloneShowsItsCommercialRange) {
  LensThrowWindow window = Window(1, 1.2, 1.8);
  // Given the wrong way round on purpose: the bar has to run from 1 to 2 all the same.
  window.commercial_minimum = 2;
  window.commercial_maximum = 1;
  const auto bar = [&](bool current_only, bool evaluated) {
    return ThrowScaleBars({&window, 1}, 1, current_only, false, 0, 1.5, 0, 0, evaluated).bars.at(0);
  };
  EXPECT_EQ(bar(true, false).minimum, 1);
  EXPECT_EQ(bar(true, false).maximum, 2);
  EXPECT_EQ(bar(true, true).minimum, 1.2);
  EXPECT_EQ(bar(false, false).maximum, 1.8);
}

TEST(ThrowRatioScale, HasARangeWithoutBars) {
  const struct {
    bool low_given;
    double ratio, low, high, minimum, maximum;
  } cases[]{{false, 2, 0, 0, 1, 4},    {false, 2, 1.5, 3, 1.5, 3}, {true, 2, 0, 3, 1, 3},
            {true, 2, 1.5, 1, 1.5, 4}, {true, 2, 5, 1, 2, 4},      {false, 9, 1.5, 3, 1.5, 9}};
  for (const auto& c : cases) {
    // A missing limit becomes half or double the ratio: 2 gives 1 to 4. A limit on the wrong side
    // of the ratio gives way too: 9 stretches 1.5 to 3 up to 9, and a low end of 5 drops to 2.
    const ThrowScale scale = ThrowScaleBars({}, 0, false, c.low_given, 0, c.ratio, c.low, c.high, false);
    EXPECT_EQ(scale.minimum, c.minimum);
    EXPECT_EQ(scale.maximum, c.maximum);
  }
}

TEST(ThrowRatioScale, NearlyEqualLensesAreStackedByPriority) {
  // The first two begin 0.03 apart and count as equal, so the lower priority number of the second
  // puts it ahead of the first.
  const std::vector windows{Window(1, 2, 3, 5), Window(2, 2.03, 4, 1), Window(3, 1, 1),
                            Window(4, 0, 2.06, 0)};
  // The fourth is near the second, but by then the second counts as 2.
  EXPECT_EQ(GaugeBarIndexOrder(windows), (std::vector<std::int32_t>{2, 1, 0, 3}));
  // A single window has nothing to be ordered against.
  EXPECT_TRUE(GaugeBarIndexOrder({windows.data(), 1}).empty());
}

TEST(ThrowRatioScale, SnapsToSingleRatiosThatNoOtherLensCovers) {
  const std::vector windows{Window(1, 2, 2), Window(2, 4, 4), Window(3, 3.5, 5)};
  const auto snap = [&](double ratio, double pixels) {
    return SnapToFixedLensOnScale(windows, ratio, 1, 10, 230, pixels);  // 100 pixels for a factor of 2.72
  };
  EXPECT_EQ(snap(2.1, 6), 2);  // 4.9 pixels away
  // ln(2.2 / 2) * 100 is 9.5 pixels, more than the 6 allowed.
  EXPECT_EQ(snap(2.2, 6), 2.2);
  // Near the fixed lens at 4, but the third lens covers that ratio, so nothing pulls the value.
  EXPECT_EQ(snap(4.1, 6), 4.1);
  EXPECT_EQ(snap(2.1, 0), 2.1);
  const std::vector tie{Window(1, 2, 2), Window(2, 4.5, 4.5)};
  // 3 is a factor of 1.5 from both lenses, so they are equally far on the logarithmic scale, and
  // 4.5 is expected to win.
  EXPECT_EQ(SnapToFixedLensOnScale(tie, 3, 1, 10, 230, 100), 4.5);
}

TEST(ThrowRatioScale, MarksLensesThatNeedAnotherRatio) {
  const LensThrowWindow window = Window(3, 1, 4);
  EXPECT_FALSE(CurrentLensScaleMark(window, 3, 2).shown);
  const LensScaleMark away = CurrentLensScaleMark(window, 3, 5);
  EXPECT_TRUE(away.shown && !away.other_lens);
  // The middle on a logarithmic scale: the square root of 1 * 4.
  EXPECT_EQ(away.mid_ratio, 2);
  EXPECT_TRUE(CurrentLensScaleMark(window, 1, 2).other_lens);
  EXPECT_FALSE(CurrentLensScaleMark(Window(0, 1, 4), 1, 2).shown);
}

TEST(ThrowRatioScale, RatioEditsCountInTwoModes) {
  EXPECT_TRUE(ThrowRatioEditDiffers(kDistanceMode, 1.5, 1.4));
  EXPECT_FALSE(ThrowRatioEditDiffers(kPixelSizeMode, 1.5, 1.4));
  // A ratio this close to zero does not count as an entry, although it differs from 1.4.
  EXPECT_FALSE(ThrowRatioEditDiffers(kWidthMode, 0.0005, 1.4));
  EXPECT_FALSE(ThrowRatioEditDiffers(kWidthMode, 1.5, 1.5));
}

}  // namespace
}  // namespace halvo
