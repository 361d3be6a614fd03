/*
 * Turns a catalogue pick into a named projector object in a document. The choice is written to the
 * new object before it is inserted, so the later steps find it in place. Insertion, update,
 * evaluation and aiming then follow in that order, since each relies on the one before.
 */
#include "windows/catalog/add_projector.h"

#include <limits>

#include "host/application.h"
#include "projector/handles/manager_services.h"
#include "projector/slides/projector_materials.h"
#include "projector/slides/slide_update.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/model/auto_name.h"
#include "rules/projector/parameters.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

void WriteChoice(host::Container& data, const std::string& name, const PickedProjector& pick) {
  data.Set(param::kSource, int32_t{0});
  data.Set(param::kProjectionBase, int32_t{1});
  data.Set(param::kBrandFilter, pick.brand_id);
  data.Set(param::kProjectorId, pick.projector_id);
  // A lens or throw ratio of 0 is not written, which leaves the object's own value in force.
  if (pick.lens_id > 0) data.Set(param::kLensId, pick.lens_id);
  if (pick.throw_ratio > 0) data.Set(param::kThrowRatio, pick.throw_ratio);
  data.Set(param::kVisibilityMask, std::numeric_limits<int32_t>::max());
  data.Set(param::kAutoName, name);
}

}  // namespace

std::string ComposeProjectorObjectName(const PickedProjector& pick) {
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  // Without a catalogue, or when it yields no name, the name becomes "Projector".
  const std::string name =
      catalogue ? JoinAutoName(ComposeAutoName(*catalogue, pick.projector_id, pick.lens_id)) : "";
  return name.empty() ? "Projector" : name;
}

host::Object* CreateProjectorInDocument(host::Document& document, const std::string& name,
                                        const PickedProjector& pick) {
  auto created = host::NewObject(kCustomProjectorType);
  if (!created) return nullptr;
  created->SetName(name);
  WriteChoice(created->Data(), name, pick);

  // Insertion and the record of the new slide share one undo block, so a single undo takes back
  // both.
  document.StartUndo();
  host::Object* projector = InsertSelected(document, std::move(created));
  RecordNewSlide(*projector);
  document.EndUndo();
  UpdateProjectorNode(*projector);

  // The rig has to stand before it can be aimed.
  document.Evaluate();
  ResolveAimMode6(*projector);
  host::PostChangeEvent();
  return projector;
}

}  // namespace halvo
