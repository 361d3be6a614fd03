/*
 * Answers single cases about accessories, frames, the lens watch and material faces by running the
 * module's own functions on JSON input. Cases with accessories build a scratch catalogue whose
 * rows have ids of their own: RowOf and ChoiceOfRow translate on the way in,
 * RestoreCaseAccessoryIds on the way out. CalcParityLotL7 is the way in from outside and picks the
 * handler by name from a table.
 */
#include <stdexcept>

#include "engine/lens/accessory_choice.h"
#include "parity/catalogue/accessory_scan.h"
#include "parity/catalogue/scratch_accessories.h"
#include "parity/replay/lots.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/resolution.h"
#include "rules/model/accessory_set.h"
#include "rules/model/spec_resolution.h"

namespace halvo::parity {
namespace {

// The id is fixed at 1, which is why IsAutomaticAccessoryType asks for RowOf(1). A change here has
// to be made there too.
json SingleAccessoryLinks(const std::string& type_label, std::int32_t conflict) {
  return json::array({{{"id_accessory", 1},
                       {"label", "Probe"},
                       {"ref", "P1"},
                       {"type_label", type_label},
                       {"conflict", conflict}}});
}

json IsAutomaticAccessoryType(const json& input) {
  const ScratchAccessories scratch(SingleAccessoryLinks(input.at("type_label"), 0));
  const quern::AccessoryRow* accessory = quern::FindAccessory(scratch.catalogue(), scratch.RowOf(1));
  if (!accessory) throw std::runtime_error("probe accessory missing");
  return {{"automatic", IsLensCapAccessory(scratch.catalogue(), *accessory)}};
}

// A lens cap that collides with the lens isn't put on.
json AccessoryConflictBlocks(const json& input) {
  const ScratchAccessories scratch(SingleAccessoryLinks("Cap", Integer(input, "conflict")));
  ProjectorSpec spec;
  ResolveSpecAccessories(spec, scratch.catalogue(), scratch.projector(), scratch.lens(), 0, 0, false);
  // The answer is read from the outcome: the only link is a cap, so an empty list means that the
  // conflict kept it off.
  return {{"blocks", spec.caps.empty()}};
}

json ListAccessoryChoices(const json& input) {
  const ScratchAccessories scratch(input.at("links"));
  const auto frames = Flag(input, "frames");
  json answer{{"choices", AccessoryChoicesToJson(BuildAccessoryList(scratch.catalogue(), scratch.projector(),
                                                                    scratch.lens(), frames))}};
  scratch.RestoreCaseAccessoryIds(answer);
  return answer;
}

json AccessoryToJson(const SpecAccessory& accessory) {
  return {{"id_accessory", accessory.id}, {"label", accessory.label}, {"conflict", accessory.conflict}};
}

// Adds to the list instead of replacing it, so that ResolveAccessories can gather the clashes of
// several specs in one array.
void AppendClashes(const ProjectorSpec& spec, std::int32_t frame_choice, std::int32_t accessory_choice,
                   json& list) {
  for (const AccessoryClash& clash : CollectAccessoryLabels(spec, frame_choice, accessory_choice)) {
    list.push_back({{"id_accessory", clash.id}, {"is_frame", clash.is_frame}, {"label", clash.label}});
  }
}

// A projector has room for one chosen accessory: each is resolved on its own, without the frame.
json ResolveAccessories(const json& input) {
  const ScratchAccessories scratch(input.at("links"));
  const std::int32_t frame_choice = scratch.ChoiceOfRow(Integer(input, "frame_choice"));
  // The frame choice is the same in each call and only the accessory differs. Every call starts
  // from a new spec, so nothing of one accessory carries over to the next.
  const auto resolve = [&](std::int32_t accessory_choice) {
    ProjectorSpec spec;
    // ResolveSpecAccessories is called by itself here, so the mark that a projector was found has
    // to be set by hand.
    spec.projector_found = true;
    ResolveSpecAccessories(spec, scratch.catalogue(), scratch.projector(), scratch.lens(), frame_choice,
                           accessory_choice, false);
    return spec;
  };

  const ProjectorSpec base = resolve(0);
  json caps = json::array();
  for (const SpecAccessory& cap : base.caps) caps.push_back(AccessoryToJson(cap));
  json clashing = json::array();
  AppendClashes(base, frame_choice, 0, clashing);

  json hand = json::array();
  std::vector<quern::RowId> taken;
  for (const auto case_id : input.value("hand_ids", std::vector<std::int32_t>())) {
    const quern::RowId id = scratch.RowOf(case_id);
    // Passes over ids without a row and repeats of one that was taken: of 5, 5, 9 the second 5 is
    // dropped if the first was resolved. Order is that of the case.
    if (id <= 0 || std::ranges::find(taken, id) != taken.end()) continue;
    const std::int32_t choice = EncodeAccessoryChoice(id);
    const ProjectorSpec spec = resolve(choice);
    // An id that can't be the chosen accessory is left out without an error, and it isn't put in
    // taken.
    if (!spec.has_chosen_accessory) continue;
    taken.push_back(id);
    hand.push_back(AccessoryToJson(spec.chosen_accessory));
    // The frame choice is 0 here, because the base call above has already asked for the frame's
    // clashes; passing it again could list them once more for each accessory.
    AppendClashes(spec, 0, choice, clashing);
  }

  json answer{{"frame_is_custom", frame_choice == kCustomFrameChoice},
              {"frame",
               {{"valid", base.has_db_frame},
                {"id_accessory", base.db_frame_accessory_id},
                {"label", base.db_frame_label},
                {"conflict", base.db_frame_conflict}}},
              {"caps", caps},
              {"hand", hand},
              {"clashing", clashing},
              {"frame_choice", frame_choice}};
  // Has to come after everything is in the answer, since the frame, caps, hand and clashing
  // entries were all filled with scratch ids.
  scratch.RestoreCaseAccessoryIds(answer);
  return answer;
}

json WatchLens(const json& input) {
  // One watch goes through all the steps, so an answer can depend on the steps before it and their
  // order matters. The state it ends in is given back as well.
  LensWatch watch;
  json remove = json::array();
  for (const json& step : input.at("steps")) {
    const auto [model, lens] = InOrder(Integer, step, "projector_ref", "lens_ref");
    remove.push_back(WatchLensForClashingAccessories(watch, model, lens, Flag(step, "any_clashing")));
  }
  return {{"remove", remove}, {"watch", {watch.model_id, watch.lens_id}}};
}

json FaceGroupsFromResolution(const json& input) {
  const json& given = input.at("part");
  quern::ResolvedPart part;
  for (const json& zone : given.at("zones")) {
    quern::PartZone& slot = part.zones.emplace_back();
    slot.slot_index = Integer(zone, "slot_index");
    slot.slot_name = zone.value("slot_name", "");
    slot.id_pbr_material_rest = IntegerOr(zone, "id_pbr_material_rest", 0);
    slot.id_pbr_material_on = IntegerOr(zone, "id_pbr_material_on", 0);
    slot.applied = zone.value("applied", false);
  }

  const auto face_count = given.at("face_count").get<std::int64_t>();
  // Refused before the count is turned into an unsigned size, where -1 would become the greatest
  // number and pass for too many faces.
  if (face_count < 0) throw std::length_error("negative face_count");
  quern::ParsedModel3D model;
  // Filled first, as its size limits the faces made below. With 3 materials a face_count of
  // 1000000 makes 4 faces, which is still unequal, while 3 makes 3 and 2 makes 2.
  model.face_materials = ToIntegers(given.at("face_materials"));
  // Only whether there are as many faces as materials matters: no need to make room for all of them.
  model.faces.resize(std::min<std::size_t>(face_count, model.face_materials.size() + 1));

  json groups = json::array();
  for (const quern::SlotFaceGroup& group : quern::CollectSlotFaceGroups(part, model)) {
    groups.push_back({{"slot_index", group.slot_index},
                      {"slot_name", group.slot_name},
                      {"id_pbr_material_rest", group.id_pbr_material_rest},
                      {"id_pbr_material_on", group.id_pbr_material_on},
                      {"faces", group.faces}});
  }
  return {{"groups", groups}};
}

json MaterialOfFaceGroup(const json& input) {
  const json& given = input.at("group");
  // Filled by position, so the order has to follow the struct: the two empty braces are the slot's
  // name and its faces, which this case doesn't give. A missing material id becomes 0.
  const quern::SlotFaceGroup group{IntegerOr(given, "slot_index", 0),
                                   {},
                                   IntegerOr(given, "id_pbr_material_rest", 0),
                                   IntegerOr(given, "id_pbr_material_on", 0),
                                   {}};
  return {{"id_pbr_material", quern::FaceGroupMaterialId(group, Flag(input, "projecting"))}};
}

constexpr std::string_view kNoCounterpart =
    ": no C4D counterpart (Blender's list of hand-added accessories, Blender's material slots)";

constexpr Operation kOperations[] = {
    {"IsAutomaticAccessoryType", IsAutomaticAccessoryType},
    {"AccessoryConflictBlocks", AccessoryConflictBlocks},
    {"ListAccessoryChoices", ListAccessoryChoices},
    {"ResolveAccessories", ResolveAccessories},
    {"ResolveStackFrameChoice",
     [](const json& input) -> json {
       const std::int32_t stored = Integer(input, "stored_choice");
       return {
           {"choice", ResolveStackFrameChoice(stored, input.value("legacy_custom_frame_enabled", false))}};
     }},
    {"WatchLensForClashingAccessories", WatchLens},
    {"FaceGroupsFromResolution", FaceGroupsFromResolution},
    {"FaceGroupMaterialId", MaterialOfFaceGroup},
    {"DbScan", [](const json&) { return AccessoryDbScan(); }},
};

}  // namespace

json CalcParityLotL7(const std::string& operation, const json& input) {
  // Turned down before the lookup, so that the message gives the reason and the name isn't taken
  // for an unknown one.
  if (operation == "FaceGroupOfEachFace" || operation == "ListAddableAccessories") {
    throw std::runtime_error(operation + std::string(kNoCounterpart));
  }
  return RunOperation(kOperations, operation, input, "unknown L7 function: ");
}

}  // namespace halvo::parity
