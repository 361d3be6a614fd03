/*
 * Checks the list from which the user picks a projector's frame or other accessories, and the note
 * that tells what the lens does to each. The tests share one sample catalogue; a flag selects
 * frames or the rest, and a lens of 0 means that none is chosen.
 */
#include "rules/model/accessory_list.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "projectordatabase/catalogue/lookups.h"
#include "rules/model/sample_catalogue.h"

namespace halvo {
namespace {

using testing::ElementsAre;

std::vector<std::string> Lines(const quern::ProjectorDatabase& catalogue, quern::RowId lens, bool frames) {
  std::vector<std::string> lines;
  for (const AccessoryListEntry& entry : BuildAccessoryList(catalogue, kProjector, lens, frames)) {
    lines.push_back(entry.display_text);
  }
  return lines;
}

TEST(BuildAccessoryList, TellsWhatTheLensDoesToEachItem) {
  const quern::ProjectorDatabase catalogue = CatalogueWithAccessories();
  EXPECT_THAT(Lines(catalogue, kLens, true),
              ElementsAre("Cage (full frame) -- collides with the lens", "Frame"));
  EXPECT_THAT(Lines(catalogue, kLens, false),
              ElementsAre("Cap holder - Accessory", "Filter - Red -- shadowed by the lens",
                          "HD-10 -- collides with the lens"));
  // Without a lens the same items appear in the same order but lose their notes.
  EXPECT_THAT(Lines(catalogue, 0, false), ElementsAre("Cap holder - Accessory", "Filter - Red", "HD-10"));
}

TEST(BuildAccessoryList, EntriesCarryTheirChoice) {
  const auto frames = BuildAccessoryList(CatalogueWithAccessories(), kProjector, kLens, true);
  ASSERT_EQ(frames.size(), 2u);
  // The offset of 1000 keeps catalogue frames apart from the small choices 0 and 1;
  // ResolveAccessorySet takes the same number back.
  EXPECT_EQ(frames[0].choice_value, 1000 + kFrame);
  EXPECT_TRUE(frames[0].is_frame);
  EXPECT_TRUE(frames[0].collides);
  EXPECT_FALSE(frames[1].collides);
}

TEST(CollectAccessoryFacts, SkipsAccessoriesThatTheCatalogueLacks) {
  const quern::ProjectorDatabase catalogue = CatalogueWithAccessories();
  EXPECT_EQ(CollectAccessoryFacts(catalogue, kProjector, 0).size(), 7u);
  EXPECT_TRUE(CollectAccessoryFacts(catalogue, 0, kLens).empty());
  EXPECT_TRUE(CollectAccessoryFacts(catalogue, 99, kLens).empty());
}

TEST(IsLensCapAccessory, ComparesTheWholeTypeWithoutCase) {
  const quern::ProjectorDatabase catalogue = CatalogueWithAccessories();
  const auto is_cap = [&](quern::RowId id) {
    // The result is dereferenced unchecked, so the id must be in the catalogue.
    return IsLensCapAccessory(catalogue, *FindAccessory(catalogue, id));
  };
  EXPECT_TRUE(is_cap(kCap));
  // Matching a part of the type would take the holder for a cap.
  EXPECT_FALSE(is_cap(kCapHolder));
  EXPECT_FALSE(is_cap(kHood));  // of no type
}

}  // namespace
}  // namespace halvo
