/*
 * Drives the projector builder as a user would: a parameter is edited by its number, the document
 * is evaluated, and the result is read from the cache, the description, the materials, the status
 * texts or the saved files. Presets make the longest path, from the fields through a button to a
 * file that is parsed again. Questions and messages go through a script instead of a dialog. The
 * object types have to be registered before the builder is made and stay so until its document is
 * gone.
 */
#include <gmock/gmock.h>

#include "files.h"
#include "headless/program.h"
#include "headless/script.h"
#include "host/description.h"
#include "host/document.h"
#include "host/registration.h"
#include "paths.h"
#include "projector/slides/projector_materials.h"
#include "projectordatabase/models/procedural_preset.h"
#include "scene/projector_builder_fields.h"
#include "scene/scene_objects.h"
#include "small_objects/small_objects.h"

namespace halvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class ProjectorBuilderTest : public testing::Test {
 protected:
  ProjectorBuilderTest() {
    host::SetDescriptionFolder(HALVO_SOURCE_DIR "/res/description");
    EXPECT_TRUE(RegisterLensGenerator() && RegisterProjectorBuilder());
    document_ = std::make_unique<host::Document>();
    builder_ = document_->InsertObject(host::NewObject(kProjectorBuilderType));
    document_->Evaluate();
  }
  // The order matters: the document goes first, while the types of its objects are still
  // registered.
  ~ProjectorBuilderTest() override {
    document_.reset();
    host::ForgetRegistrations();
  }

  // Evaluates right away, so the cache and the texts read next belong to the new value.
  void Edit(std::int32_t id, const host::Value& value) {
    builder_->EditParameter(id, value);
    document_->Evaluate();
  }

  test::TemporaryFolder folder_;
  host::Script script_;
  std::unique_ptr<host::Document> document_;
  // Owned by document_, so it must not be used once that is reset.
  host::Object* builder_ = nullptr;
};

TEST_F(ProjectorBuilderTest, ShowsABodyWithItsLensAtTheOrigin) {
  const host::Object* root = builder_->Cache();
  ASSERT_TRUE(root);
  EXPECT_EQ(root->Name(), "Custom Projector");
  const host::Object* body = root->FirstChild();
  const host::Object* lens = root->LastChild();
  EXPECT_EQ(body->Name(), "Body");
  EXPECT_EQ(lens->Name(), "Custom Lens");
  EXPECT_NEAR((body->Bounds().half_size * 2 - host::Vector(80, 40, 110)).Length(), 0, 1e-6);
  EXPECT_NEAR(body->Position().z, 15, 1e-6) << "the light leaves 15 cm before the front";

  Edit(3002, 200.0);
  // Bounds are given as half sizes, so a width of 200 reads as 100.
  EXPECT_NEAR(builder_->Cache()->FirstChild()->Bounds().half_size.x, 100, 1e-6);
  const auto material = SpecFromProjectorBuilder(*builder_);
  ASSERT_TRUE(material);
  EXPECT_TRUE(document_->FindMaterial(*material));

  // Off, it wears nothing; its material waits until it is on again.
  builder_->SetEnabled(false);
  document_->Evaluate();
  PurgeUnusedModuleMaterials(document_.get());
  EXPECT_TRUE(document_->FindMaterial(*material));
}

TEST_F(ProjectorBuilderTest, HidesWhatALensDoesNotHave) {
  // One row for each lens type, with the fields 3105, 3106 and 3107 as columns. Type 0 shows none
  // of them, type 1 the first and the last, type 2 all three.
  const std::vector<bool> expected[] = {{false, false, false}, {true, false, true}, {true, true, true}};
  for (std::int32_t type = 0; type < 3; ++type) {
    Edit(3102, type);
    host::Description page = builder_->Describe();
    const std::vector<bool> shown{page.FindVisible(3105) != nullptr, page.FindVisible(3106) != nullptr,
                                  page.FindVisible(3107) != nullptr};
    EXPECT_EQ(shown, expected[type]) << type;
  }
}

