/*
 * Drives the scene hook through whole editing sessions and checks what it leaves in the document:
 * texture tags on lit objects, map cameras under projectors, slide materials, lights and render
 * settings. A test changes the scene, lets HookStage settle, and then reads tags, children and
 * parameters. Settling matters because part of the work happens during evaluation and part in jobs
 * that wait for the main loop or for time to pass. Many tests also settle a second time to show
 * that the hook's own changes don't set off further ones.
 */
#include "interaction/projector_scene_hook.h"

#include <gmock/gmock.h>

#include <thread>

#include "headless/program.h"
#include "hook_stage.h"
#include "host/console.h"
#include "host/scene_file.h"
#include "host/viewport.h"
#include "interaction/map_cameras.h"
#include "projector/slides/slide_material.h"
#include "scene/manager_state.h"
#include "scene/rig_search.h"
#include "shader/test_pattern_parameters.h"

namespace halvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// Every test gets its own HookStage, which starts with luminous slides, so that objects in a beam
// receive texture tags unless a test switches to light by projectors.
class SceneHookTest : public testing::Test {
 protected:
  host::Document& Scene() { return stage_.Scene(); }

  // A wall across the beam of a projector at the origin, which throws 5 m along +Z.
  host::Object* Wall(const host::Vector& centre = {0, 0, 500}) {
    auto wall = host::NewPolygonObject(4, 1);
    wall->Points() = {{-200, -200, 0}, {-200, 200, 0}, {200, 200, 0}, {200, -200, 0}};
    wall->Polygons() = {{0, 1, 2, 3}};
    wall->SetPosition(centre);
    return Scene().InsertObject(std::move(wall));
  }
  // Counts every texture tag, whether the hook or the user put it there, so tests with a user's
  // own tag expect one more.
  static std::vector<host::TextureTag*> Slides(const host::Object& object) {
    std::vector<host::TextureTag*> slides;
    for (host::Tag* tag = object.FirstTag(); tag; tag = tag->Next()) {
      if (auto* texture = dynamic_cast<host::TextureTag*>(tag)) slides.push_back(texture);
    }
    return slides;
  }
  static std::vector<std::string> Children(const host::Object& object) {
    std::vector<std::string> names;
    for (const host::Object* child = object.FirstChild(); child; child = child->Next()) {
      names.push_back(child->Name());
    }
    return names;
  }
  void Select(std::initializer_list<const ProjectorOnStage*> projectors) {
    // Clears the former selection first. The bits are then set directly, which allows several
    // projectors to be selected at once.
    Scene().SetActiveObject(nullptr);
    for (const ProjectorOnStage* projector : projectors) (*projector)->SetBits(host::bit::kSelected);
    stage_.Settle();
  }

  HookStage stage_;
};

TEST_F(SceneHookTest, EveryProjectorIsCountedOnce) {
  ProjectorOnStage projector(Scene());
  ProjectorRegistry* registry = FindProjectorSceneHook(&Scene());
  ASSERT_TRUE(registry);
  Scene().Evaluate();
  EXPECT_EQ(registry->Size(), 1u);
  // Holds on to the removed projector, which therefore still exists when the registry is asked for
  // its size.
  const auto removed = projector->Remove();
  EXPECT_EQ(registry->Size(), 1u) << "an undo may bring it back";
  EXPECT_EQ(FindProjectorSceneHook(nullptr), nullptr);
}

