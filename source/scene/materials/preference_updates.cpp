/*
 * Brings the preferences into a document that is already open. Materials are recognised by the
 * mark in their containers and get the preferred luminance, with an update where a value really
 * changed; projectors are just marked as changed. Both walks need the main thread.
 */
#include "scene/materials/preference_updates.h"

#include <cmath>

#include "host/main_loop.h"
#include "scene/materials/module_materials.h"
#include "scene/rig_search.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

// Whether the parameter had another value. What only rounding tells apart counts as the same.
bool SetWhenDifferent(host::Material& material, std::int32_t id, double value) {
  // A stored 0.5 and a wanted 0.5000004 count as the same, so walking through the document again
  // causes no needless updates.
  if (std::abs(host::AsReal(material.GetParameter(id)) - value) < 1e-6) return false;
  material.SetParameter(id, value);
  return true;
}

bool ApplyPrefs(host::Material& material) {
  switch (material.Data().GetInt(kMaterialMark)) {
    case material_mark::kOther:
      return SetWhenDifferent(material, material_param::kLuminanceBrightness, MaterialBrightness());
    case material_mark::kBody: {
      bool changed = SetWhenDifferent(material, material_param::kLuminanceBrightness, 0);
      if (host::AsInt(material.GetParameter(material_param::kLuminanceMixMode)) != 1) {
        changed = material.SetParameter(material_param::kLuminanceMixMode, 1);
      }
      // The call stands left of the || so that the mix is written even when something before it
      // has changed.
      return SetWhenDifferent(material, material_param::kLuminanceMix, MaterialMix()) || changed;
    }
    // A lit lens ends here as well and keeps its luminance.
    default:
      return false;
  }
}

}  // namespace

void ApplyPrefsToModuleMaterials(host::Document* document) {
  if (!document || !host::IsMainThread()) return;
  for (host::Material* material = document->FirstMaterial(); material; material = material->Next()) {
    if (ApplyPrefs(*material)) material->Update();
  }
}

void RefreshAllProjectorsCache(host::Document* document) {
  if (!document || !host::IsMainThread()) return;
  for (host::Object* projector : CollectProjectorsUnder(document->FirstObject())) {
    projector->MarkChanged(host::change::kData | host::change::kDescription);
  }
}

}  // namespace halvo
