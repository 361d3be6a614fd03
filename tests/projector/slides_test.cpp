/*
 * Follows the slide of a projector from its material to the picture on a wall. Inserting and
 * evaluating a projector gives it a slide, which the tests fetch through LinkedSlide and whose
 * test card they read from the shader inside. They then edit, copy, delete or restore the
 * projector and look at which materials remain. ProjectedPictureTest renders the scene and reduces
 * chosen pixels to letters for colours. Whether slides shine through or by themselves is a
 * preference outside the document, so the fixture sets it before each test and sets it back
 * afterwards.
 */
#include "projector/slides/slide_update.h"

#include <gmock/gmock.h>

#include "files.h"
#include "headless/program.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/bitmap.h"
#include "host/render.h"
#include "projector/slides/projector_materials.h"
#include "projector/slides/slide_material.h"
#include "rules/test_card/test_pattern_settings.h"
#include "scene/rig_search.h"
#include "shader/test_pattern_parameters.h"
#include "shader/test_pattern_shader.h"
#include "shell/projector_prefs.h"
#include "small_objects/small_objects.h"
#include "stage.h"

namespace halvo {
namespace {

using testing::ElementsAre;

class SlidesTest : public testing::Test {
 protected:
  // The members exist before this body runs, so Stage has already registered the projector type.
  // The shader, box and lens follow here, before a test inserts its first projector.
  SlidesTest() {
    RegisterTestPatternShader();
    RegisterOpenBox();
    RegisterLensGenerator();
    ShineThroughSlides(true);
  }
  ~SlidesTest() override { ShineThroughSlides(false); }

  static void ShineThroughSlides(bool on) {
    // The stored value runs against the argument: 0 lets light through the slide, 1 makes the
    // slide itself luminous.
    EditPrefs([&](host::Container& prefs) { prefs.Set(pref::kLuminousSlides, on ? 0.0 : 1.0); });
  }
  // Returns the settings by value, so a test has to call it again after a change. The projector
  // must have a slide with a test pattern in it, as neither pointer is checked.
  TestPatternSettings CardOf(const host::Object& projector) {
    return ReadTestPatternParameters(
        FindShader(*LinkedSlide(projector, &document_), kTestPatternType)->Data());
  }
  std::vector<std::string> MaterialNames() const {
    std::vector<std::string> names;
    for (const host::Material* m = document_.FirstMaterial(); m; m = m->Next()) names.push_back(m->Name());
    return names;
  }