TEST_F(SceneHookTest, SlidesAreMappedOntoWhatStandsInTheBeam) {
  host::Object* wall = Wall();
  host::Object* aside = Wall({3000, 0, 500});
  ProjectorOnStage projector(Scene());
  stage_.Settle();
  ASSERT_THAT(Slides(*wall), SizeIs(1));
  // The tag has to carry the very material that the projector is linked to, not a copy of it.
  EXPECT_EQ(Slides(*wall)[0]->GetMaterial(), LinkedSlide(*projector, &Scene()));
  EXPECT_THAT(Slides(*aside), IsEmpty());
  EXPECT_THAT(Children(*projector), ElementsAre("LV_MapCamera"));

  // Into the beam and out of it again.
  aside->SetPosition({100, 0, 600});
  // Both moves are made before settling, so one pass has to add a slide to one object and take it
  // from the other.
  wall->SetPosition({-3000, 0, 500});
  stage_.Settle();
  EXPECT_THAT(Slides(*aside), SizeIs(1));
  EXPECT_THAT(Slides(*wall), IsEmpty());

  // Off the wall while the lamp is out.
  projector.Edit(param::kLamp, false);
  stage_.Settle();
  EXPECT_THAT(Slides(*aside), IsEmpty());
}

TEST_F(SceneHookTest, WithoutItsSlideAProjectorThrowsWhite) {
  ProjectorOnStage projector(Scene());
  stage_.Settle();
  // Follows the links afresh on each call, since the shader behind the slide is exchanged between
  // the checks.
  const auto thrown = [&] {
    const host::Material* slide = LinkedSlide(*projector, &Scene());
    return slide->Data().GetLink(host::param::kMaterialLuminanceShader).ResolveAs<host::Shader>(&Scene());
  };
  ASSERT_EQ(thrown()->Type(), kTestPatternType);
  // Red is set so that the check below can tell white from the projector's own colour.
  projector.Edit(param::kColour, host::Vector(1, 0, 0));
  projector.Edit(param::kSlideOn, false);
  stage_.Settle();
  EXPECT_EQ(thrown()->Type(), host::type::kColourShader);
  EXPECT_EQ(thrown()->Data().GetVector(host::param::kShaderValue), host::Vector(1));
  projector.Edit(param::kSlideOn, true);
  stage_.Settle();
  EXPECT_EQ(thrown()->Type(), kTestPatternType);
}

TEST_F(SceneHookTest, SlidesStayWhileTheirProjectorMoves) {
  host::Object* wall = Wall();
  ProjectorOnStage projector(Scene());
  stage_.Settle();
  // Moves the projector and its screen point together and runs the pending jobs, but doesn't
  // advance the clock as Settle does. The wall is far outside the beam at x = 3000, yet its slide
  // stays until time has passed without a move.
  const auto step = [&](double x) {
    projector->SetGlobal({{x, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}});
    StateOf(*projector)->placement.screen_point = Vector3D{x, 0, 500};
    Scene().Evaluate();  // builds
    Scene().Evaluate();
    host::RunPending();
    return Slides(*wall).size();
  };
  EXPECT_EQ(step(3000), 1u);
  EXPECT_EQ(step(3100), 1u);
  stage_.Settle();
  EXPECT_THAT(Slides(*wall), IsEmpty());
}

TEST_F(SceneHookTest, TheLastSelectedKeepTheirLight) {
  ProjectorOnStage a(Scene()), b(Scene()), c(Scene()), d(Scene());
  // Goes through the projectors in a fixed order, so the string tells who has a light and not in
  // which order they were selected.
  const auto lit = [&] {
    std::string names;
    for (const auto& [name, projector] : {std::pair{'a', &a}, {'b', &b}, {'c', &c}, {'d', &d}}) {
      if ((*projector)->Data().GetBool(param::kKeepLight)) names += name;
    }
    return names;
  };
  stage_.Settle();
  EXPECT_EQ(lit(), "");
  // Each call drops the former selection, so a and b show that a projector keeps its light after
  // it is deselected.
  for (const ProjectorOnStage* each : {&a, &b, &c}) Select({each});
  EXPECT_EQ(lit(), "abc");
  // Taken before d is selected, so the undo below brings back data in which d doesn't yet keep its
  // light.
  Scene().AddUndo(host::UndoType::kWholeObject, *d);
  d.Edit(param::kScreenWidth, 300.0);
  Select({&d});
  // Three projectors keep their light at a time. Selecting d after a, b and c takes it from a,
  // whose selection is the oldest.
  EXPECT_EQ(lit(), "bcd");
  Scene().Undo();
  stage_.Settle();
  EXPECT_EQ(lit(), "bcd") << "undoing doesn't select";
  // The stamp records when a projector was selected. If it rose on every pass, a projector that
  // merely stays selected would look newly chosen each time.
  const std::int32_t stamp = d->Data().GetInt(param::kSelectionStamp);
  stage_.Settle();
  EXPECT_EQ(d->Data().GetInt(param::kSelectionStamp), stamp) << "still selected, not selected again";
}

