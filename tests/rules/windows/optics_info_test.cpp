/*
 * Solving works on the projector's parameters in place: it limits the throw ratio, derives sizes,
 * distances and light, and returns the texts and the scale of lenses to show. The optics mode
 * decides which value is given and which ones follow from it. The tests start from a sample
 * projector, change a few inputs and check both the changed parameters and the returned texts.
 */
#include "rules/windows/optics_info.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>

#include "rules/projector/sample.h"

namespace halvo {
namespace {

class SolveOpticsInfoTest : public testing::Test {
 protected:
  // Solves and writes the results back into p, so a second call starts from the first one's
  // results. The texts are cleared first, lest one from an earlier call pass for a new one.
  OpticsInfo Format() {
    OpticsInfo info = SolveOpticsInfo(p, {&spec, NodeLensRelations(&catalogue, kModel)}, &catalogue);
    texts.clear();
    for (const ParameterText& text : info.texts) texts[text.id] = text.text;
    return info;
  }

  quern::ProjectorDatabase catalogue = SampleCatalogue();
  ProjectorSpec spec = SampleSpec();
  ProjectorParameters p = SampleParameters();
  std::map<param::Id, std::string> texts;
};

TEST_F(SolveOpticsInfoTest, SolvesACatalogueProjector) {
  p.throw_ratio = 3;  // more than the lens has
  p.lens_lock = true;
  spec.center_lens_y = 0.1;
  const OpticsInfo info = Format();

  EXPECT_EQ(p.screen_width, 500);
  // The ratio is cut to the lens's limit and the distance follows, 500 x 1.2 = 600 cm. The height
  // comes from the matrix, 500 x 1200 / 1920 = 312.5.
  EXPECT_EQ(p.throw_ratio, 1.2);
  EXPECT_EQ(p.distance, 600);
  EXPECT_DOUBLE_EQ(p.solved_height, 312.5);
  EXPECT_DOUBLE_EQ(p.distance_min, 400);
  EXPECT_DOUBLE_EQ(p.distance_max, 600);
  // Millimetres per pixel: a width of 5 m is 5000 mm over 1920 columns.
  EXPECT_DOUBLE_EQ(p.pixel_size, 5000. / 1920);
  EXPECT_DOUBLE_EQ(p.lux, 5000 / (5 * 3.125));
  EXPECT_EQ(p.used_matrix_v, 1200);
  EXPECT_EQ(p.centre_offset_v, 0.1);

  EXPECT_EQ(texts[param::kMatrixText], "1920 x 1200");
  EXPECT_EQ(texts[param::kLumensText], "5000 lumens");
  EXPECT_EQ(texts[param::kThrowWindowText], "0.800 - 1.200");
  EXPECT_EQ(texts[param::kBuiltLensWindowText], "0.800 - 1.200");
  EXPECT_EQ(texts[param::kWidthText], "5.00 m");
  EXPECT_EQ(texts[param::kDistanceText], "6.00 m");
  EXPECT_EQ(texts[param::kPixelSizeText], "2.60 mm");
  EXPECT_EQ(texts[param::kLuxText], "320 lux");
  EXPECT_EQ(texts[6010], "Acme");
  EXPECT_EQ(texts[param::kStackLayoutText], "Stacking off -- one machine.");

  EXPECT_EQ(info.calc_block.l_cm, 600);
  EXPECT_EQ(info.throw_scale.lens_name, "W-10");
  EXPECT_FALSE(info.throw_scale.editable);
  ASSERT_EQ(info.throw_scale.bands.size(), 1u);  // the other lens can't be chosen
  EXPECT_EQ(info.throw_scale.bands[0].tr_min, 0.8);
}

TEST_F(SolveOpticsInfoTest, CountsTheLensesThatMakeTheRatio) {
  Format();
  // The number of lenses is kept as text.
  EXPECT_EQ(p.built_lens, "1");
  EXPECT_EQ(texts[param::kFeasibilityText], "Feasible");
  p.lens_lock = true;  // nothing is counted
  p.built_lens = "kept";
  Format();
  // With the lens locked, the text already there must survive.
  EXPECT_EQ(p.built_lens, "kept");
}

// Opening a scene before the catalogue is there must not change it.
TEST_F(SolveOpticsInfoTest, AModelWithoutItsRecordKeepsItsImage) {
  // Every mode is tried, since each may derive other values. The inputs are set before solving so
  // that an overwritten one shows up.
  for (const std::int32_t mode : {1, 2, 3, 4}) {
    p = SampleParameters();
    p.optics_mode = mode;
    p.throw_ratio = 3;
    p.distance = 1500;
    p.measured_distance = 1500;
    p.pixel_size = 7;
    p.lux = 70;
    p.asked_width = 700;
    p.shift_v = 0.4;
    p.stack_gap = 5;
    const ProjectorParameters before = p;
    const OpticsInfo info = SolveOpticsInfo(p, {}, nullptr);
    // These must stay as they were; pixel size and lux are left out of the comparison.
    for (const auto field : {&ProjectorParameters::screen_width, &ProjectorParameters::distance,
                             &ProjectorParameters::throw_ratio, &ProjectorParameters::asked_width,
                             &ProjectorParameters::shift_v, &ProjectorParameters::stack_gap}) {
      EXPECT_EQ(p.*field, before.*field) << mode;
    }
    EXPECT_EQ(info.calc_block.l_cm, 1500);
    EXPECT_EQ(info.throw_scale.ratio, 3);
    // Only these texts are required, others may stand beside them. The matrix is the one of the
    // custom projector, marked as a fallback.
    EXPECT_THAT(info.texts, testing::IsSupersetOf(std::vector<ParameterText>{
                                {param::kMatrixText, "1000 x 500 (DB fallback)"},
                                {param::kLumensText, "100 lumens (DB fallback)"},
                                {param::kThrowWindowText, "Projector #3 / Lens #10"},
                                {param::kBuiltLensWindowText, "-"}}));
  }
}

TEST_F(SolveOpticsInfoTest, ACustomProjectorUsesItsOwnValues) {
  p.source = 1;
  p.optics_mode = 2;
  p.optical_centre_x = 0.2;
  const OpticsInfo info = Format();
  EXPECT_EQ(p.centre_offset_h, 0.2);
  EXPECT_EQ(texts[param::kMatrixText], "1000 x 500");
  // The window is the projector's own and reaches 1.5, where the catalogue's lens stops at 1.2.
  EXPECT_EQ(texts[param::kThrowWindowText], "0.800 - 1.500");
  EXPECT_EQ(texts[param::kBuiltLensWindowText], "N/A (Custom)");
  EXPECT_TRUE(info.throw_scale.editable);
  EXPECT_EQ(info.throw_scale.scale_min, 0.8);
  EXPECT_EQ(info.throw_scale.scale_max, 1.5);
  EXPECT_THAT(info.throw_scale.bands, testing::IsEmpty());
}

TEST_F(SolveOpticsInfoTest, LeavesTheValueThatTheUserGives) {
  p.pixel_size = 3;
  p.lux = 100;
  p.optics_mode = 3;
  Format();
  EXPECT_EQ(p.pixel_size, 3);
  EXPECT_NE(p.lux, 100);
  // 3 mm x 1920 pixels are 5760 mm, or 576 cm.
  EXPECT_DOUBLE_EQ(p.screen_width, 576);

  p.lux = 100;
  p.optics_mode = 4;
  Format();
  EXPECT_EQ(p.lux, 100);
  // 5000 lumens at 100 lux cover 50 square metres. The height is 0.625 of the width, so the width
  // is the root of 50 / 0.625 = 80 in metres, times 100 for centimetres.
  EXPECT_DOUBLE_EQ(p.screen_width, 100 * std::sqrt(5000 / 62.5));
}

TEST_F(SolveOpticsInfoTest, AStackAddsUpItsLight) {
  p.stacking = true;
  p.stack_units = 2;
  p.stack_units_cross = 2;
  Format();
  // Two by two machines of 5000 lumens each.
  EXPECT_EQ(texts[param::kLumensText], "20000 lumens");
}

TEST(BuiltLensId, ReadsTheNumberThatTheTextBeginsWith) {
  // Text that doesn't begin with a number gives 0, while an empty one gives -1.
  EXPECT_EQ(BuiltLensId("12ab"), 12);
  EXPECT_EQ(BuiltLensId("ab"), 0);
  EXPECT_EQ(BuiltLensId(""), -1);
}

TEST(BuildThrowScale, HasAtMost24Bars) {
  std::vector<LensThrowWindow> windows(30);
  for (LensThrowWindow& window : windows) window.minimum = window.maximum = 1;
  windows[1].minimum = windows[1].maximum = 0;  // nothing to show
  std::vector<std::int32_t> indexes;
  // The count is of bars shown, not of windows looked at: the empty window 1 is skipped and window
  // 3 still gets in. The indexes lead from each bar back to its window.
  EXPECT_EQ(BuildThrowScale({}, windows, 1, 0, 0, 3, &indexes).bands.size(), 3u);
  EXPECT_THAT(indexes, testing::ElementsAre(0, 2, 3));
  // Neither a count of 0 nor one above the limit gives more than 24 bars.
  for (const std::int32_t count : {0, 30}) {
    EXPECT_EQ(BuildThrowScale({}, windows, 1, 0, 0, count).bands.size(), 24u);
  }
}

}  // namespace
}  // namespace halvo