  // Declared before the document, so the document and its objects are gone before Stage forgets
  // the registrations.
  Stage stage_;
  host::Document document_;
};

TEST_F(SlidesTest, TheCardSaysWhatTheProjectorIs) {
  const ProjectorOnStage projector(document_, kOrion12);
  projector->SetName("Left wing");
  // Carries the new name to both the slide material and the card inside it.
  ApplySlideData(AsProjector(*projector).value());
  EXPECT_EQ(LinkedSlide(*projector, &document_)->Name(), "Diapositive_Left wing");
  const TestPatternSettings card = CardOf(*projector);
  EXPECT_EQ(card.name, "Left wing");
  EXPECT_NE(card.model, "");
  EXPECT_NE(card.lens, "");

  // Taken after the first run, which had a name to write. A repeat with the same data must leave
  // the count alone, or each update would report a change to the whole document.
  const auto changes = document_.HierarchyChangeCount(host::hierarchy_change::kMaterial);
  ApplySlideData(AsProjector(*projector).value());
  CopySlideImageSettings(*projector);
  EXPECT_EQ(document_.HierarchyChangeCount(host::hierarchy_change::kMaterial), changes) << "nothing was new";
}

TEST_F(SlidesTest, EveryProjectorHasItsOwnSlide) {
  const ProjectorOnStage projector(document_);
  const host::Material* slide = LinkedSlide(*projector, &document_);
  ASSERT_TRUE(slide);
  // The copy starts with a link to the same slide. Evaluating notices this and gives the copy a
  // slide of its own, while the original keeps the old one. The name is set first so that the new
  // slide can take it.
  host::Object* copy = document_.InsertObject(host::CopyOf(*projector));
  copy->SetName("Copy");
  document_.Evaluate();
  EXPECT_NE(LinkedSlide(*copy, &document_), slide);
  EXPECT_EQ(LinkedSlide(*copy, &document_)->Name(), "Diapositive_Copy");
  EXPECT_EQ(LinkedSlide(*projector, &document_), slide);
}

TEST_F(SlidesTest, TheSlideShinesInOnePlace) {
  const ProjectorOnStage projector(document_);
  const auto shader_in = [&](std::int32_t slot) {
    return LinkedSlide(*projector, &document_)->Data().GetLink(slot).Resolve(&document_) != nullptr;
  };
  // Goes there and back, so the shader has to leave each of the two slots again; left in both, it
  // would shine twice.
  for (const bool through : {true, false, true}) {
    ShineThroughSlides(through);
    // The preference alone moves nothing; this call puts the shader into the slot that the
    // preference asks for.
    CopySlideImageSettings(*projector);
    EXPECT_EQ(shader_in(host::param::kMaterialTransparencyShader), through);
    EXPECT_EQ(shader_in(host::param::kMaterialLuminanceShader), !through);
  }
}

TEST_F(SlidesTest, CardsOfTheFirstLayoutKeepWhatTheUserMoved) {
  const ProjectorOnStage projector(document_);
  host::Container& card = FindShader(*LinkedSlide(*projector, &document_), kTestPatternType)->Data();
  // Writes every field of an old card anew, as the migration before has changed some of them. This
  // way the three cases do not depend on each other.
  const auto migrate = [&](double name_x, double name_height) {
    card.Set(card_param::kLayout, 1);
    card.Set(card_param::kOldNameHeight, name_height);
    card.Set(card_param::kNameX, name_x);
    card.Set(card_param::kNameY, 0.04);
    card.Set(card_param::kNameHeight, 0.7);
    card.Set(card_param::kWidth, 1920);
    card.Set(card_param::kHeight, 1080);
    ApplyTestPatternLink(*projector);
    return std::vector{card.GetReal(card_param::kNameX), card.GetReal(card_param::kNameHeight)};
  };
  // A name still at x 0.08 with height 0.12 counts as untouched and gets the new place, 0.5 and
  // 0.7. A changed height is kept but converted by 1.12: 0.2 becomes 0.224. A moved x of 0.3
  // stays, and then even the height of 0.12 is converted, to 0.1344.
  EXPECT_THAT(migrate(0.08, 0.12), ElementsAre(0.5, 0.7));
  EXPECT_THAT(migrate(0.08, 0.2), ElementsAre(0.5, testing::DoubleNear(0.224, 1e-9)));
  EXPECT_THAT(migrate(0.3, 0.12), ElementsAre(0.3, testing::DoubleNear(0.1344, 1e-9)));
}

TEST_F(SlidesTest, EditingABodyLeavesOneCasingMaterial) {
  host::Script script;
  host::SetActiveDocument(&document_);
  ProjectorOnStage projector(document_);
  projector.Edit(param::kSource, 1);
  // Thirty widths, 60 to 89, each of which can leave a casing material behind. Only the one for
  // the last width may remain.
  for (int width = 60; width < 90; ++width) projector.Edit(param::kBodyWidth, static_cast<double>(width));
  // Lets time pass and then runs the queued work, so that nothing delayed is still open when the
  // materials are counted.
  script.Advance(1000);
  host::RunPending();
  document_.Evaluate();
  EXPECT_TRUE(PurgeUnusedModuleMaterials(&document_));
  const auto is_casing = [](const std::string& name) { return name.starts_with("Custom Casing"); };
  const auto names = MaterialNames();
  EXPECT_EQ(std::ranges::count_if(names, is_casing), 1);
  EXPECT_THAT(names, testing::Contains(testing::StartsWith("Custom Casing 89.0x")));

  projector->Remove();
  EXPECT_TRUE(PurgeUnusedModuleMaterials(&document_));
  // The casing goes with its projector but the slide stays, as the projector may yet come back
  // through an undo.
  EXPECT_THAT(MaterialNames(), ElementsAre(testing::StartsWith("Diapositive_")));
  // The document dies with the fixture, so the host must not keep a pointer to it.
  host::SetActiveDocument(nullptr);
}

TEST_F(SlidesTest, ADeletedProjectorComesBackWithItsSlide) {
  ProjectorOnStage projector(document_);
  projector.Edit(42102, true);  // its card's axes
  host::Object* adopting = document_.InsertObject(host::NewObject(kCustomProjectorType));
  auto own = host::NewMaterial();
  own->SetName("By hand");
  const host::Material* material = document_.InsertMaterial(std::move(own));
  // A projector that already has a material linked must adopt it when evaluated and not make
  // another.
  adopting->Data().Set(param::kSlideMaterial, host::Link(material));
  document_.Evaluate();
  ASSERT_EQ(LinkedSlide(*adopting, &document_), material);

  // As an undo of the deletion does.
  std::unique_ptr<host::Object> deleted[] = {projector->Remove(), adopting->Remove()};
  // The purge falls between deletion and return. It finds something to remove, but both slides
  // have to outlast it, although no projector in the document uses them now.
  EXPECT_TRUE(PurgeUnusedModuleMaterials(&document_));
  for (auto& object : deleted) document_.InsertObject(std::move(object));
  document_.Evaluate();
  EXPECT_TRUE(host::AsBool(projector->GetParameter(42102)));
  EXPECT_EQ(LinkedSlide(*adopting, &document_), material);
}

// A wall three metres ahead, on which a picture of four colours is seen by the projector's own camera.
class ProjectedPictureTest : public SlidesTest {
 protected:
  ProjectedPictureTest() {
    host::Object* wall = document_.InsertObject(host::NewObject(host::type::kCube));
    wall->Data().Set(host::param::kCubeSize, host::Vector(2000, 2000, 10));
    // The wall is 10 thick, so its front face lies at z 500, the number that SeeAsProjector
    // reckons with.
    wall->SetPosition({0, 0, 505});
    projector_.Edit(param::kKeepLight, true);
    auto picture = host::Bitmap::Create(2, 2);
    // Four different corners, so that a picture mirrored, turned or upside down changes the order
    // of the letters.
    picture->SetPixel(0, 0, {255, 0, 0});
    picture->SetPixel(1, 0, {0, 255, 0});
    picture->SetPixel(0, 1, {0, 0, 255});
    picture->SetPixel(1, 1, {255, 255, 255});
    // The file has to be written before the edit below names it, because Edit evaluates at once.
    picture->Save(folder_ / "four.png", host::ImageFormat::kPng);
    projector_.Edit(param::kSlideFile, host::FileName{(folder_ / "four.png").string()});
  }