TEST_F(SceneHookTest, FineTransparencyGivesWayToLightsOnce) {
  constexpr std::int32_t kFineTransparency = 1070;
  ProjectorOnStage projector(Scene());
  host::Container& view = Scene().ActiveView().Data();
  view.Set(kFineTransparency, true);
  stage_.Settle();
  EXPECT_TRUE(view.GetBool(kFineTransparency)) << "no projector has a light";
  // Drops earlier messages, so that the count below covers just the two rounds of the loop.
  host::ClearConsole();
  for (int i = 0; i < 2; ++i) {
    // The option is switched on again in the second round: it has to be switched off again too,
    // but without a second message.
    view.Set(kFineTransparency, true);
    Select({&projector});
    EXPECT_FALSE(view.GetBool(kFineTransparency));
  }
  EXPECT_EQ(std::ranges::count_if(
                host::ConsoleLines(),
                [](const auto& line) { return line.text.find("Transparency") != line.text.npos; }),
            1);
}

TEST_F(SceneHookTest, DeletedProjectorsLeaveOnlyTheirSlides) {
  host::Object* wall = Wall();
  {
    ProjectorOnStage custom(Scene()), orion(Scene(), kOrion12);
    stage_.Settle();
    // Ten widths in a row without settling in between; nothing made for any of them may be left
    // over at the end.
    for (int width = 60; width < 70; ++width) custom.Edit(param::kBodyWidth, static_cast<double>(width));
    orion->SetPosition({50, 0, 0});
    stage_.Settle();
    // More than the two slides, so the count of exactly two after the removal shows that the other
    // materials were cleared away.
    EXPECT_GT(Scene().MaterialCount(), 2u);
    EXPECT_THAT(Slides(*wall), SizeIs(2));
    custom->Remove();
    orion->Remove();
  }
  stage_.Settle();
  EXPECT_THAT(Slides(*wall), IsEmpty());
  std::vector<std::string> left;
  for (const host::Material* m = Scene().FirstMaterial(); m; m = m->Next()) left.push_back(m->Name());
  EXPECT_THAT(left, testing::AllOf(SizeIs(2), testing::Each(testing::StartsWith("Diapositive_"))));
  // The wall is the only object left at the top level, so no helper objects of the projectors
  // remain.
  EXPECT_EQ(Scene().FirstObject(), wall);
  EXPECT_EQ(wall->Next(), nullptr);
}

TEST_F(SceneHookTest, AnOpenedSceneGetsNothingTwice) {
  Wall();
  const ProjectorOnStage custom(Scene()), orion(Scene(), kOrion12);
  stage_.Settle();
  // The scene is written with its slides, cameras and materials in place. The hook has to
  // recognise them in the loaded copy instead of making a second set.
  const auto loaded = host::ReadScene(host::WriteScene(Scene()));
  ASSERT_TRUE(loaded);
  host::SetActiveDocument(loaded.get());
  // Settle works on the stage's own document, so the loaded one is evaluated and given time by
  // hand.
  for (int i = 0; i < 4; ++i) {
    loaded->Evaluate();
    stage_.User().Advance(600);
  }
  EXPECT_EQ(loaded->MaterialCount(), Scene().MaterialCount());
  const host::Object* wall = loaded->FirstObject();
  while (wall->Type() != host::type::kPolygon) wall = wall->Next();
  EXPECT_THAT(Slides(*wall), SizeIs(2));
  for (const host::Object* projector : CollectProjectorsUnder(loaded->FirstObject())) {
    EXPECT_THAT(Children(*projector), ElementsAre("LV_MapCamera"));
  }
  // The loaded document is destroyed at the end of this test and must not remain the active one.
  host::SetActiveDocument(&Scene());
}

