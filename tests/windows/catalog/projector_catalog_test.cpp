/*
 * Plays a user in the catalogue window and checks which projector ends up in the document. Run
 * hands the script a set of actions and starts the command, which opens the window on the active
 * document; typing, keys or a click choose a row, and the chosen row becomes an object with its
 * rig and slide material. The last tests skip the window and call the functions for creating,
 * naming and searching directly.
 */
#include <gmock/gmock.h>

#include "headless/gestures.h"
#include "headless/program.h"
#include "headless/refusals.h"
#include "headless/script.h"
#include "host/application.h"
#include "projector/stage.h"
#include "rules/search/catalog_rows.h"
#include "windows/catalog/add_projector.h"
#include "windows/catalog/catalog_dialog.h"
#include "windows/commands/commands.h"

namespace halvo {
namespace {

using Catalog = CatalogDialog;

class ProjectorCatalogTest : public testing::Test {
 protected:
  ProjectorCatalogTest() {
    RegisterProjectorCatalog();
    host::SetActiveDocument(&document);
  }
  // Runs the command with a user who does that in its window.
  void Run(const std::function<void(host::Dialog&)>& act) {
    // The actions have to be in place before the command runs, as they are carried out while its
    // window is open.
    user.WhenModal(act);
    EXPECT_TRUE(host::RunCommand(kProjectorCatalog));
  }
  static std::string Status(const host::Dialog& dialog) { return host::AsText(dialog.Get(Catalog::kStatus)); }

  // Members are destroyed in reverse order, so the document goes first and the stage outlasts it.
  Stage stage;
  host::Script user;
  host::Document document;
};

TEST_F(ProjectorCatalogTest, AFewTypedLettersPutAModelIntoTheScene) {
  Run([](host::Dialog& dialog) {
    EXPECT_EQ(Status(dialog), "10 projectors");
    // Neither case nor the order of words matters, and the blank at the end adds no condition. It
    // does separate the 20 typed next, which becomes a third word.
    host::Type(dialog, "HELIO sol ");
    EXPECT_EQ(Status(dialog), "3 of 10 projectors");
    host::Type(dialog, "20");
    EXPECT_EQ(Status(dialog), "1 of 10 projectors");
    host::PressKey(dialog, host::key::kReturn);
    EXPECT_FALSE(dialog.IsOpen());
  });

  host::Object* projector = document.ActiveObject();
  ASSERT_TRUE(projector);
  EXPECT_EQ(projector->Name(), "Solmira Helio 20 Quad – Helio standard zoom");
  EXPECT_EQ(projector->Data().GetInt(param::kProjectorId), 6);
  EXPECT_EQ(projector->Data().GetInt(param::kLensId), 9);
  EXPECT_DOUBLE_EQ(projector->Data().GetReal(param::kThrowRatio), 1.3);
  EXPECT_TRUE(projector->Cache()) << "its rig is there at once";
  EXPECT_EQ(document.SelectedObjects().size(), 1u);

  const host::Matrix placed = projector->Global();
  document.Evaluate();
  EXPECT_EQ(projector->Global().off, placed.off) << "it stays where it was put";

  const std::string slide = "Diapositive_" + projector->Name();
  EXPECT_TRUE(document.FindMaterial(slide));
  // One step back must remove the object and its material together. The document is evaluated
  // again afterwards to show that neither returns.
  EXPECT_TRUE(document.Undo());
  document.Evaluate();
  EXPECT_FALSE(document.FirstObject());
  EXPECT_FALSE(document.FindMaterial(slide));
}

TEST_F(ProjectorCatalogTest, ArrowsAndClicksChooseToo) {
  Run([](host::Dialog& dialog) {
    // The first row is chosen from the start and Up can't leave it, so two steps down reach the
    // third.
    host::PressKey(dialog, host::key::kUp);
    host::PressKey(dialog, host::key::kDown);
    host::PressKey(dialog, host::key::kDown);
    host::PressKey(dialog, host::key::kReturn);
  });
  EXPECT_EQ(document.ActiveObject()->Data().GetInt(param::kProjectorId), 3) << "the third by name";
  // A click on a row is enough, with no Return after it.
  Run([](host::Dialog& dialog) { host::Press(dialog, Catalog::kList, {20, 5}); });
  EXPECT_EQ(document.ActiveObject()->Data().GetInt(param::kProjectorId), 1);
}

TEST_F(ProjectorCatalogTest, NothingChosenAddsNothing) {
  Run([](host::Dialog& dialog) {
    host::Type(dialog, "nothing of that name");
    // No row is left to choose, so Return adds nothing and keeps the window open; the actions must
    // close it themselves.
    host::PressKey(dialog, host::key::kReturn);
    EXPECT_TRUE(dialog.IsOpen());
    dialog.Close();
  });
  // Without a catalogue the list is empty, and the status line names the command that helps.
  Stage::InstallCatalogue(false);
  Run([](host::Dialog& dialog) {
    EXPECT_THAT(Status(dialog), testing::HasSubstr("Force Database Update"));
    host::PressKey(dialog, host::key::kReturn);
  });
  EXPECT_FALSE(document.FirstObject());
}

TEST_F(ProjectorCatalogTest, APickWithoutLensOrModelIsStillAProjector) {
  const PickedProjector unknown{.brand_id = 1, .projector_id = 4711};
  // The catalogue doesn't know this model, so the name falls back to a plain word while the id is
  // kept as picked.
  EXPECT_EQ(ComposeProjectorObjectName(unknown), "Projector");
  const host::Object* projector = CreateProjectorInDocument(document, "Left", unknown);
  ASSERT_TRUE(projector);
  EXPECT_EQ(projector->Data().GetInt(param::kProjectorId), 4711);

  const host::CreationRefusal refusal(kCustomProjectorType);
  EXPECT_FALSE(CreateProjectorInDocument(document, "Right", unknown));
  // A refused object leaves the document as it was, with the earlier projector still first.
  EXPECT_EQ(document.FirstObject(), projector);
}

TEST(CatalogRowsTest, WordsMatchAnywhereInAnyOrder) {
  EXPECT_THAT(TokenizeCatalogQuery(" Laser\t 20K "), testing::ElementsAre("laser", "20k"));
  EXPECT_THAT(TokenizeCatalogQuery(" \t"), testing::IsEmpty());
  // A word may sit inside a longer one, such as mira in solmira, but each of them has to be found:
  // 16w alone is not enough below.
  EXPECT_TRUE(MatchesAllTokens("solmira helio 16 he-16w", {"16w", "mira"}));
  EXPECT_FALSE(MatchesAllTokens("solmira helio 16 he-16w", {"16w", "orion"}));
}

}  // namespace
}  // namespace halvo
