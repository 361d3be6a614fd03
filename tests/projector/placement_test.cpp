// Where a projector stands, where it aims, and what of that travels with scenes and copies.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <string_view>

#include "host/scene_file.h"
#include "projector/handles/drag_start.h"
#include "scene/convert.h"
#include "scene/placement.h"
#include "scene/rig_search.h"
#include "stage.h"

namespace halvo {
namespace {

using host::Vector;

// stage_ is declared before document_, so it is built first and destroyed last. The objects in the
// document therefore never outlive the stage they were made on.
class PlacementTest : public testing::Test {
 protected:
  Stage stage_;
  host::Document document_;
};

// Serves points and directions alike. Between two unit vectors a small result is nearly the angle
// in radians, so 0.01 means about 0.6 degrees.
double Apart(const Vector& a, const Vector& b) {
  return (a - b).Length();
}

// Runs once under an even scale and once under an uneven one. The projector is turned as well,
// since under uneven scale a turned child would otherwise come out skewed and not just larger.
TEST_F(PlacementTest, AMachineHasItsOwnSizeInAScaledGroup) {
  for (const Vector& scale : {Vector(2), Vector(0.5, 1, 3)}) {
    host::Object* group = document_.InsertObject(host::NewObject(host::type::kNull));
    // The lengths of the three axes are the scale, so (0.5, 1, 3) halves x and triples z for
    // whatever hangs below the group.
    group->SetLocal({{}, {scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}});
    host::Object* projector = document_.InsertObject(host::NewObject(kCustomProjectorType), group);
    projector->SetRotation({0.5, 0.2, 0});
    document_.Evaluate();
    // The edits add up on one projector, so each is checked with the earlier ones in force. Source
    // and model come first, then the distance and the ratio.
    for (const auto& [id, value] : {std::pair<param::Id, host::Value>{param::kSource, int32_t{0}},
                                    {param::kProjectorId, kOrion12},
                                    {param::kDistance, 800.0},
                                    {param::kThrowRatio, 3.0}}) {
      // Has to be read before the edit. Afterwards the parameter holds the new place and there
      // would be nothing to compare with.
      const host::Vector before = projector->Data().GetVector(param::kProjectorPoint);
      projector->EditParameter(id, value);
      document_.Evaluate();
      const host::Matrix camera = FindProjectorCamera(projector->Cache())->Global();
      const host::Container& data = projector->Data();
      const Vector screen = data.GetVector(param::kScreenPoint);
      // The camera's global matrix includes the group's, so a scale of 1 here means that the
      // group's scale was cancelled on the way down.
      EXPECT_LT(Apart(camera.Scale(), Vector(1)), 1e-9) << id;
      // Both points are global, so a distance of 800 has to be 800 in the scene and not 1600 under
      // the group of scale 2.
      EXPECT_NEAR(Apart(camera.off, screen), data.GetReal(param::kDistance), 1e-6) << id;
      // The throw ratio is distance over width. At a distance of 800, a ratio of 3 goes with a
      // width of about 266.7.
      EXPECT_NEAR(data.GetReal(param::kScreenWidth) * data.GetReal(param::kThrowRatio),
                  data.GetReal(param::kDistance), 1e-6)
          << id;
      // Dot gives the cosine of the angle. A tolerance of 1e-9 lets through about 0.00004 radians,
      // provided that v3 has length 1, which the check of the scale covers.
      EXPECT_NEAR(Dot(camera.v3, (screen - camera.off).Normalized()), 1, 1e-9) << id;
      if (id == param::kThrowRatio) {
        // The point that the light leaves from may shift a little with the lens, so this bounds
        // the move instead of asking for none.
        EXPECT_LT(Apart(camera.off, before), 100) << "another lens, no other place";
      }
    }
  }
}

// Reads the tag that the projector carries and not the effect of a scaling. The position must stay
// unprotected, or the projector could not be dragged.
TEST_F(PlacementTest, NobodyScalesAProjector) {
  const ProjectorOnStage projector(document_);
  const host::Tag* protection = projector->FindTag(host::type::kProtectionTag);
  ASSERT_TRUE(protection);
  EXPECT_TRUE(protection->Data().GetBool(host::param::kProtectScale));
  EXPECT_FALSE(protection->Data().GetBool(host::param::kProtectPosition));
}

// A place can change by a parameter, by a drag, or by a drag that is followed by another edit.
// After each of them the stored placement has to match what stands in the scene.
TEST_F(PlacementTest, EditsOfThePlaceAreStored) {
  ProjectorOnStage projector(document_, kOrion12);
  // Compares what is stored with the live object. A missing screen point makes value() throw,
  // which fails the test too.
  const auto expect_stored = [&](const char* what) {
    const auto stored = ReadStoredPlacement(projector->Data());
    ASSERT_TRUE(stored) << what;
    EXPECT_LT(Apart(ToHost(stored->position), projector->Global().off), 1e-9) << what;
    EXPECT_LT(Apart(ToHost(stored->screen_point.value()), projector.ScreenPoint()), 1e-9) << what;
  };
  projector.Edit(host::param::kPosition, Vector(100, 50, -20));
  expect_stored("position");
  projector->SetPosition({-40, 0, 10});
  document_.Evaluate();
  // SetPosition goes past EditParameter, so this message is what tells the projector that the drag
  // is over.
  projector->Send(host::message::kInteractionEnded);
  expect_stored("drag");
  projector->SetPosition({80, 0, 10});
  document_.Evaluate();
  // No message ends this second drag. The edit of another parameter has to store the new place
  // along with its own value.
  projector.Edit(param::kProjectionBase, int32_t{1});
  expect_stored("base");
}

// The screen point stays where it was and the projector turns towards it. Several rounds are run
// because a small error in each build would add up to a drift.
TEST_F(PlacementTest, MovedProjectorTurnsToItsScreenAndStaysThere) {
  const ProjectorOnStage projector(document_, kOrion12);
  // Taken before the move, as the fixed point that the later rounds are measured against.
  const Vector wall = projector.ScreenPoint();
  projector->SetPosition({300, 50, 0});
  for (int i = 0; i < 4; ++i) {
    document_.Evaluate();
    EXPECT_LT(Apart(projector.ScreenPoint(), wall), 1e-6) << i;
    // Worked out anew from the present position, so the check holds even if a build were to move
    // the projector slightly.
    const Vector way = (wall - projector->Global().off).Normalized();
    EXPECT_LT(Apart(projector->Global().v3, way), 1e-6) << i;
    projector->MarkChanged(host::change::kData);  // builds again
  }
}

// The counterpart of a move: a turn keeps the distance and swings the screen point round. A
// quarter turn of the heading takes a point at (0, 0, d) to (-d, 0, 0).
TEST_F(PlacementTest, TurnedProjectorTakesItsScreenAlong) {
  const ProjectorOnStage projector(document_, kOrion12);
  // The projector stands unturned at the origin, so the z of its screen point is the whole
  // distance.
  const double distance = projector.ScreenPoint().z;
  projector->SetRotation({std::numbers::pi / 2, 0, 0});
  document_.Evaluate();
  EXPECT_LT(Apart(projector.ScreenPoint(), {-distance, 0, 0}), 1e-6);
}

// Compares the addresses of the cache: the same pointer means that nothing was built again.
TEST_F(PlacementTest, UnchangedProjectorKeepsWhatItBuilt) {
  const ProjectorOnStage projector(document_, kOrion12);
  document_.Evaluate();
  const auto* built = projector->Cache();
  document_.Evaluate();
  EXPECT_EQ(projector->Cache(), built);
  // This move counts as none and the one of 0.001 below counts as a move, so the threshold has to
  // lie between the two.
  projector->SetPosition({0.00005, 0, 0});
  document_.Evaluate();
  EXPECT_EQ(projector->Cache(), built);
  projector->SetPosition({0.001, 0, 0});
  document_.Evaluate();
  EXPECT_NE(projector->Cache(), built);
}

// Letting go of the target and taking it up again must not turn the picture. The banking is set
// first so that a lost roll would show in v2, which v3 alone would not reveal.
TEST_F(PlacementTest, FreeProjectorKeepsItsPictureAndGoesWhereItLooks) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kBanking, 0.2);
  // The beam is kept relative to the object, so it takes the object's global matrix to compare it
  // in the scene.
  const host::Matrix beam = projector->Global() * StateOf(*projector)->rig.beam;
  const std::string width = projector.Text(param::kWidthText);
  for (const bool free : {true, false}) {
    projector.Edit(param::kFreeFromTarget, free);
    const host::Matrix now = projector->Global() * StateOf(*projector)->rig.beam;
    EXPECT_LT(Apart(now.v2, beam.v2), 1e-6) << free;
    EXPECT_LT(Apart(now.v3, beam.v3), 1e-6) << free;
    EXPECT_EQ(projector.Text(param::kWidthText), width);
    // Without a target there is no valid screen point, and with the target back there has to be
    // one again.
    EXPECT_EQ(projector->Data().GetBool(param::kScreenPointValid), !free);
  }
}

