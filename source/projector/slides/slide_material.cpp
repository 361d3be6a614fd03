/*
 * Finds, adopts, copies or makes the slide material of a projector and keeps the two linked.
 * BuildSlideMaterials decides by the links: a slide is the projector's own only if its owner link
 * leads back to that projector. Off the main thread it changes nothing and returns a slide only if
 * one can be had without making or linking it.
 */
#include "projector/slides/slide_material.h"

#include "host/main_loop.h"
#include "rules/projector/parameters.h"
#include "scene/materials/module_materials.h"
#include "shader/test_pattern_parameters.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

bool IsTemplate(const host::Material& material) {
  return material.Name() == "Diapositive_Matrice_Standard" || material.Name() == "Diapositive_Matrice_RS";
}

const host::Node* OwnerOf(const host::Material& material, const host::Document& document) {
  return material.Data().GetLink(kMaterialOwner).Resolve(&document);
}

host::Material* FindFreeTemplate(const host::Document& document) {
  for (host::Material* material = document.FirstMaterial(); material; material = material->Next()) {
    // A template whose owner no longer resolves counts as free again.
    if (IsTemplate(*material) && !OwnerOf(*material, document)) return material;
  }
  return nullptr;
}

std::unique_ptr<host::Material> NewSlideMaterial(const host::Object& projector) {
  auto material = host::NewMaterial();
  if (!material) return nullptr;
  const bool luminous = SlidesAreLuminous();
  material->SetName(SlideMaterialName(projector));
  material->SetParameter(material_param::kPreviewSize, 12);
  material->SetChannel(host::material_channel::kColour, false);
  material->SetChannel(host::material_channel::kReflection, false);
  // Just one of these two channels is on, and the test pattern is linked into that same one below.
  material->SetChannel(host::material_channel::kTransparency, !luminous);
  material->SetChannel(host::material_channel::kLuminance, luminous);
  material->SetParameter(host::param::kMaterialTransparency, host::Vector(1));
  material->SetParameter(material_param::kTransparencyBrightness, 1.0);
  material->SetParameter(material_param::kRefraction, 1.0);
  material->SetParameter(material_param::kTransparencyMode, 3);
  LinkShader(*material,
             luminous ? host::param::kMaterialLuminanceShader : host::param::kMaterialTransparencyShader,
             host::NewShader(kTestPatternType));
  material->Update();
  material->SetNodeBit(host::node_bit::kInternalNode);
  return material;
}

}  // namespace

bool SlidesAreLuminousFor(const host::Object& projector) {
  // A projector with kKeepLight set is left out, even when slides in general are luminous.
  return SlidesAreLuminous() && !projector.Data().GetBool(param::kKeepLight);
}

std::string SlideMaterialName(const host::Object& projector) {
  return "Diapositive_" + projector.Name();
}

// Both links are needed: BuildSlideMaterials reaches the slide through the projector's link and
// recognises it as its own through the material's.
void LinkMaterialToProjector(host::Object& projector, host::Material& material) {
  material.Data().Set(kMaterialOwner, host::Link(&projector));
  projector.Data().Set(param::kSlideMaterial, host::Link(&material));
}

host::Material* LinkedSlide(const host::Object& projector, const host::Document* document) {
  return projector.Data().GetLink(param::kSlideMaterial).ResolveAs<host::Material>(document);
}

host::Material* BuildSlideMaterials(host::Object& projector, host::Document* document) {
  if (!document) return nullptr;
  const bool may_change = host::IsMainThread();

  std::unique_ptr<host::Material> fresh;
  host::Material* slide = LinkedSlide(projector, document);
  const host::Node* owner = slide ? OwnerOf(*slide, *document) : nullptr;
  if (owner == &projector) return slide;
  // The slide belongs to something else. If B was copied from A, B still links A's slide, whose
  // owner is A, so B gets a copy and later edits stay apart.
  if (owner) {
    if (may_change) fresh = host::CopyOf(*slide);
    if (fresh) fresh->SetNodeBit(host::node_bit::kInternalNode);
  } else {
    // A linked slide without a living owner is adopted as it stands. Only a projector with no
    // slide at all looks for a template.
    if (!slide) slide = FindFreeTemplate(*document);
    if (slide) {
      // Off the main thread the slide is returned unlinked, so a later call on the main thread
      // still has to adopt it.
      if (may_change) LinkMaterialToProjector(projector, *slide);
      return slide;
    }
    if (may_change) fresh = NewSlideMaterial(projector);
  }
  if (!fresh) return nullptr;
  slide = document->InsertMaterial(std::move(fresh));
  // Gives a copy its new owner and turns the projector's link away from the slide it was copied
  // from.
  LinkMaterialToProjector(projector, *slide);
  return slide;
}

host::Shader* FindShader(const host::Material& material, std::int32_t type) {
  host::Shader* shader = material.FirstShader();
  while (shader && shader->Type() != type) shader = shader->Next();
  return shader;
}

host::Shader* FindTestPatternShader(const host::Object& projector, const host::Document* document) {
  host::Node* slide = projector.Data().GetLink(param::kSlideMaterial).Resolve(document);
  if (!slide) return nullptr;
  auto* shader = host::AsLink(slide->GetParameter(host::param::kMaterialTransparencyShader))
                     .ResolveAs<host::Shader>(document);
  // Another kind of shader may sit in the transparency channel, so the type is checked before it
  // is returned.
  return shader && shader->Type() == kTestPatternType ? shader : nullptr;
}

}  // namespace halvo
