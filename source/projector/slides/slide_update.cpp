/*
 * Brings a projector's slide material, and the test card shader in it, in step with the
 * projector's data. Parameters are written through Changes, which compares first, so the host
 * hears of an update only where something differed. ApplySlideData does the whole job: it gets the
 * material, has ApplySlideSource set the channels and link the shader to be seen, then fills in
 * the card. The other entry points end in that function, except the one for image settings, which
 * goes to ApplySlideSource alone.
 */
#include "projector/slides/slide_update.h"

#include <algorithm>
#include <cmath>

#include "host/main_loop.h"
#include "projector/slides/slide_material.h"
#include "projector/state/beam_colour.h"
#include "rules/projector/parameters.h"
#include "rules/projector/picture_matrix.h"
#include "rules/test_card/canvas_layout.h"
#include "scene/convert.h"
#include "scene/manager_state.h"
#include "scene/materials/module_materials.h"
#include "scene/projector_name.h"
#include "scene/projector_values.h"
#include "scene/rig_search.h"
#include "shader/test_pattern_parameters.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

// A card with a lower number goes through MigrateLayout, and makes ApplyTestPatternLink refresh
// the slide.
constexpr std::int32_t kPresentLayout = 2;

// Only what rounding tells apart counts as the same.
bool IsSame(double a, double b) {
  return std::abs(a - b) <= 1e-6;
}

// Writes parameters that have another value, and remembers whether there was one.
class Changes {
 public:
  explicit Changes(host::Node& node) : node_(node) {}

  void Set(std::int32_t id, const host::Value& value) {
    if (node_.Data().Get(id) == value) return;
    node_.SetParameter(id, value);
    any_ = true;
  }
  // The Has test gets a missing parameter written even if GetReal's fallback happens to equal the
  // value.
  void SetReal(std::int32_t id, double value) {
    if (node_.Data().Has(id) && IsSame(node_.Data().GetReal(id), value)) return;
    Set(id, value);
  }
  // For changes that don't go through SetParameter, such as a switched channel.
  void Add() { any_ = true; }
  bool Any() const { return any_; }

 private:
  host::Node& node_;
  bool any_ = false;
};

void TellHost(host::Material& slide, host::Shader* shader = nullptr) {
  if (shader) shader->Send(host::message::kUpdate);
  slide.Send(host::message::kUpdate);
  slide.Update();
}

// Cards of the first layout had their texts elsewhere. What the user has moved stays.
void MigrateLayout(host::Shader& shader, Changes& card) {
  using namespace card_param;
  const host::Container& data = shader.Data();
  if (data.GetInt(kLayout) >= kPresentLayout) return;
  // The old default doubles as the fallback, so a value that was never stored counts as untouched.
  const auto is_untouched = [&](std::int32_t id, double before) {
    return IsSame(data.GetReal(id, before), before);
  };
  const auto renew = [&](std::initializer_list<std::int32_t> ids) {
    for (const std::int32_t id : ids) card.Set(id, TestPatternDefaults().Get(id));
  };
  if (data.Has(kOldNameHeight)) {
    const bool name_untouched = is_untouched(kNameX, 0.08) && is_untouched(kNameY, 0.04);
    if (name_untouched) renew({kNameX, kNameY});
    // The old height is converted if the user changed the place or the height. An old 0.12 on 1920
    // x 1080 pixels becomes 0.12 * 0.63 * 1920 / 1080 = 0.1344; an old 1.0 would give 1.12 and is
    // capped at 1.
    if (!name_untouched || !is_untouched(kOldNameHeight, 0.12)) {
      // At least 1, so that the division below can't be by zero.
      const double width = std::max(data.GetInt(kWidth, 1920), 1),
                   height = std::max(data.GetInt(kHeight, 1080), 1);
      card.Set(kNameHeight, std::min(data.GetReal(kOldNameHeight) * 0.63 * width / height, 1.0));
    }
  }
  // Place and size go together: if one of the three was changed, all three stay.
  if (is_untouched(kLensX, 0.96) && is_untouched(kLensY, 0.06) && is_untouched(kLensSize, 0.05)) {
    renew({kLensX, kLensY, kLensSize});
  }
  // The old name height remains in the card, so this number is what keeps the next call from
  // converting it again.
  card.Set(kLayout, kPresentLayout);
}

