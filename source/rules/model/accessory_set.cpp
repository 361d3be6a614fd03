/*
 * Works out what a projector carries from a frame choice and a list of chosen accessory ids. The
 * selection runs on facts alone and sorts them into frame, caps, chosen accessories and clashes; a
 * second pass then looks up limits, materials and models by the ids that the first one stored. The
 * functions at the end work on results: one filters recorded clashes by the current choices, the
 * other remembers the last projector and lens so that a change is reported once.
 */
#include "rules/model/accessory_set.h"

#include <algorithm>
#include <iterator>

#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/models.h"
#include "projectordatabase/catalogue/resolution.h"
#include "rules/meshes/mesh_data.h"

namespace halvo {
namespace {

using accessory_conflict::kCollides;

// Material and model stay at their defaults until FillAccessoryModelFacts looks them up by the id
// set here.
ResolvedAccessory Resolve(const AccessoryFacts& facts) {
  ResolvedAccessory accessory;
  accessory.accessory_id = facts.accessory_id;
  accessory.name = facts.Name();
  accessory.conflict = facts.conflict;
  return accessory;
}

// An id that is 0 or less, unknown, or that of an accessory which is no frame gives a summary with
// has_frame false.
StackFrameSummary FindFrame(const std::vector<AccessoryFacts>& facts, quern::RowId id) {
  StackFrameSummary frame;
  const auto found = std::ranges::find_if(
      facts, [&](const AccessoryFacts& a) { return a.is_frame && a.accessory_id == id; });
  if (id <= 0 || found == facts.end()) return frame;
  frame.has_frame = true;
  frame.frame_accessory_id = id;
  frame.name = found->Name();
  frame.conflict = found->conflict;
  return frame;
}

// Null unless the model has a mesh of its own.
const MeshData* FindMesh(const quern::ProjectorDatabase& catalogue, const std::string& model_name) {
  if (model_name.empty()) return nullptr;
  const MeshData* model = GetModel3D(catalogue, model_name);
  // A procedural model or one without vertices counts as no mesh, so callers may take its bounds
  // without checking for points.
  return model && !model->procedural && !model->vertices.empty() ? model : nullptr;
}

}  // namespace

AccessoryResolution ResolveAccessorySelection(const std::vector<AccessoryFacts>& facts,
                                              std::int32_t frame_choice,
                                              const std::vector<quern::RowId>& chosen_ids) {
  AccessoryResolution resolution;
  resolution.frame_choice = frame_choice;
  resolution.custom_frame = frame_choice == kCustomFrameChoice;

  // The choice itself is kept above even when no frame is found for it.
  resolution.frame = FindFrame(facts, DecodeAccessoryChoice(frame_choice));
  const StackFrameSummary& frame = resolution.frame;
  if (frame.conflict == kCollides) resolution.clashes.push_back({frame.frame_accessory_id, true, frame.name});

  for (const AccessoryFacts& accessory : facts) {
    // A cap that collides is left out without a clash, as nobody chose it; one that is merely
    // shadowed stays.
    if (accessory.is_frame || !IsLensCap(accessory.type_name) || accessory.conflict == kCollides) continue;
    resolution.caps.push_back(Resolve(accessory));
  }

  // The order of the ids is kept, and repeated, unknown, frame and cap ids are skipped. With
  // accessories 7 and 9 in the facts, {9, 7, 9, 0} gives 9, 7.
  for (const quern::RowId id : chosen_ids) {
    const auto taken = std::ranges::find(resolution.chosen, id, &ResolvedAccessory::accessory_id);
    const auto accessory = std::ranges::find_if(facts, [&](const AccessoryFacts& a) {
      return a.accessory_id == id && !a.is_frame && !IsLensCap(a.type_name);
    });
    if (id <= 0 || taken != resolution.chosen.end() || accessory == facts.end()) continue;
    resolution.chosen.push_back(Resolve(*accessory));
    // Unlike a cap, a colliding accessory stays among the chosen ones and is listed as a clash as
    // well.
    if (accessory->conflict == kCollides) resolution.clashes.push_back({id, false, accessory->Name()});
  }
  return resolution;
}

AccessoryResolution ResolveAccessorySet(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                                        quern::RowId lens, std::int32_t frame_choice,
                                        const std::vector<quern::RowId>& chosen_ids) {
  AccessoryResolution resolution =
      ResolveAccessorySelection(CollectAccessoryFacts(catalogue, projector, lens), frame_choice, chosen_ids);
  // Without a frame the id is 0 and there is nothing to look up.
  if (resolution.frame.has_frame) FillFrameFacts(catalogue, resolution.frame);
  for (ResolvedAccessory& cap : resolution.caps) FillAccessoryModelFacts(catalogue, cap);
  for (ResolvedAccessory& accessory : resolution.chosen) FillAccessoryModelFacts(catalogue, accessory);
  return resolution;
}

// Expects frame_accessory_id to be set; name and conflict are kept as FindFrame left them.
void FillFrameFacts(const quern::ProjectorDatabase& catalogue, StackFrameSummary& frame) {
  const quern::AccessoryRow* accessory = FindAccessory(catalogue, frame.frame_accessory_id);
  const quern::AccessoryFrameRow* limits = FindAccessoryFrame(catalogue, frame.frame_accessory_id);
  if (!accessory || !limits) {
    // Both rows are needed. Resetting the whole summary also clears has_frame, the id and the
    // name, so no half-filled frame remains.
    frame = {};
    return;
  }
  frame.frame_type_id = limits->IdFrameType;
  frame.stack_max_table_mount = limits->StackMaxTableMount;
  frame.stack_max_ceiling_mount = limits->StackMaxCeilingMount;
  frame.stack_height = limits->StackHeight;
  frame.weight = accessory->Weight;
  frame.material_id = AccessoryModelInfo(catalogue, *accessory).material_id;
  frame.model_name = accessory->Model3DName;
  if (const MeshData* mesh = FindMesh(catalogue, frame.model_name)) {
    const Bounds bounds = MeshBounds(*mesh);
    frame.has_model_box = bounds.valid;
    frame.model_size = bounds.Extent();
    // Recorded apart from the box, because a mesh can have vertices, and so a size, but no faces.
    frame.model_has_polygons = !mesh->faces.empty();
  }
}

void FillAccessoryModelFacts(const quern::ProjectorDatabase& catalogue, ResolvedAccessory& accessory) {
  const quern::AccessoryRow* row = FindAccessory(catalogue, accessory.accessory_id);
  // An accessory without a row keeps its defaults and its place in the list, whereas a frame is
  // reset.
  if (!row) return;
  accessory.material_id = AccessoryModelInfo(catalogue, *row).material_id;
  accessory.model_name = row->Model3DName;
  accessory.has_mesh = FindMesh(catalogue, accessory.model_name) != nullptr;
}

// Takes an accessory id, not a stored choice value, and gives the same frame as
// ResolveAccessorySet does for a choice of that id.
StackFrameSummary SummarizeStackFrame(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                                      quern::RowId lens, quern::RowId frame_accessory) {
  StackFrameSummary frame = FindFrame(CollectAccessoryFacts(catalogue, projector, lens), frame_accessory);
  if (frame.has_frame) FillFrameFacts(catalogue, frame);
  return frame;
}

// Filters the clashes recorded in the spec and finds no new ones, so it needs no catalogue.
std::vector<AccessoryClash> CollectAccessoryLabels(const ProjectorSpec& spec, std::int32_t frame_choice,
                                                   std::int32_t accessory_choice) {
  std::vector<AccessoryClash> chosen;
  if (!spec.projector_found) return chosen;
  std::ranges::copy_if(spec.clashes, std::back_inserter(chosen), [&](const AccessoryClash& clash) {
    // The clash's kind decides which of the two stored choices its id is compared with.
    return AccessoryChoiceIs(clash.is_frame ? frame_choice : accessory_choice, clash.id);
  });
  return chosen;
}

// Starting from an unused watch, projector 5 with lens 2 gives false, as the projector is new;
// lens 3 with a clash then gives true, and the same call again false.
bool WatchLensForClashingAccessories(LensWatch& watch, quern::RowId model, quern::RowId lens, bool clashing) {
  if (model == watch.model_id && lens == watch.lens_id) return false;
  // Has to be worked out before the watch is overwritten. A lens id of 0 counts as seen, so going
  // from no lens to a clashing one is reported.
  const bool report = model == watch.model_id && watch.lens_id >= 0 && clashing;
  // Updated even when nothing is reported, so a clash that turns up later with the same lens stays
  // silent.
  watch = {model, lens};
  return report;
}

}  // namespace halvo
