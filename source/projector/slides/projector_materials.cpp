/*
 * Makes the materials that projectors wear and removes those that are no longer needed.
 * RefreshProjectorMaterials sees to the slide, then to the casing and lens of a custom projector
 * or the catalogue materials of a model. Shared materials are found by name, while a lit lens
 * belongs to one projector and is linked both ways. An edited custom casing is redrawn later, by a
 * timer that compares the stored record with the current parameters. PurgeUnusedModuleMaterials
 * derives the needed names from the same lists that the making uses, so the two must stay in step.
 */
#include "projector/slides/projector_materials.h"

#include <array>
#include <unordered_set>

#include "host/application.h"
#include "host/main_loop.h"
#include "projector/slides/slide_material.h"
#include "projector/slides/slide_update.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/resolution.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/materials/casing_material.h"
#include "scene/materials/module_materials.h"
#include "scene/projector_builder_fields.h"
#include "scene/projector_values.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

constexpr Vector3D kWhite{1, 1, 1};

// The lit lens has the colour of the projector's light, so each projector has its own.
void EnsureLensOnMaterial(host::Object& projector, host::Document& document, quern::RowId id) {
  host::Material* lens = LinkedLensOnMaterial(projector);
  // Only the first call makes the lens, as a copy of the shared material. Its own mark and owner
  // link let the purge judge it by its projector and not by its name.
  if (!lens) {
    const host::Material* common = MakeProjectorMaterial(&document, id, material_mark::kOther, kWhite);
    auto own = common ? host::CopyOf(*common) : nullptr;
    if (!own) return;
    own->Data().Set(kMaterialMark, material_mark::kLensOn);
    own->Data().Set(kMaterialOwner, host::Link(&projector));
    // The links to the shaders go together with the shaders themselves, which leaves the plain
    // colours set below.
    own->Data().Remove(host::param::kMaterialColourShader);
    own->Data().Remove(host::param::kMaterialLuminanceShader);
    while (host::Shader* shader = own->FirstShader()) own->RemoveShader(shader);
    lens = document.InsertMaterial(std::move(own));
    projector.Data().Set(param::kLensOnMaterial, host::Link(lens));
  }

  bool changed = false;
  const auto set = [&](std::int32_t parameter, const host::Value& value) {
    // Compared first, so that a refresh with nothing new leaves the material alone.
    if (lens->Data().Get(parameter) != value) changed = lens->SetParameter(parameter, value);
  };
  const host::Vector colour = ToHost(ColourOf(projector.Data()));
  set(host::param::kMaterialColour, colour);
  set(host::param::kMaterialLuminance, colour);
  set(material_param::kLuminanceBrightness, 1.0);
  const std::string name = "LensOn_" + projector.Name();
  if (lens->Name() != name) {
    lens->SetName(name);
    changed = true;
  }
  if (changed) lens->Update();
}

std::array<quern::RowId, 3> CustomLensMaterials(const quern::ProjectorDatabase& catalogue) {
  const quern::LensMaterials unlit = LensMaterialIds(catalogue, false);
  // The body comes from the unlit set alone; only the glass is needed in both states.
  return {unlit.body, unlit.glass, LensMaterialIds(catalogue, true).glass};
}

void MakeCustomMaterials(Projector projector, host::Document& document) {
  host::Container& data = projector->Data();
  const CasingTextureParams now = CustomBodyRecord(ReadParameters(data), ColourOf(data));
  const auto stored = ReadStoredBodyRecord(data);
  if (!stored) StoreBodyRecord(data, now);
  // A stored record wins over the current one, so the casing stays as it was last drawn while the
  // user edits, and the timer brings it up to date. Without a record, the current one is stored
  // and drawn at once.
  MakeCasingMaterial(&document, stored.value_or(now));
  if (stored && !BodyRecordsMatch(*stored, now)) ScheduleViewUpdate(projector);

  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  if (!catalogue) return;
  for (const quern::RowId id : CustomLensMaterials(*catalogue)) {
    MakeProjectorMaterial(&document, id, material_mark::kOther, kWhite);
  }
  const quern::RowId lit = LensMaterialIds(*catalogue, true).glass;
  // When lit and unlit glass share one id, the projector gets no lens material of its own.
  if (lit != LensMaterialIds(*catalogue, false).glass) EnsureLensOnMaterial(*projector, document, lit);
}

