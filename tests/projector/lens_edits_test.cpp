// Lenses that the user picks and locks.
#include <gmock/gmock.h>

#include "engine/lens/lens_menu.h"
#include "projector/generator/configuration.h"
#include "projector/handles/drag_start.h"
#include "projectordatabase/catalogue/queries.h"
#include "rules/projector/lens_choice.h"
#include "scene/projector_values.h"
#include "stage.h"

namespace halvo {
namespace {

constexpr std::int32_t kMonolith25 = 8;  // has no usual lens
constexpr std::int32_t kMirrorLens = 2;  // turns the machine round

// Looks only at the direct children of the built cache and gives a default vector when none is
// called Body. The tests compare this place and not the object's own, because a change of lens can
// move the object while the machine stands still.
host::Vector Body(const ProjectorOnStage& projector) {
  const host::Object* part = projector->Cache()->FirstChild();
  while (part && part->Name() != "Body") part = part->Next();
  return part ? part->Global().off : host::Vector();
}

// The stage is declared first, so it is up before the document is made and goes down only after
// the document is gone.
class LensEditsTest : public testing::Test {
 protected:
  Stage stage_;
  host::Document document_;
};

// The lenses of six models are asked for a very small and a very large image. The width may come
// out other than typed, but it has to be one that the lens makes, and typing the same number again
// must not let it creep further.
TEST_F(LensEditsTest, ALockedLensMakesWhatItCan) {
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  for (std::int32_t model = 3; model <= 8; ++model) {
    for (const quern::LensRow* lens : LensMenuOfProjector(*catalogue, model, false)) {
      ProjectorOnStage projector(document_, model);
      projector.Edit(param::kLensId, lens->IdLens);
      // Locked before any width is typed, so that it is the width that gives way and not the lens.
      projector.Edit(param::kLensLock, true);
      projector.Edit(param::kOpticsMode, 1);
      for (const double width : {50.0, 5000.0}) {
        projector.Edit(param::kScreenWidth, width);
        const double made = projector.Real(param::kScreenWidth);
        EXPECT_EQ(projector.Text(param::kFeasibilityText), "Feasible")
            << model << ' ' << lens->Label << ' ' << width << ' ' << projector.Real(param::kThrowRatio);
        projector.Edit(param::kScreenWidth, width);
        EXPECT_NEAR(projector.Real(param::kScreenWidth), made, 1e-6 * made) << "the same again";
      }
      projector->Remove();
    }
  }
}

TEST_F(LensEditsTest, TheNameFollowsThePickedLens) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kLensLock, true);
  projector.Edit(param::kLensId, 1);
  const std::string before = projector->Name();
  projector.Edit(param::kLensId, 2);
  EXPECT_NE(projector->Name(), before);
  // Going back to lens 1 has to give the very same name, so nothing of lens 2 may be left in it.
  projector.Edit(param::kLensId, 1);
  EXPECT_EQ(projector->Name(), before);
}

TEST_F(LensEditsTest, ANameThatWasThereFirstIsTheUsers) {
  const struct {
    const char* name;
    bool stays;
  } cases[] = {{"Row 1", true}, {"", false}, {"Custom Projector", false}};
  for (const auto& [name, stays] : cases) {
    ProjectorOnStage projector(document_);
    // Named before the model is picked. An empty name and "Custom Projector" count as nobody's and
    // are replaced, while "Row 1" outlives both the model and the later change of lens.
    projector->SetName(name);
    projector.Edit(param::kSource, int32_t{0});
    projector.Edit(param::kProjectorId, kOrion12);
    EXPECT_EQ(projector->Name() == name, stays) << name;
    projector.Edit(param::kOpticsMode, int32_t{1});
    // From the 5 m of a new projector this asks for a ratio of about 500 / 150 = 3.3.
    projector.Edit(param::kScreenWidth, 150.0);  // takes another lens
    EXPECT_EQ(projector->Name() == name, stays) << name;
  }
}

