#include <gtest/gtest.h>

#include "host/application.h"
#include "projector/slides/slide_material.h"
#include "projector/stage.h"
#include "scene/materials/module_materials.h"
#include "shader/test_pattern_parameters.h"
#include "shader/test_pattern_shader.h"
#include "shell/projector_prefs.h"
#include "windows/preferences/projector_prefs_page.h"

namespace halvo {
namespace {

class PreferenceUpdates : public testing::Test {
 protected:
  PreferenceUpdates() {
    host::SetWorldContainer(kPrefsPage, host::Container());
    RegisterProjectorPrefs();
    page_ = host::FindRegistration(host::PluginKind::kPreferencesPage, kPrefsPage)->create();
    host::SetActiveDocument(&document_);
  }
  ~PreferenceUpdates() override {
    host::SetActiveDocument(nullptr);
    host::SetWorldContainer(kPrefsPage, host::Container());
  }

  void Choose(std::int32_t pref, const host::Value& value) { page_->SetParameter(node_, pref, value); }

  const host::Material& AddMaterial(std::int32_t mark) {
    host::Material* material = document_.InsertMaterial(host::NewMaterial());
    material->Data().Set(kMaterialMark, mark);
    return *material;
  }

  Stage stage_;
  host::Document document_;
  host::Document node_;  // stands in for the page's node, which the page doesn't look at
  std::unique_ptr<host::NodePlugin> page_;
};

double Real(const host::Material& material, std::int32_t id) {
  return material.Data().GetReal(id);
}

TEST_F(PreferenceUpdates, ReachTheMaterialsThatTheModuleMade) {
  const host::Material& own = AddMaterial(0);
  const host::Material& body = AddMaterial(material_mark::kBody);
  const host::Material& other = AddMaterial(material_mark::kOther);
  Choose(pref::kMaterialMix, 0.6);
  Choose(pref::kMaterialBrightness, 0.4);
  EXPECT_EQ(Real(body, material_param::kLuminanceMix), 0.6);
  EXPECT_EQ(body.Data().GetInt(material_param::kLuminanceMixMode), 1);
  EXPECT_EQ(Real(body, material_param::kLuminanceBrightness), 0);
  EXPECT_EQ(Real(other, material_param::kLuminanceBrightness), 0.4);
  EXPECT_FALSE(own.Data().Has(material_param::kLuminanceBrightness));

  const std::uint32_t before = other.ChangeCount(host::change::kData);
  Choose(pref::kMaterialMix, 0.5);
  EXPECT_EQ(other.ChangeCount(host::change::kData), before);
}

TEST_F(PreferenceUpdates, OfTheLightLossHaveEveryProjectorBuildAgain) {
  const ProjectorOnStage projector(document_, kHelio16);
  ASSERT_FALSE(projector->IsChanged(host::change::kData));
  Choose(pref::kBeamRamp, false);
  EXPECT_FALSE(projector->IsChanged(host::change::kData));
  Choose(pref::kLensLightLoss, true);
  EXPECT_TRUE(projector->IsChanged(host::change::kData));
}

TEST_F(PreferenceUpdates, OfTestCardsReachEveryProjector) {
  RegisterTestPatternShader();
  const ProjectorOnStage left(document_), right(document_);
  Choose(pref::kPatternFile, host::FileName{"logo.png"});
  Choose(pref::kPatternPictureSize, 0.3);
  Choose(pref::kPatternNameSize, 0.5);
  for (const host::Object* projector : {&*left, &*right}) {
    const host::Container& card = FindShader(*LinkedSlide(*projector, &document_), kTestPatternType)->Data();
    EXPECT_EQ(card.GetFileName(kFirstCardPicture + card_slot::kContent), "logo.png");
    EXPECT_EQ(card.GetReal(kFirstCardPicture + card_slot::kSize), 0.3);
    EXPECT_EQ(card.GetReal(card_param::kTextScale), 0.5);
  }
}

TEST_F(PreferenceUpdates, SwitchBetweenLightsAndCamerasAtOnce) {
  RegisterTestPatternShader();
  const ProjectorOnStage projector(document_);
  Choose(pref::kLuminousSlides, false);
  EXPECT_TRUE(FindTestPatternShader(*projector, &document_));
  document_.Evaluate();
  const auto has_light = [&] {
    const host::Object* part = projector->Cache()->FirstChild();
    while (part && part->Type() != host::type::kLight) part = part->Next();
    return part != nullptr;
  };
  EXPECT_TRUE(has_light());
  Choose(pref::kLuminousSlides, true);
  document_.Evaluate();
  EXPECT_FALSE(has_light());
}

}  // namespace
}  // namespace halvo
