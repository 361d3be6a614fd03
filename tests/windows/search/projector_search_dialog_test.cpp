#include <gmock/gmock.h>

#include <algorithm>

#include "headless/gestures.h"
#include "headless/program.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/dialog.h"
#include "host/main_loop.h"
#include "projector/stage.h"
#include "windows/commands/commands.h"
#include "windows/search/search_gadgets.h"

namespace halvo {
namespace {

using namespace search_gadget;
using testing::Contains;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;
using testing::StartsWith;

class ProjectorSearchDialogTest : public testing::Test {
 protected:
  ProjectorSearchDialogTest() {
    RegisterProjectorSearch();
    host::SetActiveDocument(&document);
  }
  ~ProjectorSearchDialogTest() override {
    if (IsOpen()) Window().Close();
  }

  static host::Dialog& Open() {
    EXPECT_TRUE(host::RunCommand(kProjectorSearch));
    return Window();
  }
  static bool IsOpen() { return host::OpenDialog(kProjectorSearch) != nullptr; }
  static host::Dialog& Window() { return *host::OpenDialog(kProjectorSearch); }

  static std::vector<std::string> Read(int32_t pane) {
    std::vector<std::string> texts;
    for (const auto& text : host::ReadArea(Window(), pane)) texts.push_back(text.text);
    return texts;
  }
  static host::Point PlaceOf(int32_t pane, const std::string& text) {
    const auto texts = host::ReadArea(Window(), pane);
    const auto found = std::ranges::find(texts, text, &host::Canvas::Text::text);
    if (found == texts.end()) {
      ADD_FAILURE() << text << " isn't there";
      return {-1, -1};
    }
    return {found->place.x + 3, found->place.y + 5};
  }
  static void PressText(int32_t pane, const std::string& text, const host::PressOptions& options = {}) {
    EXPECT_TRUE(host::Press(Window(), pane, PlaceOf(pane, text), options));
  }
  static void PressPin(const std::string& model) {
    host::Press(Window(), kResults, {16, PlaceOf(kResults, model).y});
  }
  static void PressColumnMenu() { host::Press(Window(), kResults, {100, 60}, {.button = 2}); }

  static std::string Query() { return host::AsText(Window().Get(kQuery)); }
  static std::string Count() { return host::AsText(Window().Get(kResultCount)); }