  // What the projector's camera sees on the wall, from nearer: no part of the machine is in the way.
  host::Object* SeeAsProjector() {
    host::Object* lens = FindProjectorCamera(projector_->Cache());
    host::Object* camera = document_.InsertObject(host::NewObject(host::type::kCamera));
    camera->Data() = lens->Data();
    host::Matrix place = lens->Global();
    const double distance = 500 - place.off.z, nearer = distance / 2;
    // Half the way to the wall with half the focal length shows the same part of the wall. From a
    // lens at z 0 the camera goes to 250, where it needs twice the opening to see as much.
    place.off = place.off + place.v3 * nearer;
    camera->SetLocal(place);
    camera->Data().Set(host::param::kFocalLength, lens->Data().GetReal(host::param::kFocalLength) / 2);
    return camera;
  }

  // At fractions of the picture from its top left.
  std::vector<char> ColoursAt(std::span<const std::pair<double, double>> places,
                              host::Object* camera = nullptr) {
    // A new camera is derived on each call, as the projector's own may have moved with the last
    // edit.
    if (!camera) camera = SeeAsProjector();
    const auto bitmap = host::Bitmap::Create(160, 90);
    EXPECT_EQ(host::RenderDocument(document_, {.camera = camera}, *bitmap), host::kRenderOk);
    std::vector<char> colours;
    for (const auto& [x, y] : places) {
      const host::Rgb8 p = bitmap->Pixel(static_cast<int>(x * 160), static_cast<int>(y * 90));
      // A channel counts as strong when it is less than 40 below the brightest. If all three are,
      // the pixel is neutral: (200, 190, 180) is 'w', (20, 10, 5) is '-'. Otherwise the first
      // strong one in the order red, green, blue gives the letter, so (180, 30, 20) is 'r'. Places
      // must stay below 1, as 1 would fall outside the bitmap.
      const int most = std::max({p.r, p.g, p.b}) - 40;
      colours.push_back(std::min({p.r, p.g, p.b}) > most ? (p.r > 100 ? 'w' : '-')
                        : p.r > most                     ? 'r'
                        : p.g > most                     ? 'g'
                                                         : 'b');
    }
    return colours;
  }

