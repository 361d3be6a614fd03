/*
 * Loads a small page from text and checks its tree, the visibility of nested entries and the
 * refusal of malformed input.
 */
#include "host/description.h"

#include <gmock/gmock.h>

namespace host {
namespace {

using testing::ElementsAre;
using testing::Pair;

// Indentation makes the tree: 2017 lies in 2016, which lies in 2000, and 5010 at the margin has
// parent 0.
constexpr char kPage[] = R"(# what the optics are set by
group 2000 "Optics" columns=2
  choice 2001 "Input" 0="Width" 2="Distance"
  length 2002 "Screen width"
  group 2016 "Scale" hidden
    custom 2017 "Throw ratio" data=RATIO gui=SCALE
button 5010 "Configure"
)";

TEST(Description, IsReadFromText) {
  Description page;
  ASSERT_TRUE(page.LoadText(kPage));
  EXPECT_EQ(page.Find(2000)->settings.GetInt(element::kColumns), 2);
  EXPECT_THAT(page.Find(2001)->choices, ElementsAre(Pair(0, "Width"), Pair(2, "Distance")));
  EXPECT_EQ(page.Find(2017)->parent, 2016);
  EXPECT_EQ(page.Find(2017)->gui, "SCALE");
  EXPECT_EQ(page.Find(5010)->parent, 0);
}

TEST(Description, AHiddenGroupHidesWhatIsInIt) {
  Description page;
  page.LoadText(kPage);
  EXPECT_FALSE(page.FindVisible(2017));
  page.Hide(2016, false);
  EXPECT_TRUE(page.FindVisible(2017));
  // Works through two levels: 2017 and its own group are both shown by now.
  page.Hide(2000);
  page.Hide(4711);  // not there
  EXPECT_FALSE(page.FindVisible(2017));
}

TEST(Description, RefusesWhatMakesNoSense) {
  // In order: no id, a name without quotes, an unknown setting, and an indented line with no group
  // above it.
  for (const char* text : {"group", "int 12 Width", "int 12 \"Width\" colour=3", "    int 12 \"Too deep\""}) {
    EXPECT_FALSE(Description().LoadText(text)) << text;
  }
  EXPECT_FALSE(Description().Load("no-such-resource"));
}

}  // namespace
}  // namespace host