// Nothing is evaluated before the scene is saved or the projector copied.
TEST_F(PlacementTest, WhatWasDoneWhileItWasOffCountsOnceItIsOn) {
  // A name for the failure messages and the change to make while the projector is off. The names
  // matter: those that end with "turned" get the check of the direction below.
  struct Case {
    const char* what;
    std::function<void(ProjectorOnStage&)> run;
  };
  const std::vector<Case> cases = {
      {"moved",
       [](auto& projector) {
         projector->SetPosition({150, 0, -300});
       }},
      {"turned",
       [](auto& projector) {
         projector->SetRotation({0.7, 0, 0});
       }},
      {"group turned",
       [](auto& projector) {
         projector->Parent()->SetRotation({0.7, 0, 0});
       }},
      {"edited, then moved",
       [](auto& projector) {
         projector.Edit(param::kScreenWidth, 150.0);  // takes another lens
         projector->SetPosition({0, 0, -300});
       }},
  };
  // The changed projector, a copy of it and a loaded one have to come out alike, though none was
  // evaluated between the change and the copying.
  for (const Case& done : cases) {
    host::Object* group = document_.InsertObject(host::NewObject(host::type::kNull));
    ProjectorOnStage projector(document_, kOrion12);
    projector.Edit(param::kOpticsMode, int32_t{1});
    // The projector hangs in a group so that one case can turn its parent. Remove hands it over to
    // InsertLast, and the projector on the stage goes on naming the same object.
    group->InsertLast(projector->Remove());
    document_.Evaluate();
    // Comes after an evaluation, so there is a built state from before the change that the
    // projector could wrongly fall back to.
    projector->SetEnabled(false);
    done.run(projector);
    // The place as the user left it, read while the projector is still off. This is what must
    // survive switching it on.
    const host::Matrix place = projector->Global();

    const auto loaded = host::ReadScene(host::WriteScene(document_));
    ASSERT_TRUE(loaded);
    // Copies the whole group, since in one case the change sits on the group and not on the
    // projector.
    host::Object* copy = document_.InsertObject(host::CopyOf(*group));
    for (host::Object* other : {&*projector, copy->FirstChild(), loaded->FirstObject()->FirstChild()}) {
      other->SetEnabled(true);
      // The loaded projector belongs to a document of its own, so evaluating document_ would not
      // reach it.
      other->GetDocument()->Evaluate();
      const host::Container& data = other->Data();
      const Vector screen = data.GetVector(param::kScreenPoint);
      const double distance = Apart(other->Global().off, screen);
      EXPECT_LT(Apart(other->Global().off, place.off), 1e-6) << done.what;
      EXPECT_NEAR(data.GetReal(param::kDistance), distance, 1e-6) << done.what;
      EXPECT_NEAR(data.GetReal(param::kScreenWidth) * data.GetReal(param::kThrowRatio), distance, 1e-6)
          << done.what;
      // A projector that was moved turns towards its screen, so its old direction is expected to
      // stay just where the change was a turn.
      if (std::string_view(done.what).ends_with("turned")) {
        EXPECT_LT(Apart(other->Global().v3, place.v3), 1e-6) << done.what;
      }
    }
    // Leaves the document empty, so that the first object of the scene saved in the next case is
    // that case's own group.
    group->Remove();
    copy->Remove();
  }
}