void DescribeProjector(ConstProjector projector, Changes& card) {
  const host::Container& data = projector->Data();
  const ProjectorParameters p = ReadParameters(data);
  const ResolvedModel model = projector.Model();
  const ProjectorSpec* spec = FoundSpec(p, model.spec.get());
  const PictureMatrix matrix = PictureMatrixOf(p, model.spec.get());
  // With the drive on, a matrix of 1920 x 1080 is described as 3840 x 2160 with a pixel scale of
  // 2.
  const std::int32_t factor =
      spec && spec->has_quad_pixel_drive && data.GetBool(param::kQuadPixelDrive) ? 2 : 1;
  const AutoNameParts name = AutoNamePartsOfObject(*projector);

  card.Set(card_param::kName, projector->Name());
  card.Set(card_param::kModel, TextUnlessContained(projector->Name(), name.model));
  card.Set(card_param::kLens, name.lens);
  card.Set(card_param::kWidth, matrix.h * factor);
  card.Set(card_param::kHeight, matrix.v * factor);
  // 0 stands for a ratio that isn't known, as when no spec was found.
  card.Set(card_param::kRatioWidth, spec ? std::max(spec->image_ratio_h, 0) : 0);
  card.Set(card_param::kRatioHeight, spec ? std::max(spec->image_ratio_v, 0) : 0);
  card.Set(card_param::kPixelScale, factor);
  card.Set(card_param::kBackground, ToHost(ColourOf(data)));
}

void ApplyCardPreferences(Changes& card) {
  card.Set(kFirstCardPicture + card_slot::kContent, host::FileName{PatternFile()});
  card.Set(kFirstCardPicture + card_slot::kSize, PatternPictureSize());
  card.Set(card_param::kTextScale, PatternNameSize());
}

// Callers pass the opposite of luminous to get the slot that has to be empty.
std::int32_t ShaderSlot(bool luminous) {
  return luminous ? host::param::kMaterialLuminanceShader : host::param::kMaterialTransparencyShader;
}

void ApplySlideMaterialChannels(host::Material& slide, bool luminous, double intensity) {
  if (slide.Type() != host::type::kStandardMaterial) return;
  Changes changes(slide);
  // The shader moves along to where it is seen.
  const host::Value moved = slide.Data().Get(ShaderSlot(!luminous));
  // The old slot is emptied even when the new one already has a working shader and the link isn't
  // carried over. Otherwise the slide would keep a shader in both slots.
  if (host::AsLink(moved).Resolve(slide.GetDocument())) {
    if (!slide.Data().GetLink(ShaderSlot(luminous)).Resolve(slide.GetDocument())) {
      changes.Set(ShaderSlot(luminous), moved);
    }
    changes.Set(ShaderSlot(!luminous), host::Link());
  }
  // Switching a channel is no parameter write, so it has to be reported to changes by hand.
  const auto switch_channel = [&](std::int32_t channel, bool on) {
    if (slide.IsChannelOn(channel) == on) return;
    slide.SetChannel(channel, on);
    changes.Add();
  };
  switch_channel(host::material_channel::kColour, false);
  switch_channel(host::material_channel::kReflection, false);
  switch_channel(host::material_channel::kTransparency, !luminous);
  switch_channel(host::material_channel::kLuminance, luminous);
  // A slide that isn't luminous keeps these values; its luminance channel is off.
  if (luminous) {
    constexpr std::int32_t kMultiplied = 3;
    changes.Set(material_param::kPreviewSize, 11);
    changes.Set(material_param::kLuminanceMixMode, kMultiplied);
    changes.Set(host::param::kMaterialLuminance, host::Vector(1));
    changes.SetReal(material_param::kLuminanceMix, 1);
    changes.SetReal(material_param::kLuminanceBrightness, intensity);
  }
  if (changes.Any()) TellHost(slide);
}

// The host's own shader of a type, made when the slide has none yet.
host::Shader* OwnShader(host::Material& slide, std::int32_t type, const char* name) {
  if (host::Shader* shader = FindShader(slide, type)) return shader;
  auto shader = host::NewShader(type);
  if (!shader) return nullptr;
  shader->SetName(name);
  // The material takes ownership; the pointer returned is for use only.
  return slide.InsertShader(std::move(shader));
}