TEST_F(SceneHookTest, TheSlideStandsFartherOffInALargeScene) {
  HookStage::LightByProjectors(true);
  const ProjectorOnStage projector(Scene());
  stage_.Settle();
  const double small = projector.Real(param::kGateClearance);
  EXPECT_GE(small, 2);
  // 100 m away along the beam, so the clearance has to grow with the extent of the scene.
  host::Object* wall = Wall({0, 0, 10000});
  stage_.Settle();
  EXPECT_GT(projector.Real(param::kGateClearance), small);
  wall->Remove();
  // The same distance behind the projector doesn't count, and the clearance falls back to its
  // first value.
  Wall({0, 0, -10000});
  stage_.Settle();
  EXPECT_NEAR(projector.Real(param::kGateClearance), small, 1e-9) << "nothing in front of it";
}

TEST_F(SceneHookTest, AWallMayGoBeforeItsCamera) {
  ProjectorOnStage projector(Scene());
  for (int i = 0; i < 3; ++i) {
    host::Object* wall = Wall();
    stage_.Settle();
    ASSERT_THAT(Slides(*wall), SizeIs(1));
    wall->Remove();
    // A new shift in each round makes the hook deal with the map camera again after the wall that
    // used it has gone.
    projector.Edit(param::kShiftH, 0.1 * i);
    stage_.Settle();
  }
  projector->Remove();
  // Nothing is compared here: the check is that the hook gets through a pass with both the wall
  // and the projector removed.
  stage_.Settle();
}

TEST_F(SceneHookTest, ProjectorsLightTheSceneWhenSlidesAreNotLuminous) {
  host::Object* wall = Wall();
  ProjectorOnStage projector(Scene());
  // A texture tag without a material stands for one that the user has made. The hook must leave it
  // alone in both modes.
  auto own = host::NewTextureTag(nullptr);
  wall->InsertTag(std::move(own));
  stage_.Settle();
  ASSERT_THAT(Slides(*wall), SizeIs(2));
  HookStage::LightByProjectors(true);
  stage_.Settle();
  EXPECT_THAT(Slides(*wall), SizeIs(1)) << "the user's own stays";
  EXPECT_THAT(Children(*projector), IsEmpty());
  // Once the mode has changed, a further round must not write to the projector's data again.
  const std::uint32_t changes = projector->ChangeCount(host::change::kData);
  stage_.Settle();
  EXPECT_EQ(projector->ChangeCount(host::change::kData), changes);
  HookStage::LightByProjectors(false);
  stage_.Settle();
  EXPECT_THAT(Slides(*wall), SizeIs(2));
}

// Undo brings a wall back as it was before its step, with textures whose cameras have gone since.
TEST_F(SceneHookTest, UndoBringsBackNoSlideOfTheModule) {
  host::Object* wall = Wall();
  ProjectorOnStage projector(Scene(), kOrion12);
  // Both rounds start with luminous slides and differ in the mode that is set before the undo,
  // which decides whether the wall should end up with one slide or none.
  for (const bool lit_by_projectors : {false, true}) {
    HookStage::LightByProjectors(false);
    stage_.Settle();
    ASSERT_THAT(Slides(*wall), SizeIs(1));
    // Keeps the wall along with its current slide. The later changes to the projector may remove
    // the camera to which that slide refers.
    Scene().AddUndo(host::UndoType::kWholeObject, *wall);
    wall->SetPosition({0, 10, 520});
    stage_.Settle();
    Scene().AddUndo(host::UndoType::kWholeObject, *projector);
    projector.Edit(param::kProjectorId, kHelio16);
    projector.Edit(param::kStacking, true);
    HookStage::LightByProjectors(lit_by_projectors);
    stage_.Settle();
    // The first undo brings back the projector, the second the wall with its old texture tag.
    for (int i = 0; i < 2; ++i) {
      ASSERT_TRUE(Scene().Undo());
      stage_.Settle();
    }
    for (const host::TextureTag* slide : Slides(*wall)) {
      // Any slide found while projectors light the scene is a leftover from the undo, so reaching
      // this line in that mode is a failure.
      EXPECT_FALSE(lit_by_projectors);
      EXPECT_TRUE(slide->Data().GetLink(host::param::kTextureCamera).Resolve(&Scene()));
    }
    EXPECT_THAT(Slides(*wall), SizeIs(lit_by_projectors ? 0 : 1));
  }
}

