/*
 * Checks the automatic names of projectors: how they are composed from the catalogue, split into
 * head and lens, and renewed after a change of model or lens. DecideAutoRename compares the
 * current name with the automatic one remembered from last time, so that words added by the user
 * survive. It returns the new name and what to remember for the next call.
 */
#include "rules/model/auto_name.h"

#include <gtest/gtest.h>

#include "rules/projector/sample.h"

namespace halvo {
namespace {

TEST(ComposeAutoName, NamesBrandModelAndLens) {
  const quern::ProjectorDatabase catalogue = SampleCatalogue();
  EXPECT_EQ(ComposeAutoName(catalogue, kModel, kWide), (AutoNameParts{"Acme X1", "X1", "Wide"}));
  // An unknown lens leaves its part empty, whereas an unknown model leaves no name at all.
  EXPECT_EQ(ComposeAutoName(catalogue, kModel, 99), (AutoNameParts{"Acme X1", "X1", ""}));
  EXPECT_EQ(ComposeAutoName(catalogue, 99, kWide), AutoNameParts{});
}

TEST(MakeAutoNameParts, FallsBackToTheReferenceAndThenToAWord) {
  // A lens that is given but has neither label nor reference is still called by a word.
  EXPECT_EQ(MakeAutoNameParts("", {"", ""}, LabelAndReference{"", ""}),
            (AutoNameParts{"Projector", "Projector", "Lens"}));
  EXPECT_EQ(MakeAutoNameParts("Acme", {"Label", "Ref"}, LabelAndReference{"", "L-1"}),
            (AutoNameParts{"Acme Label", "Label", "L-1"}));
}

TEST(SplitAutoName, SplitsAtTheLastEnDashAndOnlyWithoutOneAtAHyphen) {
  // A hyphen splits only with spaces around it, so "A-B" stays whole. In "A – B - C" the en dash
  // decides, and the hyphen stays in the lens part.
  struct {
    const char* name;
    const char* head;
    const char* lens;
  } const cases[] = {
      {"A – B", "A", "B"},         {"A - B – C", "A - B", "C"}, {"A – B - C", "A", "B - C"},
      {"A - B - C", "A - B", "C"}, {"A-B", "A-B", ""},          {"", "", ""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(SplitAutoName(c.name), (AutoNameParts{c.head, "", c.lens})) << c.name;
  }
}

TEST(DecideAutoRename, KeepsTheUsersOwnWords) {
  // With nothing remembered, the whole name is replaced. Otherwise head and lens are exchanged
  // separately: "Stage Acme X1" has no lens part and gets none, though the new lens is remembered.
  // Without a new lens the old one stays in the name.
  struct {
    const char* current;
    const char* remembered;
    const char* head;
    const char* lens;
    const char* name;
    const char* remember;
  } const cases[] = {
      {"anything", "", "Acme X1", "", "Acme X1", "Acme X1"},
      {"Acme X1", "Acme X1", "Acme X2", "Tele", "Acme X2 – Tele", "Acme X2 – Tele"},
      {"Left Acme X1 – Wide", "Acme X1 – Wide", "Acme X1", "Tele", "Left Acme X1 – Tele", "Acme X1 – Tele"},
      {"Stage Acme X1", "Acme X1", "Acme X1", "Wide", "Stage Acme X1", "Acme X1 – Wide"},
      {"Left Acme X1 – Wide", "Acme X1 – Wide", "Acme X2", "", "Left Acme X2 – Wide", "Acme X1 – Wide"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(DecideAutoRename(c.current, c.remembered, {c.head, "", c.lens}),
              (RenameDecision{c.name, c.remember}))
        << c.current;
  }
  EXPECT_EQ(DecideAutoRename("a", "a", {}), std::nullopt);
}

}  // namespace
}  // namespace halvo
