/*
 * Pins down how stored projector values are brought within what the body, the lens and the shift
 * travel allow. Cases start from a custom projector or from the sample catalogue, call the rule
 * and check the fields that it rewrites in place. Several call it again, because a value that is
 * already settled must stay as it is.
 */
#include "rules/model/projector_limits.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "rules/model/custom_parameters.h"
#include "rules/model/lens_shift.h"
#include "rules/projector/sample.h"

namespace halvo {
namespace {

ProjectorParameters CustomProjector() {
  ProjectorParameters p;
  p.source = 1;
  WriteCustomPresetParams(p, {}, true);
  p.throw_ratio = 1;
  return p;
}

TEST(MigrateLegacyShift, DoublesTheTravelOnce) {
  ProjectorParameters p = CustomProjector();
  p.shown_shift_v = 0;
  p.shift_up = 50;
  p.shift_down = 2;
  p.shift_left = 0.25;
  p.shift_right = -1;
  p.shift_v = 0.4;
  // The second pass expects the same numbers, so a repeated migration must not double 0.5 to 1.
  // The upward 50 counts as a percentage and becomes 0.5 before doubling, while 2 simply becomes
  // 4. The shift of 0.4 is multiplied by 9/16, giving 0.225.
  for (int i = 0; i < 2; ++i) {
    MigrateLegacyShift(p);
    EXPECT_EQ(p.shift_up, 1);
    EXPECT_EQ(p.shift_down, 4);
    EXPECT_EQ(p.shift_left, 0.5);
    EXPECT_EQ(p.shift_right, 0);
    EXPECT_DOUBLE_EQ(p.shift_v, 0.225);
    EXPECT_FALSE(p.shown_shift_v);
  }
}

TEST(EnforceProjectorLimits, LeavesAGoodCustomProjectorToTheLastDigit) {
  ProjectorParameters p = CustomProjector();
  p.lens_offset_x = 3.3;
  p.lens_type = 1;
  // Whole records are compared exactly, so even a rounding error in a value that was within its
  // limits would fail.
  const ProjectorParameters before = p;
  EnforceProjectorLimits(p, {});
  EXPECT_EQ(p, before);
}

TEST(EnforceProjectorLimits, HoldsTheLensOnItsBodyAndTheShiftInItsTravel) {
  ProjectorParameters p = CustomProjector();
  p.lens_offset_x = 60;
  p.shift_h = 1;
  EnforceProjectorLimits(p, {});
  EXPECT_DOUBLE_EQ(p.lens_offset_x, 32);  // 80 wide, with a lens of 16
  EXPECT_DOUBLE_EQ(p.shift_h, 0.25);

  p.body_height = 12.4;
  p.lens_diameter = 50;
  EnforceProjectorLimits(p, {});
  EXPECT_EQ(p.lens_diameter, 12.4);
}

TEST(EnforceProjectorLimits, ALockedLensHoldsTheRatio) {
  const quern::ProjectorDatabase catalogue = SampleCatalogue();
  const ProjectorSpec spec = SampleSpec();
  const ProjectorSources sources{&spec, NodeLensRelations(&catalogue, kModel)};
  // Only the first element names std::pair, and the braces after it take their type from there.
  for (const auto& [ratio, held] : {std::pair(2.0, 1.2), {0.0, 0.8}, {1.0, 1.0}}) {
    ProjectorParameters p = SampleParameters();
    p.lens_lock = true;
    p.throw_ratio = ratio;
    p.shift_v = 3;
    EnforceProjectorLimits(p, sources);
    EXPECT_EQ(p.throw_ratio, held);
    EXPECT_EQ(p.shift_v, 1);

    // The call above has already overwritten the ratio.
    p.throw_ratio = ratio;
    EnforceProjectorLimits(p, {});  // the record is missing
    EXPECT_EQ(p.throw_ratio, ratio);
  }
}

TEST(CustomFrame, FollowsItsBody) {
  ProjectorParameters p = CustomProjector();
  FitCustomFrameToBody(p, nullptr);
  // The frame gets 1.2 times the body: 110 gives 132, and below 160 gives 192.
  EXPECT_DOUBLE_EQ(p.frame_depth, 132);
  EXPECT_EQ(p.frame_fitted_to, (Vector3D{80, 40, 110}));

  p.body_width = 160;
  EXPECT_FALSE(ApplyCustomBodyParams(p));  // no frame is chosen
  p.frame_choice = kCustomFrameChoice;
  EXPECT_TRUE(ApplyCustomBodyParams(p));
  EXPECT_DOUBLE_EQ(p.frame_width, 192);
  EXPECT_DOUBLE_EQ(p.frame_height, 48);
  EXPECT_FALSE(ApplyCustomBodyParams(p));

  // Without a recorded body there is nothing to scale from, so the call reports no change but
  // records the new width.
  p.frame_fitted_to = {};
  p.body_width = 100;
  EXPECT_FALSE(ApplyCustomBodyParams(p));
  EXPECT_EQ(p.frame_fitted_to.x, 100);
}

TEST(ScaleSizesWithBody, BeginsWithRoomAroundTheOldBody) {
  // The arguments are the old body, the new body, the sizes and the minimum. A size of 0 starts at
  // 0.4 * 1.2 = 0.48 and grows by 0.5 / 0.4 to 0.6. An old body of 0 leaves 3 alone, and 1 * 0.001
  // is raised to 0.01.
  const Vector3D sizes = ScaleSizesWithBody({0.4, 0, 1}, {0.5, 5, 0.001}, {0, 3, 1}, 0.01);
  EXPECT_DOUBLE_EQ(sizes.x, 0.6);
  EXPECT_EQ(sizes.y, 3);
  EXPECT_EQ(sizes.z, 0.01);
}

TEST(ShiftEnvelopeOf, IsTheImageCircleOrTheCustomTravel) {
  ProjectorSpec spec = SampleSpec();
  EXPECT_EQ(ShiftEnvelopeOf(CustomProjector(), &spec).outline.size(), 8u);
  EXPECT_EQ(ShiftEnvelopeOf(SampleParameters(), nullptr), ShiftEnvelope{});
  spec.image_circle.resize(3);
  const ShiftEnvelope envelope = ShiftEnvelopeOf(SampleParameters(), &spec);
  EXPECT_THAT(envelope.edges, testing::ElementsAre(std::pair(0, 1), std::pair(1, 2), std::pair(2, 0)));
  EXPECT_EQ(envelope.aspect, 0.625);
  // Two points enclose no area, so the envelope is empty.
  spec.image_circle.resize(2);
  EXPECT_EQ(ShiftEnvelopeOf(SampleParameters(), &spec), ShiftEnvelope{});
}

}  // namespace
}  // namespace halvo