  test::TemporaryFolder folder_;
  ProjectorOnStage projector_{document_};
};

// The middles of the four quarters, in reading order.
constexpr std::pair<double, double> kQuarters[] = {{0.25, 0.25}, {0.75, 0.25}, {0.25, 0.75}, {0.75, 0.75}};

TEST_F(ProjectedPictureTest, StandsOnTheWallAsItIs) {
  for (const std::int32_t lens : {0, 1, 2}) {  // straight, round a corner, back over the machine
    projector_.Edit(param::kSource, 1);
    projector_.Edit(param::kLensType, lens);
    EXPECT_THAT(ColoursAt(kQuarters), ElementsAre('r', 'g', 'b', 'w')) << "lens " << lens;
  }
}

TEST_F(ProjectedPictureTest, MachinesOfAStackMeetOnOne) {
  projector_.Edit(param::kSource, 1);
  projector_.Edit(param::kStackUnits, 2);
  projector_.Edit(param::kStackUnitsCross, 2);
  projector_.Edit(param::kStacking, true);
  // Close to the centre, where pictures that miss each other mix their colours first. In a bitmap
  // 160 wide the columns are 75 and 84, on either side of the middle at 80.
  constexpr std::pair<double, double> kAcrossTheMiddle[] = {
      {0.47, 0.47}, {0.53, 0.47}, {0.47, 0.53}, {0.53, 0.53}};
  for (const std::int32_t lens : {0, 1, 2}) {
    projector_.Edit(param::kLensType, lens);
    // Makes sure that 2 x 2 machines are really there; a single one would pass the colour check
    // too.
    ASSERT_EQ(CountStackUnits(*projector_), 4);
    EXPECT_THAT(ColoursAt(kAcrossTheMiddle), ElementsAre('r', 'g', 'b', 'w')) << "lens " << lens;
  }
}

TEST_F(ProjectedPictureTest, LeavesWhatStandsInTheShadeDark) {
  host::Object* board = document_.InsertObject(host::NewObject(host::type::kCube));
  board->Data().Set(host::param::kCubeSize, host::Vector(200, 2000, 1));
  // The board covers x from -200 to 0, and the camera stands between it and the wall, so it sees
  // only the part without light.
  board->SetPosition({-100, 0, 300});
  host::Object* camera = document_.InsertObject(host::NewObject(host::type::kCamera));
  camera->SetPosition({-100, 0, 400});  // behind the board
  EXPECT_THAT(ColoursAt(kQuarters, camera), ElementsAre('-', '-', '-', '-'));
}

}  // namespace
}  // namespace halvo