TEST_F(SceneHookTest, AQuietSceneStaysQuiet) {
  Wall();
  ProjectorOnStage custom(Scene()), orion(Scene(), kOrion12);
  Select({&custom});
  // All change bits are asked for, so a write anywhere in the hierarchy shows. A hook that wrote
  // on every pass would keep the host evaluating without end.
  const auto changes = [&] { return std::pair{Scene().HierarchyChangeCount(~0u), Scene().MaterialCount()}; };
  const auto before = changes();
  stage_.Settle();
  EXPECT_EQ(changes(), before);
}

TEST_F(SceneHookTest, RendersHaveTheResolutionOfTheProjectorThatIsLookedThrough) {
  ProjectorOnStage projector(Scene());
  host::Container& settings = Scene().ActiveRenderSettings().Data();
  settings.Set(5008, 800);
  settings.Set(5009, 600);
  // A copy by value, whereas settings refers to the live container, so the two can be compared at
  // the end.
  const host::Container before = settings;
  const auto look_through = [&](const host::Node* camera) {
    Scene().ActiveView().SetSceneCamera(host::Link(camera));
    stage_.Settle();
    return std::pair{settings.GetInt(5008), settings.GetInt(5009)};
  };
  // 800 x 600 gives way to the projector's own 1920 x 1080, and 6006 takes the ratio of the two,
  // about 1.78.
  EXPECT_EQ(look_through(FindProjectorCamera(projector->Cache())), (std::pair{1920, 1080}));
  EXPECT_DOUBLE_EQ(settings.GetReal(6006), 1920.0 / 1080);
  projector.Edit(param::kMatrixH, 1200);
  // The view still looks through the projector, so a changed matrix has to carry over without
  // choosing the camera again.
  stage_.Settle();
  EXPECT_EQ(settings.GetInt(5008), 1200);
  // Leaving the projector's camera has to bring back the whole container, not just the two sizes.
  look_through(nullptr);
  EXPECT_EQ(settings, before);
}

TEST_F(SceneHookTest, TheCatalogueLightsProjectorsThatWaitedForIt) {
  ProjectorOnStage known(Scene(), kOrion12);
  const std::string lux = known.Text(param::kLuxText), matrix = known.Text(param::kMatrixText);
  Stage::InstallCatalogue(false);
  // Makes the projector work out its texts while there is no catalogue. The odd lumens must not
  // survive either: the lux text has to return to its first value.
  known.Edit(param::kLumens, 1.0);
  // Without a visible change at this point, the equality at the end would prove nothing.
  ASSERT_NE(known.Text(param::kMatrixText), matrix);
  stage_.Settle();
  Stage::InstallCatalogue(true);
  stage_.Settle();
  EXPECT_EQ(known.Text(param::kMatrixText), matrix);
  EXPECT_EQ(known.Text(param::kLuxText), lux);
}