// A material of the catalogue as one projector wears it.
struct WornMaterial {
  quern::RowId id;
  std::int32_t mark = material_mark::kOther;
  Vector3D colour = kWhite;
};

std::vector<WornMaterial> MaterialsOf(const ProjectorSpec& spec) {
  std::vector<WornMaterial> worn{{spec.body_material_id, material_mark::kBody, spec.tint},
                                 {spec.lens_material_id}};
  for (const auto* slots : {&spec.body_slots, &spec.lens_slots}) {
    for (const quern::SlotFaceGroup& slot : *slots) {
      worn.push_back({slot.id_pbr_material_rest});
      worn.push_back({slot.id_pbr_material_on});
    }
  }
  if (spec.has_db_frame) worn.push_back({spec.db_frame_material_id});
  for (const SpecAccessory& cap : spec.caps)
    worn.push_back({cap.material_id, material_mark::kOther, spec.tint});
  if (spec.has_chosen_accessory) {
    worn.push_back({spec.chosen_accessory.material_id, material_mark::kOther, spec.tint});
  }
  return worn;
}

void MakeModelMaterials(const ProjectorSpec& spec, host::Object& projector, host::Document& document) {
  for (const WornMaterial& material : MaterialsOf(spec)) {
    MakeProjectorMaterial(&document, material.id, material.mark, material.colour);
  }
  for (const quern::SlotFaceGroup& slot : spec.lens_slots) {
    // A projector has one lit lens material, so the first slot with a lit id decides and the rest
    // are not looked at. Ids of 0 or less count as none.
    if (slot.id_pbr_material_on > 0)
      return EnsureLensOnMaterial(projector, document, slot.id_pbr_material_on);
  }
}

// Runs when the timer fires, so it reads everything afresh. If the projector is no longer custom,
// or was edited back to the stored record, nothing happens.
void UpdateCasingRecord(host::Object& projector) {
  host::Container& data = projector.Data();
  const ProjectorParameters p = ReadParameters(data);
  if (!IsCustom(p)) return;
  const CasingTextureParams now = CustomBodyRecord(p, ColourOf(data));
  const auto stored = ReadStoredBodyRecord(data);
  if (stored && BodyRecordsMatch(*stored, now)) return;
  if (!MakeCasingMaterial(projector.GetDocument(), now)) return;
  // Stored only once the material exists: after a failure the records still differ, and a later
  // update tries again.
  StoreBodyRecord(data, now);
  projector.MarkChanged(host::change::kData);
  host::RedrawViews();
  host::PostChangeEvent();
}

// Those that RefreshProjectorMaterials makes for a projector.
void AddNames(const host::Object& projector, const quern::ProjectorDatabase* catalogue,
              std::unordered_set<std::string>& names) {
  const auto add = [&](quern::RowId id, const Vector3D& colour) {
    // Without a catalogue or a matching row no name is added.
    const quern::PbrMaterialRow* row = catalogue ? FindPbrMaterial(*catalogue, id) : nullptr;
    if (row) names.insert(ColourHexSuffix(row->Label, colour));
  };
  const host::Container& data = projector.Data();
  const ProjectorParameters p = ReadParameters(data);
  if (IsCustom(p)) {
    // The stored record comes first, as in MakeCustomMaterials. That keeps the casing drawn from
    // it in use while a newer edit still waits for the timer.
    names.insert(CustomCasingName(ReadStoredBodyRecord(data).value_or(CustomBodyRecord(p, ColourOf(data)))));
    if (!catalogue) return;
    for (const quern::RowId id : CustomLensMaterials(*catalogue)) add(id, kWhite);
  } else if (const auto spec = StateOf(projector)->model.Resolve(data).spec) {
    for (const WornMaterial& material : MaterialsOf(*spec)) add(material.id, material.colour);
  }
}

std::unordered_set<std::string> NamesInUse(const host::Document& document) {
  std::unordered_set<std::string> names;
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  for (const host::Object* projector : CollectProjectorsUnder(document.FirstObject())) {
    if (StateOf(*projector)) AddNames(*projector, catalogue.get(), names);
  }
  // Casings are also needed by objects from which SpecFromProjectorBuilder can read one, so a
  // search for projectors alone would miss them.
  for (host::Object* object = document.FirstObject(); object; object = object->Next()) {
    object->ForEachOwned([&](const host::Node& node) {
      const auto* part = dynamic_cast<const host::Object*>(&node);
      const auto casing = part ? SpecFromProjectorBuilder(*part) : std::nullopt;
      if (casing) names.insert(*casing);
    });
  }
  return names;
}