// By hand, or with a model that was chosen before the projector was ever built.
TEST_F(LensEditsTest, WithoutAChosenLensTheRatioDecides) {
  const struct {
    double ratio;
    const char* lens;
  } cases[] = {
      {1.4, "Helio standard zoom"},  // the usual one
      {1.6, "Helio standard zoom"},  // the long zoom makes it too
      {2.2, "Helio long zoom"},
      {4.0, "Helio tele zoom"},
  };
  for (const auto& [ratio, lens] : cases) {
    // The values go into the data before the object joins the document, so the first evaluation
    // finds a ratio that no edit has led to, and no lens written beside it.
    auto created = host::NewObject(kCustomProjectorType);
    created->Data().Set(param::kSource, int32_t{0});
    created->Data().Set(param::kProjectorId, kHelio16);
    created->Data().Set(param::kThrowRatio, ratio);
    host::Object* projector = document_.InsertObject(std::move(created));
    document_.Evaluate();
    EXPECT_EQ(projector->Data().GetText(param::kLensText), lens) << ratio;
    EXPECT_NEAR(projector->Data().GetReal(param::kThrowRatio), ratio, 1e-9);

    // An id of 0 stands for no chosen lens, and writing it has to give the same lens as never
    // having written one.
    projector->EditParameter(param::kLensId, int32_t{0});
    document_.Evaluate();
    EXPECT_EQ(projector->Data().GetText(param::kLensText), lens) << "left to the module, at " << ratio;
    EXPECT_NEAR(projector->Data().GetReal(param::kThrowRatio), ratio, 1e-9);
    projector->Remove();
  }
}

TEST_F(LensEditsTest, AModelWithoutAUsualLensDoesNotKeepTheFormerModels) {
  // The model changes in two ways: by an edit of the parameter, or by values written straight to
  // the data and a message that tells of them afterwards.
  for (const bool in_panel : {false, true}) {
    ProjectorOnStage projector(document_, kOrion12);
    projector.Edit(param::kLensLock, true);
    if (in_panel) {
      // Copied before the new model is written, because the message has to carry the former
      // values.
      host::Container before = projector->Data();
      projector->Data().Set(param::kProjectorId, kMonolith25);
      projector->Send(kConfigurationApplied, {.container = &before});
      document_.Evaluate();
    } else {
      projector.Edit(param::kProjectorId, kMonolith25);
    }
    EXPECT_THAT(projector->Name(), testing::HasSubstr(" – M")) << in_panel;
    EXPECT_THAT(projector.Text(param::kLensText), testing::StartsWith("M")) << in_panel;
    EXPECT_EQ(projector.Text(param::kFeasibilityText), "Feasible") << in_panel;
  }
}

// A picked lens brings the ratio to its own end, and rounding decides on which side of it.
TEST_F(LensEditsTest, AClickOnATabLeavesThePickedLens) {
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  // Copies the block that is shown and changes only its mode, so the rest of the block goes back
  // as it was read.
  const auto click_tab = [](ProjectorOnStage& projector, std::int32_t mode) {
    const host::Value shown = projector->GetParameter(param::kCalcBlock);
    CalcBlockData block = host::AsCustom<GadgetData<CalcBlockData>>(shown)->record;
    block.mode = mode;
    projector.Edit(param::kCalcBlock, host::MakeValue(GadgetData(block)));
  };
  for (const std::int32_t model : {kOrion12, kHelio16, kMonolith25}) {
    for (const quern::LensRow* lens : LensMenuOfProjector(*catalogue, model, false)) {
      // Steps of a fifth give 18 distances from 100 to about 2219, so that the ratio is rounded in
      // many ways. Each gets a new projector and inherits nothing from the one before.
      for (double distance = 100; distance < 2600; distance *= 1.2) {
        ProjectorOnStage projector(document_, model);
        projector.Edit(param::kDistance, distance);
        projector.Edit(param::kLensId, lens->IdLens);
        const double width = projector.Real(param::kScreenWidth);
        // The clicks follow one another on the same projector, and the width is compared with that
        // from before the first click, so small losses from tab to tab would add up and show.
        for (const std::int32_t mode : {2, 3, 4, 1}) {
          click_tab(projector, mode);
          EXPECT_EQ(projector->Data().GetInt(param::kLensId), lens->IdLens) << distance << ' ' << mode;
          EXPECT_NEAR(projector.Real(param::kScreenWidth), width, 1e-5 * width) << lens->Label << ' ' << mode;
          EXPECT_EQ(projector.Text(param::kFeasibilityText), "Feasible") << lens->Label << ' ' << distance;
        }
        projector->Remove();
      }
    }
  }
}