TEST_F(SceneHookTest, SoloMutesTheOthers) {
  ProjectorOnStage a(Scene()), b(Scene());
  a->Data().Set(param::kSolo, true);
  Scene().Evaluate();
  EXPECT_TRUE(ProjectorEmits(*a));
  EXPECT_FALSE(ProjectorEmits(*b));
  // A solo projector that has left the scene must no longer mute the rest.
  a->Remove();
  Scene().Evaluate();
  EXPECT_TRUE(ProjectorEmits(*b));
}

TEST_F(SceneHookTest, OtherThreadsAskForOneRedraw) {
  for (const bool by_projectors : {false, true}) {
    HookStage::LightByProjectors(by_projectors);
    ProjectorOnStage projector(Scene());
    stage_.Settle();
    projector->MarkChanged(host::change::kData);
    // The thread is joined at once, so the evaluation runs off the main thread but never at the
    // same time as the test.
    const auto evaluate_elsewhere = [&] { std::thread([&] { Scene().Evaluate(); }).join(); };
    const auto draws = [&] {
      // Emptied first, so any primitives found afterwards come from a redraw that the evaluation
      // asked for and RunPending carried out.
      Scene().ActiveView().Clear();
      Scene().SetActiveObject(&*projector);
      evaluate_elsewhere();
      host::RunPending();
      return !Scene().ActiveView().Primitives().empty();
    };
    EXPECT_TRUE(draws());
    stage_.Settle();
    // Settling has used up the change marked above, so evaluating again gives no reason to draw.
    EXPECT_FALSE(draws()) << "nothing has changed since";
  }
}

TEST_F(SceneHookTest, JobsOfAClosedDocumentDoNothing) {
  ProjectorOnStage projector(Scene());
  // Evaluated without settling, so that jobs started here can still be waiting when the document
  // goes.
  Scene().Evaluate();
  host::ClearConsole();
  // From here on Scene() has no document to refer to and must not be called; the clock alone moves
  // on.
  stage_.Close();
  stage_.User().Advance(2000);
  EXPECT_THAT(host::ConsoleLines(), IsEmpty());
}

// One camera to be placed under the projector: its name, its camera number and whether it bears
// the module's mark.
struct Camera {
  std::string name;
  std::int32_t number;
  bool marked;
};

TEST_F(SceneHookTest, MapCamerasAreAdoptedOrRemoved) {
  ProjectorOnStage projector(Scene());
  // In this mode the hook keeps no map cameras, so the projector starts without children and the
  // five below are the only ones.
  HookStage::LightByProjectors(true);
  stage_.Settle();
  for (const Camera& each : {Camera{"LV_MapCamera_Unit", 0, false},
                             {"LV_MapCamera_Unit", 35, true},
                             {"LV_MapCamera", 0, false},
                             {"LV_MapCamera", 0, false},
                             {"Mine", 0, false}}) {
    auto camera = host::NewObject(host::type::kCamera);
    camera->SetName(each.name);
    camera->Data().Set(param::kCameraNumber, each.number);
    if (each.marked) MarkModuleNode(*camera);
    projector->InsertLast(std::move(camera));
  }
  // The third child, the first plain LV_MapCamera. It has no mark yet, but its name and number fit
  // the projector's single source, so it is taken over as it is.
  const host::Object* adopted = projector->FirstChild()->Next()->Next();
  const auto sources = CollectProjectorCameras(projector->Cache());
  const MapCameras cameras = MaintainMapCameras(*projector, sources);
  EXPECT_TRUE(cameras.changed);
  // Compares pointers: the existing camera is kept and not replaced by a new one of the same name.
  EXPECT_THAT(cameras.cameras, ElementsAre(adopted));
  EXPECT_TRUE(IsModuleNode(*adopted));
  // The second LV_MapCamera and one of the two unit cameras are gone, while a camera with a name
  // of its own stays.
  EXPECT_THAT(Children(*projector), ElementsAre("LV_MapCamera_Unit", "LV_MapCamera", "Mine"));
  // A second call finds everything in order and must report no change.
  EXPECT_FALSE(MaintainMapCameras(*projector, sources).changed);
}

}  // namespace
}  // namespace halvo
