/*
 * Checks how a lux value becomes a colour and how that colour is laid over a pixel. The ramp is
 * sampled on its own first; the table then sends the same ramp through ShadeLumaPixel, changing
 * one setting of a common base at a time. Each row starts from the same pixel, so an untouched one
 * is easy to tell.
 */
#include "rules/light/luma_shading.h"

#include <gmock/gmock.h>

#include <cmath>
#include <limits>

namespace halvo {
namespace {

using testing::ElementsAre;
using testing::FloatNear;

const LumaRamp kRamp = {{0, 0, 1}, {0, 1, 0}, {1, 0, 0}};

// The three stops sit at 0, 0.5 and 1, so 0.25 is halfway between blue and green. NaN has to land
// on the first stop, and an empty ramp has no stop at all, hence the grey.
TEST(LumaRamp, EndsHoldBeyondTheirRange) {
  const struct {
    double t;
    LumaColour colour;
  } cases[] = {{-3, {0, 0, 1}}, {0, {0, 0, 1}},     {0.25, {0, 0.5, 0.5}},
               {1, {1, 0, 0}},  {7e300, {1, 0, 0}}, {std::numeric_limits<double>::quiet_NaN(), {0, 0, 1}}};
  for (const auto& c : cases) EXPECT_EQ(SampleLumaRamp(kRamp, c.t), c.colour) << c.t;
  EXPECT_EQ(SampleLumaRamp({}, 0.3), kLumaGrey);
}

TEST(LumaShading, BlendsByCoverageAndOpacity) {
  const LumaShading full{
      .show_unlit = false, .linear = false, .minimum_lux = 100, .lux_span = 200, .opacity = 1};
  LumaShading half = full;
  half.opacity = 0.5F;
  LumaShading unlit = full;
  unlit.show_unlit = true;
  LumaShading transparent = full;
  transparent.opacity = 0;
  LumaShading linear = full;
  linear.linear = true;
  const float dark = std::pow(0.5F, 2.2F);
  // With a minimum of 100 and a span of 200, 200 lux samples the ramp at 0.5, which is green.
  // Coverage 128 of 256 keeps half the old pixel: red is 0.5 * 0.2 = 0.1, green 0.5 * 0.4 + 0.5 =
  // 0.7. A single fragment counts as one pixel at most, yet two full ones add up to 2 unclamped.
  // Full transparency still returns true, although the colour stays.
  const struct {
    const char* what;
    std::vector<LumaFragment> fragments;
    LumaShading shading;
    bool changed;
    std::array<float, 3> pixel;
  } cases[] = {
      {"nothing there", {}, full, false, {0.2F, 0.4F, 0.6F}},
      {"no light", {{0, 256}}, full, false, {0.2F, 0.4F, 0.6F}},
      {"no light, but shown", {{0, 256}}, unlit, true, {0, 0, 1}},
      {"no coverage", {{200, 0}}, full, false, {0.2F, 0.4F, 0.6F}},
      {"brighter than the scale", {{9000, 256}}, full, true, {1, 0, 0}},
      {"coverage above a pixel", {{200, 512}}, full, true, {0, 1, 0}},
      {"half covered", {{200, 128}}, full, true, {0.1F, 0.7F, 0.3F}},
      {"half opaque", {{200, 256}}, half, true, {0.1F, 0.7F, 0.3F}},
      {"two halves", {{200, 128}, {300, 128}}, full, true, {0.5F, 0.5F, 0}},
      {"overlapping surfaces add up", {{200, 256}, {200, 256}}, full, true, {0, 2, 0}},
      {"transparent", {{200, 256}}, transparent, true, {0.2F, 0.4F, 0.6F}},
      {"linear image", {{150, 256}}, linear, true, {0, dark, dark}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    std::array<float, 3> pixel = {0.2F, 0.4F, 0.6F};
    EXPECT_EQ(ShadeLumaPixel(pixel, c.fragments, kRamp, c.shading), c.changed);
    EXPECT_THAT(pixel, ElementsAre(FloatNear(c.pixel[0], 1e-6F), FloatNear(c.pixel[1], 1e-6F),
                                   FloatNear(c.pixel[2], 1e-6F)));
  }
}

}  // namespace
}  // namespace halvo
