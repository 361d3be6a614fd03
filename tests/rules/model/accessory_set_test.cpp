/*
 * Checks how the stored choices of a projector become what is mounted on it: a frame, the caps for
 * the lens, the chosen accessories and the clashes with the lens. A frame choice is 0 for none, 1
 * for the custom frame, or 1000 plus the id of a catalogue frame. LensWatch carries state from
 * call to call, so its steps depend on their order.
 */
#include "rules/model/accessory_set.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "rules/model/sample_catalogue.h"

namespace halvo {
namespace {

using testing::ElementsAre;

// Keeps the order of the accessories, so ElementsAre checks that as well.
std::vector<quern::RowId> Ids(const std::vector<ResolvedAccessory>& accessories) {
  std::vector<quern::RowId> ids;
  for (const ResolvedAccessory& accessory : accessories) ids.push_back(accessory.accessory_id);
  return ids;
}

TEST(ResolveStackFrameChoice, TheOldSwitchCountsOnlyWithoutAChoice) {
  // The old switch becomes choice 1, the custom frame, but an explicit choice such as 1005 wins
  // over it.
  EXPECT_EQ(ResolveStackFrameChoice(0, true), 1);
  EXPECT_EQ(ResolveStackFrameChoice(0, false), 0);
  EXPECT_EQ(ResolveStackFrameChoice(1005, true), 1005);
}

TEST(ResolveAccessorySet, TakesTheFrameTheCapsThatFitAndWhatWasChosen) {
  const quern::ProjectorDatabase catalogue = CatalogueWithAccessories();
  // Neither frames nor caps can be chosen as accessories, and nothing twice.
  const AccessoryResolution set = ResolveAccessorySet(catalogue, kProjector, kLens, 1000 + kFrame,
                                                      {kHood, kFrame, kCap, 0, kHood, kFilter, 99});

  // The conflict depends on the lens: the same frame has 0 when it is summarized without one.
  EXPECT_EQ(set.frame, (StackFrameSummary{.has_frame = true,
                                          .frame_accessory_id = kFrame,
                                          .name = "Cage",
                                          .conflict = 2,
                                          .frame_type_id = 1,
                                          .stack_max_table_mount = 3,
                                          .stack_max_ceiling_mount = -1,
                                          .stack_height = 0.62,
                                          .weight = 12.5,
                                          .material_id = 3,
                                          .model_name = "cage",
                                          .has_model_box = true,
                                          .model_size = {2, 0.5, 3},
                                          .model_has_polygons = true}));
  // The cap comes from the catalogue for this lens, and naming it among the accessories does not
  // add it again.
  EXPECT_THAT(Ids(set.caps), ElementsAre(kCap));
  EXPECT_EQ(set.caps[0].material_id, 0);  // the material has no name
  // Of the seven ids, the frame, the cap, 0, the second hood and the unknown 99 drop out; the rest
  // keep their order.
  EXPECT_THAT(Ids(set.chosen), ElementsAre(kHood, kFilter));
  EXPECT_EQ(set.chosen[0].name, "HD-10");
  EXPECT_TRUE(set.chosen[0].has_mesh);
  EXPECT_FALSE(set.chosen[1].has_mesh);  // a preset, without a mesh of its own
  // The frame comes before the accessories. The filter is missing because a lens that merely
  // shadows an item does not clash with it.
  EXPECT_THAT(set.clashes,
              ElementsAre(AccessoryClash{kFrame, true, "Cage"}, AccessoryClash{kHood, false, "HD-10"}));
}

TEST(ResolveAccessorySet, OnlyAFrameOfTheProjectorIsAFrame) {
  const quern::ProjectorDatabase catalogue = CatalogueWithAccessories();
  // In turn: no frame, the custom frame, id 0, an accessory that is no frame, and an id that the
  // catalogue lacks. None of them may leave facts in the summary.
  for (const std::int32_t choice : {0, 1, 1000, 1000 + kHood, 1000 + 99}) {
    const AccessoryResolution set = ResolveAccessorySet(catalogue, kProjector, 0, choice, {});
    EXPECT_EQ(set.frame, StackFrameSummary{}) << choice;
    EXPECT_EQ(set.custom_frame, choice == 1);
  }
}

TEST(SummarizeStackFrame, GivesTheFactsOfOneFrame) {
  const quern::ProjectorDatabase catalogue = CatalogueWithAccessories();
  EXPECT_EQ(SummarizeStackFrame(catalogue, kProjector, 0, kFrame).stack_height, 0.62);
  EXPECT_EQ(SummarizeStackFrame(catalogue, kProjector, 0, kFrame).conflict, 0);
  EXPECT_EQ(SummarizeStackFrame(catalogue, kProjector, 0, kHood), StackFrameSummary{});
  EXPECT_EQ(SummarizeStackFrame(catalogue, kProjector, 0, 0x7fffffff), StackFrameSummary{});
}

TEST(FillFrameFacts, AFrameThatTheCatalogueLostIsNone) {
  StackFrameSummary frame;
  frame.has_frame = true;
  frame.frame_accessory_id = kHood;
  // A limit left over from earlier must go too, so the whole summary is reset and not just its id.
  frame.stack_max_table_mount = 4;
  FillFrameFacts(CatalogueWithAccessories(), frame);
  EXPECT_EQ(frame, StackFrameSummary{});
}

TEST(WatchLensForClashingAccessories, ReportsAChangeOfLensOnceOnTheSameProjector) {
  struct Step {
    quern::RowId model, lens;
    bool clashing, report;
  };
  // The first lens seen on a projector is only remembered, so {10, 1} and {11, 3} report nothing.
  // A later change is reported if something clashes, which {11, 4} lacks. After a lens of -1 the
  // next one counts as a first lens again, so {11, 5} stays silent.
  const Step steps[] = {{10, 1, true, false}, {10, 2, true, true},   {10, 2, true, false},
                        {11, 3, true, false}, {11, 4, false, false}, {11, -1, true, true},
                        {11, 5, true, false}};
  LensWatch watch;
  for (const Step& step : steps) {
    EXPECT_EQ(WatchLensForClashingAccessories(watch, step.model, step.lens, step.clashing), step.report)
        << &step - steps;
  }
}

}  // namespace
}  // namespace halvo
