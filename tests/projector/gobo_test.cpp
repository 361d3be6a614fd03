/*
 * Finds the picture file that a projector gives to its renderer light, and checks its size, its
 * reuse and when there is none. The fixture sets the preferences, the active document, its render
 * engine and the clock before a projector exists. TextureOf then builds the document and takes the
 * path from the light among the built parts, and EdgeOf loads that file for its width. Preferences
 * and the active document outlast a test, so the destructor sets them again.
 */
#include "projector/rig/gobo.h"

#include <gmock/gmock.h>

#include "headless/script.h"
#include "host/application.h"
#include "host/bitmap.h"
#include "projector/slides/slide_material.h"
#include "shader/test_pattern_parameters.h"
#include "shader/test_pattern_shader.h"
#include "shell/projector_prefs.h"
#include "shell/texture_ramdisk.h"
#include "small_objects/small_objects.h"
#include "stage.h"

namespace halvo {
namespace {

constexpr std::int32_t kExternalRenderer = 1036219;

class GoboTest : public testing::Test {
 protected:
  GoboTest() {
    RegisterTestPatternShader();
    RegisterOpenBox();
    EditPrefs([](host::Container& prefs) { prefs.Set(pref::kLuminousSlides, 0.0); });
    host::SetActiveDocument(&document_);
    document_.ActiveRenderSettings().Data().Set(host::param::kRenderEngine, kExternalRenderer);
    script_.Advance(10000);
  }
  ~GoboTest() override {
    // The document is a member and about to be destroyed, so the application must let go of it
    // first.
    host::SetActiveDocument(nullptr);
    EditPrefs([](host::Container& prefs) { prefs.Set(pref::kLuminousSlides, 1.0); });
    ReleaseTextureRamDisk();
  }

  host::Location TextureOf(const host::Object& projector, const host::BuildHelp* help = nullptr) {
    document_.Evaluate(true, true, help);
    for (host::Object* part = projector.Cache()->FirstChild(); part; part = part->Next()) {
      if (part->Type() != host::type::kRendererLight) continue;
      return host::AsFileName(part->Data().GetContainer(11001).Get(1000));
    }
    return {};
  }
  static int EdgeOf(const host::Location& file) {
    const auto picture = host::Bitmap::Load(file);
    return picture ? picture->Width() : 0;
  }

  host::Script script_;
  Stage stage_;
  host::Document document_;
};

TEST_F(GoboTest, IsSmallWhileTheUserEditsAndFullAfterAPause) {
  ProjectorOnStage projector(document_);
  const host::Location first = TextureOf(*projector);
  const int full = EdgeOf(first);
  ASSERT_GT(full, 1024);

  projector.Edit(param::kShiftV, 0.2);
  const host::Location hurried = TextureOf(*projector);
  EXPECT_EQ(EdgeOf(hurried), full / 4);
  EXPECT_EQ(host::KindOf(first), host::ItemKind::kNone) << "its place was taken";

  script_.Advance(300);
  // This edit restarts the wait: at 600 after the first edit but only 300 after this one the
  // picture is still small, and at 600 after this one it is full.
  projector.Edit(param::kShiftV, 0.1);
  script_.Advance(300);
  EXPECT_EQ(EdgeOf(TextureOf(*projector)), full / 4) << "the pause begins anew";
  script_.Advance(300);
  EXPECT_EQ(EdgeOf(TextureOf(*projector)), full);
}

TEST_F(GoboTest, RendersShareWhatIsAlike) {
  const ProjectorOnStage projector(document_);
  const host::BuildHelp render{.flags = host::BuildHelp::kInternalRender};
  const host::Location first = TextureOf(*projector, &render);
  EXPECT_EQ(first.extension(), ".png");
  // Marked as changed but with the same content, the projector gives the same file; a new name on
  // the card gives another.
  projector->MarkChanged(host::change::kData);
  EXPECT_EQ(TextureOf(*projector, &render), first);
  FindTestPatternShader(*projector, &document_)->SetParameter(card_param::kName, "Another");
  EXPECT_NE(TextureOf(*projector, &render), first);
}

TEST_F(GoboTest, OtherEnginesNeedNone) {
  document_.ActiveRenderSettings().Data().Set(host::param::kRenderEngine, 0);
  const ProjectorOnStage projector(document_);
  EXPECT_TRUE(TextureOf(*projector).empty());
}

}  // namespace
}  // namespace halvo
