/*
 * Checks how preferences are cleaned up on their way in and out of one container that the host
 * keeps for the whole program. Store replaces that container and Stored looks at the raw entry, so
 * a test can tell what a getter corrects while reading from what a setter corrects before writing.
 * As the container outlives a test, the fixture empties it before each one.
 */
#include "shell/projector_prefs.h"

#include <gtest/gtest.h>

#include <cmath>

#include "headless/refusals.h"
#include "host/application.h"
#include "shell/prefs_gradient.h"

namespace halvo {
namespace {

class PrefsTest : public testing::Test {
 protected:
  PrefsTest() { Store({}); }

  static void Store(const std::vector<std::pair<std::int32_t, double>>& values) {
    host::Container container;
    for (const auto& [id, value] : values) container.Set(id, value);
    ASSERT_TRUE(host::SetWorldContainer(kPrefsPage, container));
  }
  // The fallback is none of the values written out in these tests, so a missing entry can't pass
  // for a stored one.
  static double Stored(std::int32_t id) { return host::WorldContainer(kPrefsPage)->GetReal(id, -99); }
};

TEST_F(PrefsTest, GettersAreAlwaysWithinTheirRange) {
  EXPECT_EQ(PrefHandleIconSize(), 28);
  EXPECT_TRUE(PrefCheckForUpdates());
  // Each row is stored as the only entry and read back through a getter, or through a lambda that
  // turns its result into a double. Switches are on from 0.5 up; the light budget rounds, 2.5 to 3
  // and 2.49 to 2, and then stays within 0 to 100. A NaN has no order, yet it must end within the
  // range too, at 100.
  const struct {
    std::int32_t id;
    double stored;
    double (*read)();
    double expected;
  } cases[] = {
      {1010, 100, PrefHandleIconSize, 64},
      {1010, 28.4, PrefHandleIconSize, 28.4},
      {1062, 0.1, [] { return PrefProjectorHudPlacement().scale; }, 0.25},
      {1050, 0.5, [] { return double(SlidesAreLuminous()); }, 1},
      {1050, 0.49, [] { return double(SlidesAreLuminous()); }, 0},
      {1170, 7, [] { return double(CountsLensLightLoss()); }, 1},
      {1051, 2.5, [] { return double(OwnLightBudget()); }, 3},
      {1051, 2.49, [] { return double(OwnLightBudget()); }, 2},
      {1051, -4, [] { return double(OwnLightBudget()); }, 0},
      {1051, 250, [] { return double(OwnLightBudget()); }, 100},
      {1051, std::nan(""), [] { return double(OwnLightBudget()); }, 100},
  };
  for (const auto& c : cases) {
    Store({{c.id, c.stored}});
    EXPECT_EQ(c.read(), c.expected) << c.id << " stored as " << c.stored;
  }
}

TEST_F(PrefsTest, TheThrowScaleHasAPlaceOnlyWhenBothPartsAreSet) {
  double x = 9, y = 9;
  // A negative part means that no place is set. The caller's variables must then keep what they
  // held.
  Store({{1023, 0.3}, {1024, -1}});
  EXPECT_FALSE(ReadThrowScalePlace(x, y));
  EXPECT_EQ(x, 9);
  Store({{1023, 0}, {1024, 0}});
  EXPECT_TRUE(ReadThrowScalePlace(x, y));
  EXPECT_EQ(x, 0);

  StoreThrowScalePlace(0.5, 1.7);
  EXPECT_EQ(Stored(1023), 0.5);
  EXPECT_EQ(Stored(1024), 1);
  // One negative part clears both, although 0.7 alone would be a good value.
  StoreThrowScalePlace(-0.2, 0.7);
  EXPECT_EQ(Stored(1023), -1);
  EXPECT_EQ(Stored(1024), -1);
}

TEST_F(PrefsTest, MissingEntriesAreFilledAndOthersKept) {
  // A stored zero is a choice of the user and must not be taken for a missing entry.
  Store({{1090, 0}});
  EXPECT_TRUE(EnsurePrefsContainer());
  for (const PrefDescription& description : PrefDescriptions()) {
    EXPECT_EQ(Stored(description.id), description.id == 1090 ? 0 : description.default_value);
  }
  EXPECT_EQ(Stored(1099), 2);
  EXPECT_EQ(Stored(1102), 0.2476);
}

TEST_F(PrefsTest, StoredValuesAreRoundedToTheirStep) {
  // The size goes to the nearest multiple of 0.002, so 0.3333 becomes 0.334 and not 0.333. The
  // second call shows the lower limits, 0.1 and 2.
  StoreThrowScaleSize(0.3333, 6.5);
  EXPECT_EQ(Stored(1022), 0.334);
  EXPECT_EQ(Stored(1021), 7);
  StoreThrowScaleSize(0.05, 1);
  EXPECT_EQ(Stored(1022), 0.1);
  EXPECT_EQ(Stored(1021), 2);
  StoreProjectorHudPlacement({0.12345, 0.5, 5});
  EXPECT_EQ(Stored(1060), 0.123);
  EXPECT_EQ(Stored(1061), 0.5);
  EXPECT_EQ(Stored(1062), 4);
}

TEST_F(PrefsTest, HudFractionsStayWithinTheFreeRoom) {
  const HudFreeRange range{.lowest_x = 100, .highest_x = 300, .lowest_y = 40, .highest_y = 40};
  EXPECT_EQ(HudFractionX(range, 50), 0);
  // (150 - 100) / (300 - 100) = 0.25; places outside the range end at 0 or 1.
  EXPECT_EQ(HudFractionX(range, 150), 0.25);
  EXPECT_EQ(HudFractionX(range, 350), 1);
  // Here the range has no length, and the answer is 0 instead of a division by zero.
  EXPECT_EQ(HudFractionY(range, 45), 0);
}

TEST_F(PrefsTest, TheGradientKeepsSixteenKnotsWithoutColours) {
  host::Gradient gradient;
  for (int i = 0; i < 20; ++i) gradient.knots.push_back({.colour = {1, 0, 0}, .position = i / 20.0});
  EditPrefs([&](host::Container& container) { WritePrefsGradientKnots(container, gradient); });
  const host::Gradient read = ReadPrefsGradient();
  ASSERT_EQ(read.knots.size(), 16u);
  // Knots past the sixteenth are dropped, so the last one is number 15 at 15 / 20 = 0.75. Its red
  // was not stored and reads back as white.
  EXPECT_EQ(read.knots[15].position, 0.75);
  EXPECT_EQ(read.knots[15].colour, host::Vector(1));

  Store({{1099, 1.6}});
  EXPECT_NE(ReadPrefsGradient().Compare(DefaultPrefsGradient()), 0);
  Store({{1099, 1.4}});
  EXPECT_EQ(ReadPrefsGradient().Compare(DefaultPrefsGradient()), 0);
}

TEST_F(PrefsTest, GradientSamplesReachBothEnds) {
  std::vector<double> samples(2, -1);
  // Two samples are the least that can hold both ends; a shorter span is refused and left as it
  // was.
  EXPECT_FALSE(SampleGradient(nullptr, std::span(samples).first(1)));
  EXPECT_EQ(samples[0], -1);
  EXPECT_TRUE(SampleGradient(nullptr, samples));
  EXPECT_EQ(samples[0], 0.27);
  EXPECT_EQ(samples[1], 0);
  const host::Refusal refusal(host::Resource::kGradient);
  EXPECT_FALSE(SampleGradient(nullptr, samples));
}

}  // namespace
}  // namespace halvo