// Chooses between three sources: a colour shader, a bitmap shader for the slide file, or the test
// card. Channels come first, because that step may carry an old link into the slot that is then
// overwritten here. Shaders that are no longer linked stay in the material with their settings.
void ApplySlideSource(const host::Object& projector, host::Material& slide) {
  const bool luminous = SlidesAreLuminousFor(projector);
  ApplySlideMaterialChannels(slide, luminous, SlideIntensity(projector));

  const ProjectorManagerState manager = ReadProjectorManagerState(projector);
  const std::string picture = projector.Data().GetFileName(param::kSlideFile);
  host::Shader* shader = nullptr;
  bool changed = false;
  // Leaves shader null when none could be made, which ends the function before anything is linked.
  const auto fill = [&](std::int32_t type, const char* name, const host::Value& value, bool is_colour) {
    shader = OwnShader(slide, type, name);
    if (!shader) return;
    Changes changes(*shader);
    changes.Set(host::param::kShaderValue, value);
    if (is_colour) changes.SetReal(host::param::kShaderBrightness, 1);
    changed = changes.Any();
  };
  // Without its slide, a projector with a light of its own throws plain white.
  const bool plain = luminous && !projector.Data().GetBool(param::kSlideOn, true);
  // White wins over the manager's flat colour. A slide that is switched off has this effect only
  // for luminous slides; for others the manager and the file decide.
  if (plain || !manager.projects_slide) {
    fill(host::type::kColourShader, "Slide colour", plain ? host::Vector(1) : manager.flat_colour, true);
  } else if (!picture.empty()) {
    fill(host::type::kBitmapShader, "Slide image", host::FileName{picture}, false);
  } else {
    // The card is only looked up here, not made. Without one, the present link stays.
    shader = FindShader(slide, kTestPatternType);
  }
  if (!shader) return;

  Changes changes(slide);
  changes.Set(ShaderSlot(luminous), host::Link(shader));
  // Either may have changed alone: a new file name alters just the shader, a switch from picture
  // to card just the link.
  if (changed || changes.Any()) TellHost(slide, shader);
}

}  // namespace

// Does nothing when there is no document to be found. The order matters: the material must exist
// before its source is set, and the source is settled before the card, which is looked up on its
// own.
void ApplySlideData(Projector projector, host::Document* document) {
  if (!document) document = projector->GetDocument();
  if (!document || !host::IsMainThread()) return;
  host::Material* slide = BuildSlideMaterials(*projector, document);
  if (!slide) return;
  if (slide->Name() != SlideMaterialName(*projector)) slide->SetName(SlideMaterialName(*projector));
  ApplySlideSource(*projector, *slide);

  // The card is filled in even while a picture or flat colour is shown, so it is right as soon as
  // it is linked again.
  host::Shader* shader = FindShader(*slide, kTestPatternType);
  if (!shader) return;
  Changes card(*shader);
  // Goes before DescribeProjector, which overwrites the width and height that the old name height
  // is converted with.
  MigrateLayout(*shader, card);
  DescribeProjector(projector, card);
  ApplyCardPreferences(card);
  if (card.Any()) TellHost(*slide, shader);
}

void RecordNewSlide(host::Object& object) {
  const auto projector = AsProjector(object);
  host::Document* document = object.GetDocument();
  if (!projector || !document) return;
  // Compared with the count afterwards to tell a slide that was made from one that was found. Only
  // a new one may enter the undo step as a new object.
  const std::size_t before = document->MaterialCount();
  ApplySlideData(*projector, document);
  host::Material* slide = LinkedSlide(object, document);
  // The projector may also have taken one that was there.
  if (slide && document->MaterialCount() > before) document->AddUndo(host::UndoType::kNewObject, *slide);
}

void ApplyTestPatternLink(host::Object& projector) {
  ProjectorState* state = StateOf(projector);
  const host::Material* slide = state ? LinkedSlide(projector, projector.GetDocument()) : nullptr;
  const host::Shader* shader = slide ? FindShader(*slide, kTestPatternType) : nullptr;
  if (!shader) return;
  const host::Container& card = shader->Data();
  // Only layout and name are compared, so a change of lens or colour alone doesn't lead to an
  // update here. ApplySlideData sets both, which makes the next call end at this test.
  const bool is_current = card.GetInt(card_param::kLayout) >= kPresentLayout &&
                          card.GetText(card_param::kName) == projector.Name();
  if (!is_current) ApplySlideData({*state, projector});
}

void CopySlideImageSettings(host::Object& projector) {
  if (!StateOf(projector) || !host::IsMainThread()) return;
  // A projector without a linked slide gets none here, and the texts of the card aren't touched.
  if (host::Material* slide = LinkedSlide(projector, projector.GetDocument()))
    ApplySlideSource(projector, *slide);
}

void ReapplySlidesEverywhere(host::Document* document) {
  if (!document || !host::IsMainThread()) return;
  for (host::Object* projector : CollectProjectorsUnder(document->FirstObject())) {
    // Objects that give no projector are passed over.
    if (const auto each = AsProjector(*projector)) ApplySlideData(*each, document);
  }
}

}  // namespace halvo