// The projector is not switched on again here, so the angle has to come through the edits alone,
// once free and once back on its target.
TEST_F(PlacementTest, BankingGivenWhileItWasOffOutlastsTheNextEdit) {
  ProjectorOnStage projector(document_, kOrion12);
  projector->SetEnabled(false);
  projector.Edit(param::kBanking, 0.4);
  projector.Edit(param::kFreeFromTarget, true);
  projector.Edit(param::kFreeFromTarget, false);
  EXPECT_NEAR(projector.Real(param::kBanking), 0.4, 1e-6);
}

// The second call starts from a shift of the opposite sign, so the shift has to cross zero in both
// directions and then outlast a move.
TEST_F(PlacementTest, AShiftToTheOtherSideOutlastsTheNextMove) {
  const ProjectorOnStage projector(document_, kOrion12);
  const auto shift_and_move = [&](double shift) {
    for (const param::Id id : {param::kShiftH, param::kShiftV}) projector->Data().Set(id, shift);
    // The shifts were written straight into the container, so the change has to be announced
    // before the evaluation.
    projector->MarkChanged(host::change::kData);
    document_.Evaluate();
    projector->SetPosition(projector->Position() + Vector(20, 0, 0));
    document_.Evaluate();
    EXPECT_NEAR(projector.Real(param::kShiftH), shift, 1e-9);
    EXPECT_NEAR(projector.Real(param::kShiftV), shift, 1e-9);
  };
  shift_and_move(-0.05);
  shift_and_move(0.05);
}

