/*
 * Exercises the edits a user makes to a projector: width, distance, pixel size, lens, throw range
 * and model. They all turn on the throw ratio, which is distance divided by image width, and on
 * the ranges of the catalogue's lenses. The optics mode decides which quantity belongs to the user
 * and which is derived, so the same call may rewrite a field in one mode and leave it alone in
 * another.
 */
#include "rules/projector/projector_edits.h"

#include <gtest/gtest.h>

#include "rules/projector/lens_choice.h"
#include "rules/projector/sample.h"

namespace halvo {
namespace {

// The order of the members matters: the sources hold a pointer to the spec and relations looked up
// in the catalogue, so both must be constructed first.
class EditsTest : public testing::Test {
 protected:
  quern::ProjectorDatabase catalogue = SampleCatalogue();
  ProjectorSpec spec = SampleSpec();
  ProjectorSources sources{&spec, NodeLensRelations(&catalogue, kModel)};
  ProjectorParameters p = SampleParameters();
};

TEST_F(EditsTest, ATypedWidthStaysWithinTheLens) {
  p.lens_lock = true;  // 0.8 to 1.2
  // 600 / 100 asks for a ratio of 6, which the lens limits to 1.2, so the width becomes 500. The
  // width asked for is kept separately.
  ASSERT_TRUE(SetScreenWidthFields(p, sources, 100, 600));
  EXPECT_EQ(p.asked_width, 100);
  EXPECT_DOUBLE_EQ(p.screen_width, 500);
  EXPECT_DOUBLE_EQ(p.throw_ratio, 1.2);

  const ProjectorParameters before = p;
  EXPECT_FALSE(SetScreenWidthFields(p, sources, 0, 600));
  EXPECT_EQ(p, before);
}

TEST_F(EditsTest, OnlyARatioWithoutALensMovesAWidth) {
  EXPECT_EQ(SnapScreenWidthOutOfLensGap(p, sources, 600, 600), 600);
  EXPECT_NEAR(SnapScreenWidthOutOfLensGap(p, sources, 400, 600), 500, 0.01);  // 1.5 lies nearer to 1.2
  // 300 / 1200 = 0.25 is below the lenses' reach, so the ratio goes up to 0.8 and the width down
  // to 375.
  EXPECT_NEAR(SnapScreenWidthOutOfLensGap(p, sources, 1200, 300), 375, 0.01);
  EXPECT_NEAR(SnapScreenWidthToLens(p, sources, 1200, 600), 750, 0.01);
}

TEST_F(EditsTest, ANewDistanceRefitsTheImage) {
  p.lens_lock = true;
  p.optics_mode = 3;
  p.screen_width = 500;
  ClampScreenWidthToThrow(p, sources, 1200);
  // The old width would need 1200 / 500 = 2.4, so the image grows to 1200 / 1.2 = 1000. Its pixel
  // size is in millimetres, hence 10000 over 1920 pixels.
  EXPECT_DOUBLE_EQ(p.screen_width, 1000);
  EXPECT_DOUBLE_EQ(p.throw_ratio, 1.2);
  EXPECT_EQ(p.distance, 1200);
  EXPECT_DOUBLE_EQ(p.pixel_size, 10000. / 1920);
  EXPECT_EQ(p.lux, 0);

  p.optics_mode = 2;  // the distance is the user's
  const ProjectorParameters before = p;
  ClampScreenWidthToThrow(p, sources, 700);
  EXPECT_EQ(p, before);
}

TEST_F(EditsTest, ALockedLensSaysWhetherItMakesTheRatio) {
  p.built_lens = "777";
  UpdateBuiltLensText(p, sources);
  // Without the lock the text is left as it was, whatever it says.
  EXPECT_EQ(p.built_lens, "777");
  p.lens_lock = true;
  UpdateBuiltLensText(p, sources);
  EXPECT_EQ(p.built_lens, "1");
  p.throw_ratio = 1.3;
  UpdateBuiltLensText(p, sources);
  EXPECT_EQ(p.built_lens, "0");
}

// The image that the user asks for needs another lens, though the present one can't make it.
TEST_F(EditsTest, ARequestedPixelSizeCallsForItsOwnRatio) {
  p.optics_mode = 3;
  p.pixel_size = 1;  // 192 cm
  // 576 / 192 gives the ratio of 3 expected below, outside the present lens's 0.8 to 1.2.
  p.measured_distance = 576;
  ASSERT_TRUE(ThrowRatioToReselectLens(p, sources));
  EXPECT_DOUBLE_EQ(*ThrowRatioToReselectLens(p, sources), 3);

  p.throw_ratio = 3;
  EXPECT_TRUE(SyncLensSelection(p, sources));
  EXPECT_EQ(p.lens_id, kTele);
  EXPECT_EQ(p.built_lens, "1");

  p.free_from_target = true;
  EXPECT_FALSE(ThrowRatioToReselectLens(p, sources));
}

TEST_F(EditsTest, TheLensStaysWhereNothingCallsForAnother) {
  // The present lens covers 1.1, so there is no reason to look for another. A ratio of 3 would
  // call for one, but the lock forbids it.
  p.throw_ratio = 1.1;
  EXPECT_FALSE(SyncLensSelection(p, sources));
  p.throw_ratio = 3;
  p.lens_lock = true;
  EXPECT_FALSE(SyncLensSelection(p, sources));
  p.lens_lock = false;
  p.built_lens = "2";
  EXPECT_FALSE(SyncLensSelection(p, {}));  // no catalogue
  EXPECT_EQ(p.built_lens, "2");
  EXPECT_EQ(p.lens_id, kWide);
}

TEST_F(EditsTest, QuadPixelDriveHalvesATypedPixelSize) {
  p.quad_pixel_drive = true;
  p.pixel_size = 4;
  p.optics_mode = 3;
  PixelSizeAfterQuadPixelToggle(p, &spec);
  EXPECT_EQ(p.pixel_size, 4);  // the model has none
  spec.has_quad_pixel_drive = true;
  PixelSizeAfterQuadPixelToggle(p, &spec);
  EXPECT_EQ(p.pixel_size, 2);
  // In this mode the pixel size isn't the user's own input, so it isn't halved again.
  p.optics_mode = 1;
  PixelSizeAfterQuadPixelToggle(p, &spec);
  EXPECT_EQ(p.pixel_size, 2);
}

TEST(CustomThrowRange, PutsItsEndsInOrder) {
  struct {
    // Both edits share one signature, so a single table can run either. With 2 and 1 as ends, the
    // first raises the maximum to 2 and the second swaps them. Ends that aren't positive are
    // replaced, by 0.01 for the minimum and 1.5 for the maximum.
    void (*edit)(ProjectorParameters&);
    double min, max, ratio;
    double new_min, new_max, new_ratio;
  } const cases[] = {{ApplyCustomThrowRange, 2, 1, 1.5, 2, 2, 2},
                     {ClampCustomThrowRangeEdit, 2, 1, 1.5, 1, 2, 1.5},
                     {ClampCustomThrowRangeEdit, 0, -1, 0, 0.01, 1.5, 0.01},
                     {ApplyCustomThrowRange, 0, 1, 5, 0.01, 1, 1}};
  for (const auto& c : cases) {
    ProjectorParameters p;
    p.throw_ratio_min = c.min;
    p.throw_ratio_max = c.max;
    p.throw_ratio = c.ratio;
    c.edit(p);
    EXPECT_EQ(p.throw_ratio_min, c.new_min);
    EXPECT_EQ(p.throw_ratio_max, c.new_max);
    EXPECT_EQ(p.throw_ratio, c.new_ratio);
  }
}

TEST(ResolveOpticsRange, IsNotValidWithoutACustomRange) {
  ProjectorParameters p = SampleParameters();
  p.source = 1;
  EXPECT_TRUE(ResolveOpticsRange(p, {}, 500).valid);
  // A minimum of 0 counts as no range, and with empty sources there is no lens to supply one.
  p.throw_ratio_min = 0;
  EXPECT_FALSE(ResolveOpticsRange(p, {}, 500).valid);
}

TEST_F(EditsTest, TheDistanceToTheTargetSetsWhatTheUserDoesNot) {
  ApplyDistanceToOptics(p, 750);
  // 750 over a width of 500 gives 1.5. The distance field keeps its 500, because in this mode it
  // isn't derived.
  EXPECT_EQ(p.throw_ratio, 1.5);
  EXPECT_EQ(p.distance, 500);
  p.optics_mode = 2;
  ApplyDistanceToOptics(p, 600);
  // Now the ratio of 1.5 is kept and the width follows: 600 / 1.5 = 400.
  EXPECT_EQ(p.screen_width, 400);
  EXPECT_EQ(p.distance, 600);
  // A distance of 0 is ignored, so the last measurement stays.
  ApplyDistanceToOptics(p, 0);
  EXPECT_EQ(p.measured_distance, 600);
}

TEST_F(EditsTest, ANewModelBringsItsLensAndDropsWhatBelongedToTheOldOne) {
  p.lens_id = 99;
  p.throw_ratio = 7;
  p.frame_choice = 1007;
  p.accessory_choice = 1008;
  p.quad_pixel_drive = true;
  EXPECT_TRUE(SettleNodeLensChoice(p, &catalogue, true));
  EXPECT_EQ(p.lens_id, kWide);
  // The ratio starts at the low end of the new lens, not at 1.2, the end nearest to 7.
  EXPECT_EQ(p.throw_ratio, 0.8);
  EXPECT_EQ(p.frame_choice, 0);
  EXPECT_EQ(p.accessory_choice, 0);
  EXPECT_FALSE(p.quad_pixel_drive);

  p.frame_choice = kCustomFrameChoice;
  p.accessory_choice = 1008;
  p.source = 1;
  EXPECT_FALSE(SettleNodeLensChoice(p, &catalogue, true));
  // A custom frame belongs to no catalogue model, so it outlives the change, while the catalogue
  // accessory is dropped.
  EXPECT_EQ(p.frame_choice, kCustomFrameChoice);
  EXPECT_EQ(p.accessory_choice, 0);
}

}  // namespace
}  // namespace halvo
