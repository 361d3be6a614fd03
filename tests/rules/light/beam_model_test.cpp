/*
 * Checks the light of single beams, the list of contributions at a point, and the rules by which
 * objects cast shadows. Most cases start from one simple beam whose image is 2 m² at 3 m, so the
 * expected lux can be worked out by hand. A test changes its own copy of that beam.
 */
#include "rules/light/beam_model.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

namespace halvo {
namespace {

// 2 m wide and 1 m high at 3 m, along +Y from the origin.
BeamModel Beam() {
  // The aspect is height over width, so a width of 2 and an aspect of 0.5 give a height of 1. At 3
  // m, 1000 lumens on 2 m² make 500 lux.
  return MakeBeamModel("", {0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 1, 0}, 2, 0.5, 1.5, 3, 0, 0, 1000, 0);
}

// The values of -1 can't be real answers, so a call that leaves its outputs unwritten for an unlit
// point is noticed.
struct Answer {
  bool lit = false;
  double lux = -1;
  double distance = -1;
};

Answer At(const BeamModel& beam, const Vector3D& point) {
  Answer answer;
  answer.lit = LuxAndDistanceAtPoint(beam, point, answer.lux, answer.distance);
  return answer;
}

TEST(BeamModel, LightsThePointsOfItsImage) {
  const struct {
    const char* what;
    Vector3D point;
    bool lit;
    double lux;
  } cases[] = {
      {"centre of the screen", {0, 3, 0}, true, 500},
      {"twice as far, a quarter of the light", {0, 6, 0}, true, 125},
      {"border", {1, 3, 0}, true, 500},
      {"upper border", {0, 3, 0.5}, true, 500},
      {"beyond the border", {1.01, 3, 0}, false, 0},
      {"above the border", {0, 3, 0.51}, false, 0},
      {"behind the lens", {0, -1, 0}, false, 0},
      {"on the lens", {0, 1e-7, 0}, false, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const Answer answer = At(Beam(), c.point);
    EXPECT_EQ(answer.lit, c.lit);
    EXPECT_DOUBLE_EQ(answer.lux, c.lux);
    // The distance runs straight from the lens, not along the axis. The lens is at the origin, so
    // it equals the length of the point's vector.
    EXPECT_DOUBLE_EQ(answer.distance, c.lit ? c.point.Length() : 0);
  }
  // The nearest depth that is lit lies between 1e-7, which is dark above, and 2e-6.
  EXPECT_TRUE(At(Beam(), {0, 2e-6, 0}).lit);
}

TEST(BeamModel, ApertureLimitsTheLightNearTheLens) {
  BeamModel beam = Beam();
  beam.aperture_width = 0.1;
  EXPECT_DOUBLE_EQ(At(beam, {0, 3, 0}).lux, 500);
  // Halfway to the screen the image is 1 by 0.5, and half of the aperture, 0.05, is added to both
  // sides. At the screen nothing is added, which keeps 500 lux.
  EXPECT_DOUBLE_EQ(At(beam, {0, 1.5, 0}).lux, 1000 / (1.05 * 0.55));
  beam.aperture_width = -5;
  // A negative aperture counts as none: 1000 / (1 * 0.5) = 2000.
  EXPECT_DOUBLE_EQ(At(beam, {0, 1.5, 0}).lux, 2000);
}

TEST(BeamModel, LensShiftIsCountedInImageWidths) {
  BeamModel sideways = Beam();
  sideways.lens_shift_h = 0.5;
  // Half of the width of 2 moves the image by 1, so it spans x from 0 to 2 and this point lies on
  // its border.
  EXPECT_TRUE(At(sideways, {2, 3, 0}).lit);
  EXPECT_FALSE(At(sideways, {-0.5, 3, 0}).lit);

  BeamModel upwards = Beam();
  upwards.lens_shift_v = 0.5;
  EXPECT_TRUE(At(upwards, {0, 3, 1.5}).lit);
  EXPECT_FALSE(At(upwards, {0, 3, 0.49}).lit);
  // Counted in widths the shift was 1 and the image spanned z from 0.5 to 1.5. Counted in heights
  // it is 0.5, and the span is 0 to 1.
  upwards.shift_base_is_height = true;
  EXPECT_TRUE(At(upwards, {0, 3, 0.49}).lit);
  EXPECT_FALSE(At(upwards, {0, 3, 1.01}).lit);
}

TEST(BeamModel, WithoutASizeNothingIsLitNorInverted) {
  for (double BeamModel::*size :
       {&BeamModel::screen_width, &BeamModel::aspect, &BeamModel::screen_distance}) {
    BeamModel beam = Beam();
    beam.*size = 0;
    // This matrix can't be inverted, so a beam without a size has to be turned away before the
    // inversion. With a size, the same matrix throws, as the last expectation shows.
    beam.cone_world = Matrix4x4::FromFrame({}, {}, {}, {});
    const Answer answer = At(beam, {0, 3, 0});
    EXPECT_FALSE(answer.lit);
    EXPECT_EQ(answer.lux, 0);
    EXPECT_EQ(answer.distance, 0);
    EXPECT_TRUE(LuxContributionsAtPoint({beam}, {0, 3, 0}, {}).contributions.empty());
  }
  BeamModel flat = Beam();
  flat.cone_world = Matrix4x4::FromFrame({}, {}, {}, {});
  EXPECT_THROW(At(flat, {0, 3, 0}), std::runtime_error);
}

TEST(BeamModel, PixelSizeGrowsWithTheDepth) {
  EXPECT_DOUBLE_EQ(PixelSizeMmAtPoint(Beam(), {0, 3, 0}, 1920), 2000.0 / 1920);
  // Depth counts along the axis only: a point 50 to the side still gets twice the pixel size at
  // twice the depth.
  EXPECT_DOUBLE_EQ(PixelSizeMmAtPoint(Beam(), {50, 6, 0}, 1920), 4000.0 / 1920);
  EXPECT_EQ(PixelSizeMmAtPoint(Beam(), {0, 3, 0}, 0), 0);
  EXPECT_EQ(PixelSizeMmAtPoint(Beam(), {0, -3, 0}, 1920), 0);
}

TEST(BeamModel, ApertureOfAnUnknownLensIsTenCentimetres) {
  EXPECT_EQ(LensApertureWidth(true, true, 0.2, 0.3), 0.2);
  EXPECT_EQ(LensApertureWidth(true, true, 0, 0.3), 0.1);
  // When the first flag is false and the second is true, the last value passes through unchanged,
  // even if negative. The fallback of 0.1 replaces a zero only in the first value.
  EXPECT_EQ(LensApertureWidth(false, true, 0.2, -2), -2);
  EXPECT_EQ(LensApertureWidth(false, false, 0.2, 0.3), 0.1);
}

TEST(BeamModel, ContributionsComeBrightestFirstAndWithoutBlockedBeams) {
  std::vector<BeamModel> beams(3, Beam());
  beams[0].lumens = 600;
  beams[1].name = "main";
  beams[2].lumens = 0;
  const LuxBreakdown all = LuxContributionsAtPoint(beams, {0, 3, 0}, {});
  EXPECT_DOUBLE_EQ(all.total, 800);
  ASSERT_EQ(all.contributions.size(), 3u);
  // The index refers to the list passed in, not to the sorted order. The beams give 300, 500 and 0
  // lux, and the dark one is still listed.
  EXPECT_EQ(all.contributions[0].beam_index, 1u);
  EXPECT_EQ(all.contributions[0].name, "main");
  EXPECT_EQ(all.contributions[1].beam_index, 0u);
  EXPECT_EQ(all.contributions[2].lux, 0);

  const auto rest =
      LuxContributionsAtPoint(beams, {0, 3, 0}, [](std::size_t beam, auto&&, auto&&) { return beam == 1; });
  EXPECT_DOUBLE_EQ(rest.total, 300);
  EXPECT_EQ(rest.contributions.size(), 2u);
}

TEST(OcclusionSegment, NeitherEndBlocks) {
  const OcclusionSegment segment({0, 0, 0}, {0, 0, 10}, 1e-6);
  ASSERT_TRUE(segment.valid);
  EXPECT_EQ(segment.origin, (Vector3D{0, 0, 0.01}));
  EXPECT_EQ(segment.direction, (Vector3D{0, 0, 1}));
  EXPECT_EQ(segment.length, 10);
  // The start has moved 0.01 along the way, and hits are measured from there. The target is then
  // 9.99 away, and another 0.01 before it is left out, which puts the limit at 9.98.
  EXPECT_TRUE(SegmentBlocksAt(segment, 9.979));
  EXPECT_FALSE(SegmentBlocksAt(segment, 9.98));

  for (const double apart : {0.0, 1e-6}) {
    const OcclusionSegment none({0, 0, 0}, {0, 0, apart}, 1e-6);
    EXPECT_FALSE(none.valid);
    EXPECT_FALSE(SegmentBlocksAt(none, -1));
  }
}

TEST(Occluders, GatesShadowEvenTheirOwnProjector) {
  for (const bool either : {false, true}) {
    // While the second argument is false the first decides and the third has no say. Once it is
    // true, only the third decides.
    EXPECT_TRUE(OccluderShadowsBeam(false, false, either));
    EXPECT_FALSE(OccluderShadowsBeam(true, false, either));
    EXPECT_TRUE(OccluderShadowsBeam(either, true, false));
    EXPECT_FALSE(OccluderShadowsBeam(either, true, true));
  }
}

}  // namespace
}  // namespace halvo
