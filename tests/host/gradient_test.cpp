/*
 * Checks how a gradient turns a position into a brightness, when it refuses to be sampled, and
 * that it survives being written and read. A gradient is sampled through a GradientSampler, which
 * Prepare makes from the knots and which is empty on failure.
 */
#include "host/gradient.h"

#include <gtest/gtest.h>

#include "headless/refusals.h"
#include "host/sequential_file.h"

namespace host {
namespace {

Gradient::Knot At(double position, double brightness, double bias = 0.5, int interpolation = 2) {
  return {.brightness = brightness, .position = position, .bias = bias, .interpolation = interpolation};
}

// A knot's interpolation and bias shape the stretch up to the next knot. Smooth at t = 0.25 gives
// 3t² - 2t³ = 0.1875 - 0.03125 = 0.15625. A bias of 0.25 moves the halfway value 0.5 to t = 0.25.
// Where two knots share a place, the later one counts.
TEST(Gradient, RunsFromKnotToKnot) {
  const struct {
    const char* name;
    std::vector<Gradient::Knot> knots;
    double t, brightness;
  } cases[] = {
      {"before the first knot", {At(0.2, 0.4), At(0.8, 1)}, 0, 0.4},
      {"behind the last knot", {At(0.2, 0.4), At(0.8, 1)}, 1, 1},
      {"halfway", {At(0, 0), At(1, 1)}, 0.5, 0.5},
      {"a quarter, straight", {At(0, 0), At(1, 1)}, 0.25, 0.25},
      {"a quarter, smooth", {At(0, 0, 0.5, Gradient::kSmooth), At(1, 1)}, 0.25, 0.15625},
      {"halfway lies at the bias", {At(0, 0, 0.25), At(1, 1)}, 0.25, 0.5},
      {"knots in any order", {At(1, 1), At(0, 0)}, 0.25, 0.25},
      {"two knots in one place", {At(0, 0), At(0.5, 0), At(0.5, 1), At(1, 1)}, 0.5, 1},
  };
  for (const auto& c : cases) {
    Gradient gradient;
    gradient.knots = c.knots;
    const auto sampler = GradientSampler::Prepare(gradient, nullptr);
    ASSERT_TRUE(sampler) << c.name;
    EXPECT_NEAR(sampler->Sample(c.t).x, c.brightness, 1e-12) << c.name;
  }
}

TEST(Gradient, CannotBeSampledWithoutKnotsOrWhenRefused) {
  Gradient gradient;
  EXPECT_FALSE(GradientSampler::Prepare(gradient, nullptr));
  gradient.knots = {At(0, 1)};
  // The one knot would be enough by itself, so the failure comes from the refusal alone.
  const Refusal refusal(Resource::kGradient);
  EXPECT_FALSE(GradientSampler::Prepare(gradient, nullptr));
}

TEST(Gradient, ComesBackFromAFile) {
  Gradient written;
  written.mode = 1;
  // The first knot's bias and interpolation differ from the defaults of At, so they can't come
  // back right by chance.
  written.knots = {At(0.1, 0.27, 0.2476, 3), At(0.66, 0)};
  written.knots[1].colour = {0, 0.5, 1};
  SequentialFile file;
  written.Write(file);

  Gradient read;
  SequentialFile from(file.Values());
  read.Read(from, 0);
  EXPECT_FALSE(from.HasFailed());
  EXPECT_EQ(read.Compare(written), 0);
  read.knots[0].bias = 0.5;
  // Swapping the sides must flip the sign, as sorting by Compare would need.
  EXPECT_EQ(read.Compare(written), -written.Compare(read));
  EXPECT_NE(read.Compare(written), 0);
}

}  // namespace
}  // namespace host