// A free projector has no screen point to keep, so a dragged group must not alter its distance and
// thereby its width.
TEST_F(PlacementTest, FreeProjectorKeepsItsWidthWhenItsGroupIsDragged) {
  host::Object* group = document_.InsertObject(host::NewObject(host::type::kNull));
  ProjectorOnStage projector(document_, kOrion12);
  group->InsertLast(projector->Remove());
  projector.Edit(param::kOpticsMode, int32_t{1});
  projector.Edit(param::kFreeFromTarget, true);
  const std::string width = projector.Text(param::kWidthText);
  // Positions and not offsets: the group jumps 500 and then 600 along z, which would show in the
  // width if the distance were measured anew.
  for (const double z : {-200.0, 300.0, 900.0}) {
    group->SetPosition({50, 0, z});
    document_.Evaluate();
    EXPECT_EQ(projector.Text(param::kWidthText), width) << z;
  }
}

// The state is compared before the first evaluation and the place after it, so an aim lost in
// saving can't be hidden by one that is worked out again.
TEST_F(PlacementTest, SavedSceneAndCopyAimAtTheSamePoint) {
  const ProjectorOnStage projector(document_, kOrion12);
  projector->SetPosition({300, 50, 0});
  document_.Evaluate();

  const auto loaded = host::ReadScene(host::WriteScene(document_));
  ASSERT_TRUE(loaded);
  host::Object* copy = document_.InsertObject(host::CopyOf(*projector));
  for (host::Object* other : {loaded->FirstObject(), copy}) {
    // Exact, without a tolerance: saving and copying must hand on the very numbers.
    EXPECT_EQ(StateOf(*other)->placement.screen_point, StateOf(*projector)->placement.screen_point);
    other->GetDocument()->Evaluate();
    EXPECT_LT(Apart(other->Global().off, projector->Global().off), 1e-9);
    EXPECT_LT(Apart(other->Global().v3, projector->Global().v3), 1e-9);
    for (const auto& [id, value] : projector->Data()) {
      // These two differ between copies by design, so the comparison leaves them out. The other
      // parameters have to be equal to the last digit.
      const bool own = id == param::kSlideMaterial || id == param::kLensOnMaterial;
      if (!own) {
        EXPECT_EQ(other->Data().Get(id), value) << id;
      }
    }
  }
}

// Written past EditParameter, the 0 gets into the saved scene as it is. Loading and one evaluation
// have to turn it into 1.
TEST_F(PlacementTest, MachineOfAnOlderSceneStaysToo) {
  const ProjectorOnStage projector(document_, kOrion12);
  projector->Data().Set(param::kProjectionBase, int32_t{0});
  const auto loaded = host::ReadScene(host::WriteScene(document_));
  ASSERT_TRUE(loaded);
  loaded->Evaluate();
  EXPECT_EQ(loaded->FirstObject()->Data().GetInt(param::kProjectionBase), 1);
}

