/*
 * Checks how the models of a brand are sorted and grouped by series for selection. ModelGroupList
 * sorts the entries by brightness and derives the groups, whose members are given as indices into
 * the sorted models. With groups present, "All" comes first, then models without a series, then
 * the series. BuildModelRows fills such a list from the catalogue and finds the selected group.
 */
#include "rules/model/model_groups.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "rules/projector/sample.h"

namespace halvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> ShortLabels(const ModelGroupList& list) {
  std::vector<std::string> labels;
  for (const ModelGroup& group : list.groups) labels.push_back(group.short_label);
  return labels;
}

// Only the labels matter to these tests, so the entries share one id and brightness.
ModelGroupList WithSeries(const std::vector<std::string>& series) {
  std::vector<ModelEntry> entries;
  for (const std::string& name : series) entries.push_back({1, name, name, 0});
  return ModelGroupList(entries);
}

TEST(ModelGroupList, PutsSingleModelsBeforeTheSeriesAndTheBrightestFirst) {
  const ModelGroupList list({{1, "Dim", "", 10},
                             {2, "A9", "S", 500},
                             {3, "A10", "S", 500},
                             {4, "Bright", "", 90},
                             {5, "A1", "S", 600}});
  std::vector<quern::RowId> refs;
  for (const ModelEntry& model : list.models) refs.push_back(model.ref);
  // The models follow brightness alone, whatever their series. A9 and A10 are equally bright, and
  // their names decide as plain text, where "1" sorts before "9".
  EXPECT_THAT(refs, ElementsAre(5, 3, 2, 4, 1));
  EXPECT_THAT(ShortLabels(list), ElementsAre("All", "Bright", "Dim", "S"));
  EXPECT_TRUE(list.has_all);
  EXPECT_EQ(CountSeriesGroups(list), 1);
  // A series counts as bright as its brightest model.
  EXPECT_EQ(list.groups[3].lumens, 600);

  EXPECT_EQ(GroupIndexOfModel(list, 4), 1);
  EXPECT_EQ(GroupIndexOfModel(list, 2), 3);
  // An unknown model falls into group 0, "All", and likewise an index outside the groups yields
  // all models.
  EXPECT_EQ(GroupIndexOfModel(list, 99), 0);
  EXPECT_THAT(GroupModelIndices(list, 3), ElementsAre(0, 1, 2));
  for (const std::int32_t other : {-1, 0, 4}) {
    EXPECT_THAT(GroupModelIndices(list, other), ElementsAre(0, 1, 2, 3, 4));
  }
  EXPECT_EQ(FirstModelId(list), 5);
}

TEST(ModelGroupList, HasNoGroupsWithNothingToChooseBetween) {
  // With no series at all, or with one that covers every model, the groups would offer no choice.
  for (const char* series : {"", "S"}) {
    const ModelGroupList list({{1, "A", series, 1}, {2, "B", series, 2}});
    EXPECT_THAT(list.groups, IsEmpty());
    EXPECT_FALSE(list.has_all);
    EXPECT_EQ(FirstModelId(list), 2);
    EXPECT_THAT(GroupModelIndices(list, 0), ElementsAre(0, 1));
  }
  EXPECT_EQ(FirstModelId({}), 0);
}

TEST(ModelGroupList, ShortensSeriesNamesToWhatDiffers) {
  EXPECT_THAT(ShortLabels(WithSeries({"Pro-X Series", "Pro-YZ Series"})), ElementsAre("All", "X", "YZ"));
  // Cutting the common "Pro" would leave the first label empty, so both names stay whole. In the
  // next pair only separators differ, and without them both would read "1".
  EXPECT_THAT(ShortLabels(WithSeries({"Pro", "Pro X"})), ElementsAre("All", "Pro", "Pro X"));
  EXPECT_THAT(ShortLabels(WithSeries({"P - 1", "P 1"})), ElementsAre("All", "P - 1", "P 1"));
  // These letters share a byte at their start, those at their end.
  EXPECT_THAT(ShortLabels(WithSeries({"Pé1", "Pü2"})), ElementsAre("All", "é1", "ü2"));
  // In UTF-8, é is C3 A9 and ũ is C5 A9. A common ending counted in bytes would begin at A9 and
  // split both letters, so it has to begin at the P.
  EXPECT_THAT(ShortLabels(WithSeries({"1éP", "2ũP"})), ElementsAre("All", "1é", "2ũ"));
}

TEST(BuildModelRows, SelectsTheGroupOfTheModel) {
  quern::ProjectorDatabase catalogue = SampleCatalogue();
  catalogue.Series = {{7, 1, "S"}};
  // Both projectors share a series but not a brand, so that 21 must stay out of the list for brand
  // 1.
  for (const quern::RowId id : {20, 21}) {
    quern::ProjectorRow row;
    row.IdProjector = id;
    row.IdBrand = id == 20 ? 1 : 2;
    row.IdSerie = 7;
    row.LumensNormalANSI = 6000;
    catalogue.Projectors.push_back(row);
  }
  // The rows were put straight into the tables, so the index is built after the last of them.
  IndexCatalogueRows(catalogue);

  const ModelRows rows = BuildModelRows(&catalogue, 1, 20);
  EXPECT_THAT(rows.list.models,
              ElementsAre(ModelEntry{20, "Projector", "S", 6000}, ModelEntry{3, "X1", "", 5000}));
  // The groups are "All", the single model X1 and the series S, which has index 2.
  EXPECT_EQ(rows.selected_group, 2);
  EXPECT_EQ(rows.selected_model, 20);
  EXPECT_THAT(BuildModelRows(&catalogue, 0, 20).list.models, IsEmpty());
  EXPECT_THAT(BuildModelRows(nullptr, 1, 20).list.models, IsEmpty());
}

}  // namespace
}  // namespace halvo