  Stage stage;
  host::Script user;
  host::Document document;
};

TEST_F(ProjectorSearchDialogTest, FromTheWordsOfADatasheetIntoTheScene) {
  host::Dialog& window = Open();
  EXPECT_EQ(Count(), "10 of 10");
  host::Type(window, "lumens>=20000");
  EXPECT_EQ(Count(), "4 of 10");
  for (const char* model : {"Monolith 50", "Helio 30", "Monolith 40"}) PressPin(model);

  PressText(kTabs, "Compare");
  EXPECT_THAT(Read(kCompareTable),
              IsSupersetOf({"Monolith 50", "Helio 30", "Monolith 40", "118.0", "BEST", "CHIP"}));
  PressText(kCompareHeader, "Differences only");
  EXPECT_THAT(Read(kCompareTable), Not(Contains("CHIP")));
  const host::Point name = PlaceOf(kCompareTable, "Helio 30");
  host::Press(window, kCompareTable, {name.x - 3 - 14 - 16, name.y});  // the cross left of its column
  EXPECT_THAT(Read(kCompareTable), Not(Contains("Monolith 50")));
  PressText(kTabs, "Results");

  host::Press(window, kQuery);
  host::Type(window, " 4k throw<1.5");
  EXPECT_EQ(Count(), "2 of 10");
  PressText(kResults, "Monolith 40");
  EXPECT_THAT(Read(kDetail), Contains("Kestrune - Monolith 40"));
  EXPECT_FALSE(document.FirstObject());
  EXPECT_TRUE(host::Press(window, kFooter, PlaceOf(kFooter, "Add to Scene")));
  EXPECT_FALSE(IsOpen());

  host::RunPending();
  host::Object* projector = document.ActiveObject();
  ASSERT_TRUE(projector);
  EXPECT_THAT(projector->Name(), StartsWith("Kestrune Monolith 40 \u2013 "));
  EXPECT_EQ(projector->Data().GetInt(param::kProjectorId), 9);
  EXPECT_TRUE(document.Undo());
  EXPECT_FALSE(document.FirstObject());
}

TEST_F(ProjectorSearchDialogTest, ADoubleClickOnALensAddsTheProjectorWithIt) {
  host::Dialog& window = Open();
  host::Type(window, "orion 12");
  PressText(kLenses, "Orion long zoom");
  host::SetActiveDocument(nullptr);
  PressText(kLenses, "Orion long zoom", {.double_click = true});
  EXPECT_TRUE(IsOpen()) << "there is nowhere to add it";
  host::SetActiveDocument(&document);
  PressText(kLenses, "Orion long zoom", {.double_click = true});
  EXPECT_FALSE(IsOpen());
  host::RunPending();
  ASSERT_TRUE(document.ActiveObject());
  EXPECT_EQ(document.ActiveObject()->Name(), "Aurivex Orion 12 \u2013 Orion long zoom");
}

TEST_F(ProjectorSearchDialogTest, ControlsAndQueryFollowEachOther) {
  host::Dialog& window = Open();
  host::Type(window, "brand=kes lumens>=99999999999");
  EXPECT_EQ(window.Get(kLumensMin), host::Value(55000));
  EXPECT_TRUE(host::Change(window, kLumensMaxSlider, 30000));
  EXPECT_EQ(Query(), "brand=kes lumens=55000-55000") << "no control can say \"kes\", so none takes it away";
  EXPECT_TRUE(host::Change(window, kLumensMin, 30000));
  EXPECT_EQ(window.Get(kLumensMinSlider), host::Value(30000));
  EXPECT_EQ(Count(), "2 of 10");
  EXPECT_TRUE(host::Change(window, kLumensMin, 0));
  EXPECT_EQ(Query(), "brand=kes");

  EXPECT_TRUE(host::Change(window, kBrand, 3));
  EXPECT_EQ(Query(), "brand=Solmira");
  PressText(kChips, "brand = Solmira");
  EXPECT_EQ(Query(), "");
  EXPECT_EQ(window.Get(kBrand), host::Value(0));

  user.ChooseFromMenu("weight:   Weight (kg)");
  PressText(kQueryButtons, "Fields");
  host::Type(window, "<10");
  EXPECT_EQ(Query(), "weight=<10") << "typing goes on behind the field";
  EXPECT_EQ(Count(), "1 of 10");
}

TEST_F(ProjectorSearchDialogTest, GroupsAndColumnsAreTheUsers) {
  host::Dialog& window = Open();
  PressText(kResults, "Aurivex");
  EXPECT_THAT(Read(kResults), Not(Contains("Orion 12")));

  user.ChooseFromMenu("Brightness band");
  PressText(kGroupBy, "Add level");
  EXPECT_THAT(Read(kResults), IsSupersetOf({"Orion 12", "10000 - 20000 LM"}));
  PressText(kGroupBy, "Add level");
  EXPECT_THAT(user.Messages(),
              Contains("Three levels is as deep as the tree goes. Drop one to add another."));
  for (const char* level : {"Brand", "Resolution", "Brightness band"}) PressText(kGroupBy, level);
  EXPECT_THAT(Read(kGroupBy), Contains("Flat list"));

  user.ChooseFromMenu("Weight");
  PressColumnMenu();
  PressText(kResults, "WEIGHT");
  EXPECT_LT(PlaceOf(kResults, "Monolith 50").y, PlaceOf(kResults, "Lyra 5").y);
  PressText(kResults, "WEIGHT \u2193");
  EXPECT_GT(PlaceOf(kResults, "Monolith 50").y, PlaceOf(kResults, "Lyra 5").y);

  // Between the first two columns.
  const host::Point next = PlaceOf(kResults, "RESOLUTION");
  int border = next.x;
  while (border > 0 && host::Hover(window, kResults, {border, 8}) != host::Cursor::kResizeAcross) --border;
  host::Press(window, kResults, {border, 8}, {.path = {{border + 50, 8}}});
  const int moved = PlaceOf(kResults, "RESOLUTION").x - next.x;
  EXPECT_NEAR(moved, 50, 4);

  user.ChooseFromMenu("Remove all");
  PressColumnMenu();
  EXPECT_THAT(Read(kResults), Contains("MODEL \u2191"));

  PressPin("Lyra 5");
  PressText(kQueryButtons, "Reset");
  EXPECT_THAT(Read(kGroupBy), IsSupersetOf({"Brand", "Resolution"}));
  EXPECT_THAT(Read(kTabs), Contains("0"));
}

TEST_F(ProjectorSearchDialogTest, TheEdgesOfTheSpecificationsCanBeDragged) {
  host::Dialog& window = Open();
  const auto results_end = [&] {
    int x = 100;
    while (host::Hover(window, kDetail, {x, 50}) != host::Cursor::kResizeAcross) ++x;
    return x;
  };
  const int width = results_end();
  host::Press(window, kDetail, {width, 50}, {.path = {{width + 40, 50}}});
  EXPECT_EQ(results_end(), width + 40);
  host::Press(window, kDetail, {1, 50}, {.path = {{-29, 50}}});
  EXPECT_EQ(results_end(), width + 70);
  host::Press(window, kDetail, {1, 50}, {.path = {{900, 50}}});
  EXPECT_NEAR(results_end(), 120, 6);
}

TEST_F(ProjectorSearchDialogTest, WithoutADatabaseItSaysSoAndCloses) {
  Open();
  PressPin("Orion 12");
  Window().Close();

  Stage::InstallCatalogue(false);
  host::Dialog& window = Open();
  EXPECT_THAT(Read(kFooter),
              Contains("Projector database not found or unreadable. Check the plugin installation."));
  EXPECT_THAT(Read(kResults), Not(Contains("Orion 12"))) << "nothing is left of the former catalogue";
  EXPECT_THAT(Read(kDetail), Contains("Select a projector."));
  EXPECT_FALSE(host::Change(window, kQuery, "orion"));
  PressText(kQueryButtons, "Reset");
  PressText(kFooter, "Add to Scene");
  EXPECT_TRUE(IsOpen());
  PressText(kFooter, "Close");
  EXPECT_FALSE(IsOpen());

  Stage::InstallCatalogue(true);
  Open();
  EXPECT_THAT(Read(kFooter), testing::ElementsAre("Add to Scene", "Close"));
  EXPECT_THAT(Read(kTabs), Contains("1")) << "pins stay";
}

TEST_F(ProjectorSearchDialogTest, ACatalogueThatArrivesIsTakenUp) {
  Stage::InstallCatalogue(false);
  host::Dialog& window = Open();
  EXPECT_EQ(Count(), "0 of 0");
  Stage::InstallCatalogue(true);
  host::PostChangeEvent();
  host::RunPending();
  EXPECT_EQ(Count(), "10 of 10");
  EXPECT_THAT(Read(kFooter), testing::ElementsAre("Add to Scene", "Close"));
  EXPECT_TRUE(host::Change(window, kQuery, std::string("orion")));
  host::PostChangeEvent();
  host::RunPending();
  EXPECT_EQ(Query(), "orion");
}

TEST_F(ProjectorSearchDialogTest, OnTheCompareTabOnlyWhatIsPinnedCanBeAdded) {
  Open();
  PressText(kResults, "Lyra 5");
  for (const char* model : {"Monolith 50", "Helio 30"}) PressPin(model);
  PressText(kTabs, "Compare");
  PressText(kFooter, "Add to Scene");
  EXPECT_TRUE(IsOpen()) << "the selected model isn't there";
  PressText(kCompareTable, "Helio 30");
  PressText(kFooter, "Add to Scene");
  EXPECT_FALSE(IsOpen());
  host::RunPending();
  ASSERT_TRUE(document.ActiveObject());
  EXPECT_THAT(document.ActiveObject()->Name(), testing::HasSubstr("Helio 30"));
}

TEST_F(ProjectorSearchDialogTest, TheSelectedRowStaysInSight) {
  host::Dialog& window = Open();
  host::Resize(window, {1240, 500});
  host::Type(window, "solmira");
  PressText(kResults, "Helio 16");
  host::Change(window, kQuery, std::string());
  EXPECT_EQ(Count(), "10 of 10");
  EXPECT_THAT(Read(kResults), Contains("Helio 16"));
}

TEST_F(ProjectorSearchDialogTest, NothingIsLeftToRevealWhenASearchBehindTheCompareTabFindsNothing) {
  host::Dialog& window = Open();
  PressText(kTabs, "Compare");
  host::Change(window, kQuery, std::string("lyra"));
  host::Change(window, kQuery, std::string("zzzz"));
  EXPECT_EQ(Count(), "0 of 10");
  PressText(kTabs, "Results");
  EXPECT_THAT(Read(kResults), Contains("Nothing matches this search."));
}

TEST_F(ProjectorSearchDialogTest, AChipLeavesWhatWasJustTyped) {
  host::Dialog& window = Open();
  host::Type(window, "helio lumens>20k");
  EXPECT_THAT(Read(kChips), IsSupersetOf({"Not understood: lumens>20k", "\"helio\""}));
  user.ChooseFromMenu("weight:   Weight (kg)");
  PressText(kQueryButtons, "Fields");
  PressText(kChips, "\"helio\"");
  EXPECT_EQ(Query(), "lumens>20k weight=");
}

TEST_F(ProjectorSearchDialogTest, TypingInTheBrandsChoosesOne) {
  host::Dialog& window = Open();
  window.Focus(kBrand);
  host::Type(window, "SOL");
  host::PressKey(window, host::key::kReturn);
  EXPECT_EQ(Query(), "brand=Solmira");
}

}  // namespace
}  // namespace halvo
