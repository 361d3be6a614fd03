/*
 * Resolves many choices of frame and accessory for the projectors of the current catalogue and
 * tells the results as JSON. AccessoryDbScan drives the walk: CombinationsOf works out the choices
 * once for a projector, and ScanCombination resolves each of them for each lens, once as a build
 * and once as a refresh of the optics. The remaining functions flatten a spec, with meshes reduced
 * to counts and sums so that the result stays small enough to compare.
 */
#include "parity/catalogue/accessory_scan.h"

#include <stdexcept>

#include "engine/lens/accessory_choice.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/resolution.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/model/accessory_set.h"
#include "rules/model/spec_resolution.h"

namespace halvo::parity {
namespace {

// Has to stay an id that no catalogue row uses, or the combinations with something unknown would
// try a real accessory.
constexpr std::int32_t kUnknownAccessory = 987654;

// Weighted sums: two meshes that differ in a point or face, or in their order, hardly ever share one.
double PointSum(const SpecMesh& mesh) {
  double sum = 0;
  for (std::size_t i = 0; i < mesh.points.size(); ++i) {
    const Vector3D& p = mesh.points[i];
    // The weights run through 1 to 7, 1 to 11 and 1 to 13, so swapped points or axes change the
    // sum. Index 8 has the weights 2, 9 and 9: a point (1, 2, 3) there adds 2 + 18 + 27 = 47.
    const auto weight = [i](std::size_t period) { return static_cast<double>(i % period + 1); };
    // Floating point sums depend on the order of the additions, so regrouping them can change the
    // last digits of a result.
    sum += (weight(7) * p.x + weight(11) * p.y) + weight(13) * p.z;
  }
  return sum;
}

double PolygonSum(const SpecMesh& mesh) {
  double sum = 0;
  for (std::size_t i = 0; i < mesh.polygons.size(); ++i) {
    std::uint32_t corners = 0;  // wraps around
    // The corners get the weights 1, 3, 5 and so on, which tells their order apart. A face of 4,
    // 5, 6, 6 makes 4 + 15 + 30 + 42 = 91, and at index 1 it adds 2 * 91 = 182.
    std::uint32_t weight = 1;
    for (const std::int32_t corner : mesh.polygons[i]) {
      corners += weight * static_cast<std::uint32_t>(corner);
      weight += 2;
    }
    // The wrapped total is read back as signed: 4294967295 counts as -1. Unsigned arithmetic above
    // is what makes the overflow well defined.
    sum += static_cast<double>(i % 5 + 1) * static_cast<std::int32_t>(corners);
  }
  return sum;
}

void AddMeshFacts(json& object, const SharedSpecMesh& shared) {
  static const SpecMesh empty;
  // A mesh that isn't there is told as an empty one, so the keys are present with zeros and a
  // comparison finds the same shape of object.
  const SpecMesh& mesh = shared ? *shared : empty;
  object["np"] = mesh.points.size();
  object["nf"] = mesh.polygons.size();
  object["nuv"] = mesh.uvs.size();
  object["psum"] = PointSum(mesh);
  object["fsum"] = PolygonSum(mesh);
}

json AccessoryToJson(const SpecAccessory& accessory) {
  json object{{"id", accessory.id},
              {"label", accessory.label},
              {"conflict", accessory.conflict},
              {"mat", accessory.material_id},
              {"has_mesh", accessory.has_mesh}};
  AddMeshFacts(object, accessory.mesh);
  return object;
}

json FrameToJson(const ProjectorSpec& spec) {
  json object{{"has", spec.has_db_frame},
              {"id", spec.db_frame_accessory_id},
              {"label", spec.db_frame_label},
              {"type", spec.db_frame_type},
              {"max_table", spec.db_frame_max_table},
              {"max_ceiling", spec.db_frame_max_ceiling},
              {"pitch_m", spec.db_frame_pitch},
              {"weight", spec.db_frame_weight},
              {"conflict", spec.db_frame_conflict},
              {"mat", spec.db_frame_material_id},
              {"has_mesh", spec.db_frame_has_mesh},
              {"w", spec.db_frame_size.x},
              {"h", spec.db_frame_size.y},
              {"d", spec.db_frame_size.z}};
  AddMeshFacts(object, spec.db_frame_mesh);
  return object;
}

json SlotsToJson(const std::vector<quern::SlotFaceGroup>& slots) {
  json list = json::array();
  for (const quern::SlotFaceGroup& slot : slots) {
    // A double, since the face numbers of a large slot can add up to more than 32 bits hold.
    double sum = 0;
    for (const std::int32_t face : slot.faces) sum += face;
    list.push_back({{"slot", slot.slot_index},
                    {"rest", slot.id_pbr_material_rest},
                    {"on", slot.id_pbr_material_on},
                    {"n", slot.faces.size()},
                    {"sum", sum},
                    {"now_rest", quern::FaceGroupMaterialId(slot, false)},
                    {"now_lit", quern::FaceGroupMaterialId(slot, true)}});
  }
  return list;
}

// The request has to be the one that the spec was resolved from: the clashes are collected with
// its choices, and the spec alone doesn't hold them all.
json SpecToJson(const ProjectorSpec& spec, const SpecRequest& request) {
  json caps = json::array();
  for (const SpecAccessory& cap : spec.caps) caps.push_back(AccessoryToJson(cap));
  json clashing = json::array();
  for (const AccessoryClash& clash :
       CollectAccessoryLabels(spec, request.frame_choice, request.accessory_choice)) {
    clashing.push_back({{"is_frame", clash.is_frame}, {"label", clash.label}});
  }
  return {{"valid", spec.projector_found},
          {"lens", spec.lens_id},
          {"frame", FrameToJson(spec)},
          {"caps", caps},
          {"has_hand", spec.has_chosen_accessory},
          {"hand", AccessoryToJson(spec.chosen_accessory)},
          {"clashing", clashing},
          {"stack_frame_choice", request.frame_choice}};
}

void AddMaterials(json& object, const ProjectorSpec& spec) {
  // Takes the first lens slot whose material for the lit state is above 0. Slots with 0, 12 and 15
  // give 12; without such a slot lens_on is 0.
  const auto lit = std::ranges::find_if(
      spec.lens_slots, [](const quern::SlotFaceGroup& slot) { return slot.id_pbr_material_on > 0; });
  object["body_mat"] = spec.body_material_id;
  object["lens_mat"] = spec.lens_material_id;
  object["body_zones"] = SlotsToJson(spec.body_slots);
  object["lens_zones"] = SlotsToJson(spec.lens_slots);
  object["lens_on"] = lit == spec.lens_slots.end() ? 0 : lit->id_pbr_material_on;
}

// The frame choice is kept as it was before ResolveStackFrameChoice, where older_custom_frame has
// its effect. Only the plain combination asks for materials, so they are told once for each lens.
struct Combination {
  std::int32_t frame_choice = 0;
  std::int32_t accessory_choice = 0;
  bool older_custom_frame = false;
  bool with_materials = false;
};

// What the projector is built from, and what its optics are brought up to date with.
json ScanCombination(const quern::ProjectorDatabase& catalogue, quern::RowId projector, quern::RowId lens,
                     const Combination& combination) {
  SpecRequest request;
  request.projector_id = projector;
  request.lens_id = lens;
  request.frame_choice = ResolveStackFrameChoice(combination.frame_choice, combination.older_custom_frame);
  request.accessory_choice = combination.accessory_choice;

  // Two separate specs, so that the refresh starts from nothing and can't lean on what the build
  // has filled in.
  ProjectorSpec built;
  ResolveSpec(built, &catalogue, request);
  json build = SpecToJson(built, request);
  if (combination.with_materials) AddMaterials(build, built);
  ProjectorSpec refreshed;
  RefreshSpecOptics(refreshed, &catalogue, request);
  // This is the choice as given; the resolved one stands in stack_frame_choice within build and
  // stack.
  return {{"frame_choice", combination.frame_choice},
          {"hand_choice", combination.accessory_choice},
          {"legacy", combination.older_custom_frame},
          {"build", std::move(build)},
          {"stack", SpecToJson(refreshed, request)}};
}

// Also what a list doesn't offer: a cap as a frame, a frame as an accessory, something unknown.
std::vector<Combination> CombinationsOf(const quern::ProjectorDatabase& catalogue, quern::RowId projector) {
  std::vector<std::int32_t> caps;
  for (const quern::ProjectorAccessoryRow* link : quern::AccessoriesOfProjector(catalogue, projector)) {
    const quern::AccessoryRow* accessory = quern::FindAccessory(catalogue, link->IdAccessory);
    if (accessory && IsLensCapAccessory(catalogue, *accessory)) {
      caps.push_back(EncodeAccessoryChoice(accessory->IdAccessory));
    }
  }
  const auto append_offered = [&](std::vector<std::int32_t>& choices, bool frames) {
    // Asks with lens 0, so one set of combinations serves all lenses of the projector.
    for (const auto& entry : BuildAccessoryList(catalogue, projector, 0, frames)) {
      choices.push_back(entry.choice_value);
    }
    choices.insert(choices.end(), caps.begin(), caps.end());
  };

  std::vector<std::int32_t> frames{0, kCustomFrameChoice};
  append_offered(frames, true);
  std::vector<std::int32_t> accessories{0};
  append_offered(accessories, false);
  // Index 2 is the first entry behind the two fixed ones, thus the first that append_offered
  // added. The check has to come before the unknown id is appended, or that could be taken for a
  // frame.
  if (frames.size() > 2) accessories.push_back(frames[2]);
  frames.push_back(EncodeAccessoryChoice(kUnknownAccessory));
  accessories.push_back(EncodeAccessoryChoice(kUnknownAccessory));

  // If one frame and two accessories are offered and there are no caps, frames has 4 entries and
  // accessories 5. That makes 2 + 3 + 4 combinations and one with both, 10 in all.
  std::vector<Combination> combinations{{.with_materials = true}, {.older_custom_frame = true}};
  // Both loops start at 1, because entry 0 is the choice of nothing, which the plain combination
  // covers.
  for (std::size_t i = 1; i < frames.size(); ++i) combinations.push_back({.frame_choice = frames[i]});
  for (std::size_t i = 1; i < accessories.size(); ++i) {
    combinations.push_back({.accessory_choice = accessories[i]});
  }
  // The unknown id is last in both lists, so these sizes make sure that neither index reaches it.
  // When no accessory or cap was added, accessories[1] is the same value as frames[2].
  if (accessories.size() >= 3 && frames.size() >= 4) {
    combinations.push_back({.frame_choice = frames[2], .accessory_choice = accessories[1]});
  }
  return combinations;
}

}  // namespace

json AccessoryChoicesToJson(const std::vector<AccessoryListEntry>& entries) {
  json list = json::array();
  for (const AccessoryListEntry& entry : entries) {
    list.push_back({{"id_accessory", entry.accessory_id},
                    {"value", entry.choice_value},
                    {"is_frame", entry.is_frame},
                    {"name", entry.display_text}});
  }
  return list;
}

json AccessoryDbScan() {
  // One handle serves the whole scan, so that all rows and the pointers to them belong to the same
  // catalogue.
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  if (!catalogue) throw std::runtime_error("no shared database");

  json models = json::array();
  std::int64_t count = 0;
  for (const quern::ProjectorRow& row : quern::ProjectorRows(*catalogue)) {
    const quern::RowId projector = row.IdProjector;
    const std::vector<Combination> combinations = CombinationsOf(*catalogue, projector);
    // Lens 0 goes first, so a projector without lenses still gets one entry.
    std::vector<quern::RowId> lens_ids{0};
    for (const quern::LensRow* lens : quern::LensesOfProjector(*catalogue, projector)) {
      lens_ids.push_back(lens->IdLens);
    }

    json lenses = json::array();
    for (const quern::RowId lens : lens_ids) {
      json builds = json::array();
      for (const Combination& combination : combinations) {
        builds.push_back(ScanCombination(*catalogue, projector, lens, combination));
      }
      // Counts over all lenses: 10 combinations with lens 0 and two real lenses add 30.
      count += static_cast<std::int64_t>(builds.size());
      const auto choices = [&](bool frames) {
        return AccessoryChoicesToJson(BuildAccessoryList(*catalogue, projector, lens, frames));
      };
      lenses.push_back({{"lens", lens},
                        {"frame_list", choices(true)},
                        {"hand_list", choices(false)},
                        {"builds", std::move(builds)}});
    }
    models.push_back({{"projector", projector}, {"lenses", std::move(lenses)}});
  }
  return {{"models", std::move(models)}, {"combos", count}};
}

}  // namespace halvo::parity