// The mirror lens would make some of these images, but not from where it sits on the same machine.
TEST_F(LensEditsTest, TypedLuxLeavesTheMachineWhereItStands) {
  for (double lux = 500; lux < 20000; lux *= 1.1) {
    ProjectorOnStage projector(document_, kOrion12);
    projector.Edit(param::kDistance, 100.0);
    projector.Edit(param::kOpticsMode, int32_t{4});
    // Read after the tab is set, so that only the typed lux can account for a move.
    const host::Vector before = Body(projector);
    projector.Edit(param::kLux, lux);
    if (projector->Data().GetInt(param::kLensId) != kMirrorLens) {
      EXPECT_LT((Body(projector) - before).Length(), 1e-6) << lux;
    }
    projector->Remove();
  }
}

// The machine stays while its screen point is moved. Where two zooms meet, the image gives way a little.
TEST_F(LensEditsTest, TheLensReachesAScreenPointThatIsMoved) {
  const std::pair<int32_t, param::Id> tabs[] = {
      {1, param::kScreenWidth}, {2, param::kDistance}, {3, param::kPixelSize}, {4, param::kLux}};
  for (const std::int32_t model : {kOrion12, kHelio16, kMonolith25}) {
    for (const auto& [tab, input] : tabs) {
      for (const double part : {0.5, 0.8, 1.2, 2.0}) {
        ProjectorOnStage projector(document_, model);
        projector.Edit(param::kDistance, 500.0);
        projector.Edit(param::kOpticsMode, tab);
        TakeAxis(AsProjector(*projector).value(), placement_handle::kScreenPoint);
        projector.Edit(input, projector.Real(input) * part);
        // Taken once more after the edit, so that the walk starts with the screen point held,
        // whatever the edit did.
        TakeAxis(AsProjector(*projector).value(), placement_handle::kScreenPoint);
        document_.Evaluate();
        const host::Vector ahead = projector->Global().v3.Normalized(), start = projector->Position();
        const bool mirrored = projector->Data().GetInt(param::kLensId) == kMirrorLens;
        const host::Vector machine = Body(projector);
        const double distance = projector.Real(param::kDistance);
        // 102 steps of 3 percent. At 1 the object is at its start, at 0.2 it is 0.8 of the
        // distance along the axis, and near 4 almost three distances the other way.
        for (double away = 0.2; away < 4; away *= 1.03) {
          SCOPED_TRACE(testing::Message()
                       << model << ", tab " << tab << " x " << part << ", " << away << " times as far");
          projector->SetPosition(start + ahead * distance * (1 - away));
          document_.Evaluate();
          const ProjectorParameters p = ReadParameters(projector->Data());
          // The reach is worked out again from the built values, so the lens is checked by more
          // than the text on the page.
          const auto reach = LensReachOf(p, AsProjector(*projector)->Model().Sources(), p.screen_width);
          ASSERT_TRUE(reach.lens);
          EXPECT_TRUE(LensWindowCovers(*reach.lens, p.throw_ratio))
              << projector.Text(param::kLensText) << " with " << p.throw_ratio;
          EXPECT_EQ(projector.Text(param::kFeasibilityText), "Feasible");
          // The mirror lens turns the machine round, so places are compared only if it was neither
          // the lens at the start nor is the lens now.
          if (!mirrored && p.lens_id != kMirrorLens) {
            EXPECT_LT((Body(projector) - machine).Length(), 1e-6);
          }
          // Where two zooms meet, a tiny move could make the lens flip to and fro. The nudge
          // doesn't add up, since each step counts from the start again.
          projector->SetPosition(projector->Position() + ahead * 0.01);
          document_.Evaluate();
          EXPECT_EQ(projector->Data().GetInt(param::kLensId), p.lens_id) << "another after the next move";
        }
        projector->Remove();
      }
    }
  }
}

TEST_F(LensEditsTest, APickedLensStaysHoweverTheProjectorIsHeld) {
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  for (const int handle : {placement_handle::kProjector, placement_handle::kScreenPoint}) {
    for (const quern::LensRow* lens : LensMenuOfProjector(*catalogue, kOrion12, false)) {
      ProjectorOnStage projector(document_, kOrion12);
      projector.Edit(param::kOpticsMode, int32_t{1});
      TakeAxis(AsProjector(*projector).value(), handle);
      projector.Edit(param::kLensId, lens->IdLens);
      // Marks the data as changed without changing any value, so a lens that is lost here was lost
      // by the build alone.
      projector->MarkChanged(host::change::kData);  // builds again
      document_.Evaluate();
      EXPECT_EQ(projector->Data().GetInt(param::kLensId), lens->IdLens) << handle;
      projector->Remove();
    }
  }
}

}  // namespace
}  // namespace halvo