// The slash can't stand in a file name, so the file is called Hall_North while the preset inside
// keeps the name as typed.
TEST_F(ProjectorBuilderTest, SavesPresets) {
  Edit(3210, host::FileName{folder_.path.string()});
  Edit(3001, std::string("Hall/North"));
  Edit(3005, 500.0);
  EXPECT_TRUE(builder_->PressButton(3007));
  const auto file = folder_ / "Hall_North.json";
  quern::ProceduralBodyPreset preset;
  ASSERT_TRUE(quern::ParseProceduralBodyPreset(test::ReadText(file), preset));
  EXPECT_EQ(preset.name, "Hall/North");
  // The 500 is not saved as it stands. The body is 80 cm wide, so 0.4 m from its middle is its
  // edge.
  EXPECT_LT(preset.body.lens_offset_x, 0.4) << "on the body";
  const std::string picture = (folder_ / "Hall_North.png").string();
  // Shows that a picture with some content was written, not what is in it.
  EXPECT_GT(test::ReadBytes(picture).size(), 1000u);
  EXPECT_EQ(builder_->Data().GetText(3008), "Saved " + file.string() + " and " + picture);

  EXPECT_TRUE(builder_->PressButton(3108));
  ASSERT_TRUE(quern::ParseProceduralBodyPreset(test::ReadText(folder_ / "Custom Lens.json"), preset));
  EXPECT_EQ(preset.kind, 1);
  EXPECT_DOUBLE_EQ(preset.lens.diameter, 0.16);
}

// Either file alone must be enough to ask, so each round puts just one of the two in place.
TEST_F(ProjectorBuilderTest, AsksBeforeItReplacesAPreset) {
  Edit(3210, host::FileName{folder_.path.string()});
  for (const char* taken : {"Custom Projector.json", "Custom Projector.png"}) {
    test::WriteFile(folder_ / taken, "another");
    // No answer has been scripted yet, so this press must leave the file and the status text as
    // they were.
    builder_->PressButton(3007);
    EXPECT_EQ(test::ReadText(folder_ / taken), "another");
    EXPECT_EQ(builder_->Data().GetText(3008), "");
    script_.Answer(true);
    builder_->PressButton(3007);
    EXPECT_NE(test::ReadText(folder_ / taken), "another");
    for (const char* saved : {"Custom Projector.json", "Custom Projector.png"}) {
      std::filesystem::remove(folder_ / saved);
    }
    // Clears the text of the successful save, or the next round would find it where it expects
    // none.
    builder_->Data().Set(3008, std::string());
  }
}

// Each press fails for one reason, and the edit after it removes that reason or brings in the
// next. The messages are compared in the order of the presses.
TEST_F(ProjectorBuilderTest, SaysWhyAPresetWasNotSaved) {
  builder_->PressButton(3108);
  Edit(3210, host::FileName{(folder_ / "gone").string()});
  builder_->PressButton(3108);
  Edit(3210, host::FileName{folder_.path.string()});
  // A name of nothing but spaces counts as empty.
  Edit(3101, std::string("  "));
  builder_->PressButton(3108);
  Edit(3101, std::string("Taken"));
  // A folder that isn't empty takes the name of the file, so writing there fails although the save
  // folder exists.
  std::filesystem::create_directories(folder_ / "Taken.json" / "by a folder");
  builder_->PressButton(3108);
  // The byte fc can't occur in UTF-8, so this name isn't valid text.
  Edit(3101, std::string("Saal \xfc"));
  builder_->PressButton(3108);
  EXPECT_THAT(script_.Messages(),
              ElementsAre(HasSubstr("no save folder is set"), HasSubstr("the save folder does not exist"),
                          HasSubstr("\"Lens Name\" is empty"), HasSubstr("the file could not be written"),
                          HasSubstr("\"Lens Name\" holds something that isn't text")));
  EXPECT_EQ(builder_->Data().GetText(3109), "");
}

}  // namespace
}  // namespace halvo