// Found by its name, and worn by every projector that is alike.
bool IsShared(const host::Material& material) {
  const std::int32_t mark = material.Data().GetInt(kMaterialMark);
  return mark == material_mark::kBody || mark == material_mark::kOther;
}

// A lit lens whose projector is gone. Slides stay: the user edits them, and an undo may bring back the
// projector.
bool LacksOwner(const host::Material& material, const host::Document& document) {
  return material.Data().GetInt(kMaterialMark) == material_mark::kLensOn &&
         !material.Data().GetLink(kMaterialOwner).Resolve(&document);
}

std::unordered_set<const host::Material*> MaterialsOnTags(host::Document& document) {
  std::unordered_set<const host::Material*> worn;
  for (host::Object* object = document.FirstObject(); object; object = object->Next()) {
    object->ForEachOwned([&](host::Node& node) {
      if (const auto* tag = dynamic_cast<const host::TextureTag*>(&node)) worn.insert(tag->GetMaterial());
    });
  }
  return worn;
}

}  // namespace

bool RefreshProjectorMaterials(Projector projector, host::Document& document) {
  if (!host::IsMainThread()) return false;
  // Only a higher count leads to a rebuild. A new colour on an existing lens leaves the count as
  // it is, and the function returns false.
  const std::size_t before = document.MaterialCount();
  if (!LinkedSlide(*projector, &document)) ApplySlideData(projector, &document);
  if (IsCustom(ReadParameters(projector->Data()))) {
    MakeCustomMaterials(projector, document);
  } else if (const auto spec = projector.Model().spec; spec && spec->projector_found) {
    MakeModelMaterials(*spec, *projector, document);
  }
  if (document.MaterialCount() == before) return false;
  projector->MarkChanged(host::change::kData);
  return true;
}

void UpdateProjectorNode(host::Object& object) {
  const auto projector = AsProjector(object);
  if (!projector) return;
  // Applied even when a slide is linked, unlike in RefreshProjectorMaterials, which does it only
  // when none is.
  ApplySlideData(*projector);
  if (host::Document* document = object.GetDocument()) RefreshProjectorMaterials(*projector, *document);
}

void ScheduleViewUpdate(Projector projector) {
  const host::Document* document = projector->GetDocument();
  if (!document || !host::IsMainThread()) return;
  // Every edit starts the pause anew.
  constexpr double kPause = 0.5, kTolerance = 0.015;
  // The callback keeps the document's id and a link instead of pointers, because either may be
  // gone when the timer fires. It resolves both again and does nothing if that fails.
  projector.state.view_update =
      host::StartTimer(kPause, kTolerance, [document = document->Id(), link = host::Link(&projector.object)] {
        auto* object = link.ResolveAs<host::Object>(host::FindDocument(document));
        if (object && StateOf(*object)) UpdateCasingRecord(*object);
      });
}

bool PurgeUnusedModuleMaterials(host::Document* document) {
  if (!document || !host::IsMainThread()) return false;
  const std::unordered_set<std::string> needed = NamesInUse(*document);
  // Collected first and removed later, since removing a material during the walk would break the
  // chain that Next follows.
  std::vector<host::Material*> unused;
  for (host::Material* material = document->FirstMaterial(); material; material = material->Next()) {
    // A lit lens is judged by its owner, a shared material by its name. One with any other mark
    // passes neither test and stays.
    if (LacksOwner(*material, *document) || (IsShared(*material) && !needed.contains(material->Name()))) {
      unused.push_back(material);
    }
  }
  if (unused.empty()) return true;

  // Gathered only when there is something to remove, as it walks the whole document.
  const std::unordered_set<const host::Material*> worn = MaterialsOnTags(*document);
  bool all_removed = true;
  for (host::Material* material : unused) {
    if (worn.contains(material)) {
      // With three unused materials and one of them on a tag, two are removed and the result is
      // false.
      all_removed = false;
    } else {
      document->RemoveMaterial(material);
    }
  }
  return all_removed;
}

}  // namespace halvo