// The projector is moved before the undo step begins, so undo has to return to the moved place and
// not to the first one.
TEST_F(PlacementTest, UndoBringsBackPlaceAimAndTexts) {
  ProjectorOnStage projector(document_, kOrion12);
  projector->SetPosition({300, 50, 0});
  document_.Evaluate();
  const host::Matrix place = projector->Global();
  // A copy and not a reference, which would follow the edit and make the comparison below empty.
  const host::Container before = projector->Data();
  document_.StartUndo();
  // Has to come before the edit, because it records the object as it is at this moment.
  document_.AddUndo(host::UndoType::kWholeObject, *projector);
  projector.Edit(param::kDistance, 900.0);
  document_.EndUndo();
  ASSERT_TRUE(document_.Undo());
  document_.Evaluate();
  EXPECT_LT(Apart(projector->Global().off, place.off), 1e-9);
  EXPECT_LT(Apart(projector->Global().v3, place.v3), 1e-9);
  for (const auto& [id, value] : before) EXPECT_EQ(projector->Data().Get(id), value) << id;
}

// What is shown and published belongs to the rig that stands there, whatever the user holds the projector by.
TEST_F(PlacementTest, DistanceIsThatOfTheLensWhereverTheAxisIs) {
  for (const std::int32_t handle :
       {placement_handle::kBodyBack, placement_handle::kScreenPoint, placement_handle::kBanking}) {
    ProjectorOnStage projector(document_, kOrion12);
    // From here on the object's own position need not be that of the lens, so check() compares the
    // camera with kProjectorPoint instead of using Global().off.
    SolvePlacement(StateOf(*projector)->placement, *projector, nullptr, handle);
    const auto check = [&] {
      const Vector lens = projector->Data().GetVector(param::kProjectorPoint);
      EXPECT_LT(Apart(FindProjectorCamera(projector->Cache())->Global().off, lens), 1e-6) << handle;
      EXPECT_NEAR(Apart(projector.ScreenPoint(), lens), projector.Real(param::kDistance), 1e-6) << handle;
      EXPECT_NEAR(projector.Real(param::kScreenWidth) * projector.Real(param::kThrowRatio),
                  projector.Real(param::kDistance), 1e-6)
          << handle;
    };
    projector->SetPosition(projector->Position() + Vector(150, 80, -60));
    document_.Evaluate();
    check();
    projector.Edit(param::kThrowRatio, 2.0);  // takes another lens
    check();
  }
}

// A machine that looks down at the floor from a truss, as it goes past the point below it.
class OverTheVertical : public PlacementTest {
 protected:
  // The pitch stops 0.5 radians, about 29 degrees, short of straight down. From there a move along
  // z can carry the beam over the vertical.
  OverTheVertical() : truss_(document_.InsertObject(host::NewObject(host::type::kNull))) {
    truss_->InsertLast(projector_->Remove());
    projector_.Edit(param::kOpticsMode, int32_t{1});
    truss_->SetPosition({0, 500, 0});
    projector_->SetRotation({0, -std::numbers::pi / 2 + 0.5, 0});
    document_.Evaluate();
  }

  // The direction of the light in the scene, with the truss, the projector and the beam within it
  // taken together. v3 is where it goes and v2 is the top of the picture.
  host::Matrix Beam() const { return projector_->Global() * StateOf(*projector_)->rig.beam; }
  Vector Up() const { return Beam().v2.Normalized(); }

  // By way, in steps that turn a beam by a few degrees at most.
  void Move(host::Object& object, const Vector& way) {
    // The ways used here are about 650 long, so one step covers about 10.
    constexpr int kSteps = 65;
    // Recorded once before the first step, so that a single undo takes back the whole way.
    document_.AddUndo(host::UndoType::kWholeObject, object);
    const Vector start = object.Position();
    for (int i = 1; i <= kSteps; ++i) {
      const Vector before = Up();
      object.SetPosition(start + way * (double(i) / kSteps));
      document_.Evaluate();
      // A chord of 0.12 is an angle of about 7 degrees, while a picture that flips would give 2.
      // ASSERT leaves Move but not the test that called it.
      ASSERT_LT(Apart(Up(), before), 0.12) << "leaps at step " << i;
    }
  }

  void UndoTo(const Vector& up) {
    ASSERT_TRUE(document_.Undo());
    document_.Evaluate();
    EXPECT_LT(Apart(Up(), up), 1e-6);
  }

  // Declared before truss_ and therefore built first. The constructor then takes the projector
  // from the document and hangs it under the truss.
  ProjectorOnStage projector_{document_, kOrion12};
  host::Object* const truss_;
};

