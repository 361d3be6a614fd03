// Colours, ticks and texts.
#include <gtest/gtest.h>

#include <vector>

#include "engine/texts/axis_ticks.h"
#include "engine/texts/color_scales.h"
#include "engine/texts/number_texts.h"

namespace halvo {
namespace {

// Values may differ by an absolute 1e-12. The size check is an ASSERT, so lists of unequal length
// leave this helper before the loop could read past the shorter one.
void ExpectNear(const std::vector<double>& values, const std::vector<double>& expected) {
  ASSERT_EQ(values.size(), expected.size());
  for (std::size_t i = 0; i < values.size(); ++i) EXPECT_NEAR(values[i], expected[i], 1e-12);
}

void ExpectColor(const Vector3D& color, const Vector3D& expected) {
  ExpectNear({color.x, color.y, color.z}, {expected.x, expected.y, expected.z});
}

TEST(ColorScales, RatiosRunThroughTheSpectrum) {
  ExpectColor(ThrowRatioSpectralColor(0.3), {0.26, 0.45, 0.95});
  // Ratios beyond either end take the colour of that end: -1 looks like 0.3.
  ExpectColor(ThrowRatioSpectralColor(-1), {0.26, 0.45, 0.95});
  ExpectColor(ThrowRatioSpectralColor(20), {0.9, 0.3, 0.3});
  // Half of the logarithmic way from 0.3 to 15.
  ExpectColor(ThrowRatioSpectralColor(LensWindowMidTr(0.3, 15)), {0.45, 0.8, 0.45});
  // A geometric mean needs two positive bounds. With one of them missing the other is returned,
  // and with none the second comes back unchanged.
  EXPECT_EQ(LensWindowMidTr(1.5, 0), 1.5);
  EXPECT_EQ(LensWindowMidTr(0, 2), 2);
  EXPECT_EQ(LensWindowMidTr(-1, -2), -2);
}

TEST(ColorScales, OtherLensesAreDimmedUntilTheWashEvensThemOut) {
  ExpectColor(LensWindowSpectralColor(true, false, 20, 20, 0), {0.9, 0.3, 0.3});
  ExpectColor(LensWindowSpectralColor(false, true, 20, 20, -1), {0.72, 0.24, 0.24});
  // Dims to 78 percent, then goes 35 percent of the way to white: 0.9 becomes 0.702 and then
  // 0.8063.
  const auto washed = [](double c) { return 0.78 * c + 0.35 * (1 - 0.78 * c); };
  ExpectColor(LensWindowSpectralColor(false, false, 20, 20, 7), {washed(0.9), washed(0.3), washed(0.3)});
}

TEST(ColorScales, TheLuxScaleIsNeverEmpty) {
  EXPECT_EQ(LuxScaleRange(true, 0, 10, 500), std::pair(10.0, 500.0));
  EXPECT_EQ(LuxScaleRange(true, 800, 10, 500), std::pair(10.0, 800.0));
  // With the flag off the 800 is ignored. The upper end 500 lies below 600, so it becomes 600 + 1.
  EXPECT_EQ(LuxScaleRange(false, 800, 600, 500), std::pair(600.0, 601.0));
}

TEST(AxisTicks, RoundValuesOfTheScale) {
  ExpectNear(LogAxisTicks(0.8, 12), {1, 2, 3, 5, 7, 10});
  ExpectNear(LogAxisTicks(1, 10), {1, 2, 3, 5, 7, 10});
  ExpectNear(LogAxisTicks(2, 1), {});

  // Even ticks leave out both ends, and the decimals follow the step: 0.2 needs one, 0.02 needs
  // two.
  const AxisTicks even = EvenAxisTicks(1, 2);
  ExpectNear(even.values, {1.2, 1.4, 1.6, 1.8});
  EXPECT_EQ(even.decimals, 1);
  EXPECT_EQ(EvenAxisTicks(1, 1.1).decimals, 2);
  EXPECT_NEAR(EvenAxisTicks(1, 1.1).step, 0.02, 1e-15);

  ExpectNear(ThrowRatioScaleTicks(1, 2).values, {1, 1.2, 1.4, 1.6, 1.8, 2});
  // The ends are added to the inner ticks without removing duplicates, so 1 and 10, which are
  // round values themselves, appear twice.
  ExpectNear(ThrowRatioScaleTicks(1, 10).values, {1, 1, 2, 3, 5, 7, 10, 10});
  EXPECT_EQ(ThrowRatioScaleTicks(1, 10).decimals, 0);
}

TEST(NumberTexts, DecimalsFollowTheSize) {
  // The number of decimals is chosen before rounding, so 9.999 keeps two and reads 10.00. The sign
  // counts too: -123.4 is below 10 and gets two decimals, unlike 123.4. Trimming in style 3 leaves
  // one decimal, as in 2.0.
  const struct {
    int style, precision;
    bool trim;
    double value;
    const char* text;
  } cases[]{
      {0, 0, false, 9.999, "10.00"},    {0, 0, false, 12.34, "12.3"}, {0, 0, false, 123.4, "123"},
      {0, 0, false, -123.4, "-123.40"}, {1, 0, false, 0.5, "0.50"},   {1, 0, false, 5.26, "5.3"},
      {1, 0, false, 10, "10"},          {2, 0, true, 1, "1.000"},     {3, 3, true, 2, "2.0"},
      {3, 3, true, 2.5, "2.5"},         {3, 3, false, 2.5, "2.500"},  {3, -1, true, 100, "100"},
  };
  for (const auto& c : cases)
    EXPECT_EQ(FormatAdaptiveDecimals(c.style, c.precision, c.trim, c.value), c.text);
}

TEST(NumberTexts, Illuminance) {
  EXPECT_EQ(FormatLuxText(12345), "12.3 klux");
  // The unit is chosen from the unrounded value, so 9999.9 stays in lux although its text says
  // 10000.
  EXPECT_EQ(FormatLuxText(9999.9), "10000 lux");
  EXPECT_EQ(FormatLuxText(99.94), "99.9 lux");
}

TEST(NumberTexts, GroupsDigitsByThousands) {
  // Values that round to zero must lose their minus sign, which is why both -0.4 and -0.0 are
  // listed.
  const std::pair<double, const char*> cases[] = {{999, "999"},      {1000, "1 000"}, {1250000, "1 250 000"},
                                                  {-1234, "-1 234"}, {-0.4, "0"},     {-0.0, "0"}};
  for (const auto& [value, text] : cases) EXPECT_EQ(FormatGroupedNumber(value), text);
}

}  // namespace
}  // namespace halvo