// Crosses the vertical three times, first straight over it and then beside it, and undoes the ways
// one by one.
TEST_F(OverTheVertical, PictureTurnsWithTheBeamAndUndoBringsItBack) {
  const std::vector<std::pair<const char*, Vector>> ways = {
      {"there", {0, 0, 650}}, {"back beside it", {60, 0, -650}}, {"there again", {-20, 0, 650}}};
  for (const int handle : {placement_handle::kProjector, placement_handle::kScreenPoint}) {
    TakeAxis(AsProjector(*projector_).value(), handle);
    document_.Evaluate();
    // The beam comes from one side whether its machine moves or its screen point.
    const double side = handle == placement_handle::kProjector ? -1 : 1;
    // The undos at the end of a round bring back the start, so the projector moved by hand sets
    // out from where the truss did.
    for (host::Object* const moved : {truss_, &*projector_}) {
      std::vector<Vector> ups;
      for (const auto& [what, way] : ways) {
        SCOPED_TRACE(testing::Message()
                     << (moved == truss_ ? "truss " : "by hand ") << handle << " " << what);
        ups.push_back(Up());
        // The sign tells on which side of the vertical the beam leans. A negative product with the
        // later value proves that it has crossed.
        const double leans = Beam().v3.z;
        Move(*moved, way * side);
        EXPECT_LT(Beam().v3.z * leans, 0) << "not over the vertical";
      }
      // Undo works backwards, so the last remembered direction is the first to be compared.
      for (; !ups.empty(); ups.pop_back()) UndoTo(ups.back());
    }
  }
}

// Fills the store three times over. The very first place must be gone and the newest kKept must
// still be there; the test leaves open what happens to those between.
TEST(PlacesOfAProjector, AreForgottenInTheEnd) {
  UpsByPlace ups;
  constexpr std::size_t kPlaces = 3 * UpsByPlace::kKept;
  // The index is both the key and the sweep, so a find shows that the right entry came back.
  for (std::size_t i = 0; i < kPlaces; ++i) ups.Remember(i, {{}, false, double(i), true});
  EXPECT_FALSE(ups.Find(0));
  for (std::size_t i = kPlaces - UpsByPlace::kKept; i < kPlaces; ++i) {
    ASSERT_TRUE(ups.Find(i)) << i;
    EXPECT_EQ(ups.Find(i)->sweep, i);
  }
}

// The catalogue may be missing for a while: not installed yet, or without its key.
TEST_F(PlacementTest, SceneOpenedWithoutTheCatalogueIsUnchangedWhenItComesBack) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kDistance, 1000.0);
  projector.Edit(param::kOpticsMode, int32_t{1});
  // 1000 divided by 400 gives the 2.5.
  projector.Edit(param::kScreenWidth, 400.0);  // a ratio of 2.5, beyond what a custom projector begins with
  const std::string scene = host::WriteScene(document_);

  // From here on the model can't be looked up, so the opened scene has to live on what was saved
  // with it.
  Stage::InstallCatalogue(false);
  const auto opened = host::ReadScene(scene);
  ASSERT_TRUE(opened);
  opened->Evaluate();
  const host::Container& data = opened->FirstObject()->Data();
  EXPECT_EQ(data.GetText(param::kThrowWindowText), "Projector #3 / Lens #5");
  EXPECT_THAT(data.GetText(param::kMatrixText), testing::EndsWith(" (DB fallback)"));
  for (auto id :
       {param::kScreenWidth, param::kDistance, param::kThrowRatio, param::kShiftH, param::kShiftV}) {
    EXPECT_EQ(data.Get(id), projector->Data().Get(id)) << id;
  }

  // A second scene from the same text takes the edit, so that the first stays untouched for the
  // comparison at the end.
  const auto edited = host::ReadScene(scene);
  edited->Evaluate();
  edited->FirstObject()->EditParameter(param::kScreenWidth, 200.0);
  edited->Evaluate();
  // 200 units are shown as 2.00 m, so editing the width goes on working without the catalogue.
  EXPECT_EQ(edited->FirstObject()->Data().GetText(param::kWidthText), "2.00 m");

  // Saved and read while the catalogue is missing but evaluated once it is back. The comparison
  // with the original then shows whether the time between left a trace.
  const auto saved = host::ReadScene(host::WriteScene(*opened));
  Stage::InstallCatalogue(true);
  saved->Evaluate();
  for (const auto& [id, value] : projector->Data()) {
    EXPECT_EQ(saved->FirstObject()->Data().Get(id), value) << id;
  }
}

}  // namespace
}  // namespace halvo
