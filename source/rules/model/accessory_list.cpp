/*
 * Reads the accessories linked to a projector out of the catalogue as plain facts, then turns
 * these facts into sorted lines for a choice list. The second step needs no catalogue, so one set
 * of facts can serve both the list of frames and that of the other accessories. The test for lens
 * caps is shared by the list and by callers that hold a catalogue row.
 */
#include "rules/model/accessory_list.h"

#include <algorithm>

#include "engine/lens/accessory_choice.h"
#include "projectordatabase/catalogue/lookups.h"
#include "text/utf8.h"

namespace halvo {
namespace {

// A frame A of type B reads "A (B)", another accessory "B - A", and without a type just "A".
AccessoryListEntry MakeEntry(const AccessoryFacts& facts) {
  AccessoryListEntry entry{.accessory_id = facts.accessory_id,
                           .choice_value = EncodeAccessoryChoice(facts.accessory_id),
                           .is_frame = facts.is_frame,
                           .name = facts.Name(),
                           .kind = facts.is_frame ? facts.frame_type_name : facts.type_name,
                           .display_text = {},
                           .conflict = facts.conflict,
                           .collides = facts.conflict == accessory_conflict::kCollides};
  // Reached when label and reference are both empty, since Name() already falls back to the
  // reference. It has to come before the display text, which is built from the name.
  if (entry.name.empty()) entry.name = facts.is_frame ? "Frame" : "Accessory";

  if (entry.kind.empty()) {
    entry.display_text = entry.name;
  } else if (entry.is_frame) {
    entry.display_text = entry.name + " (" + entry.kind + ")";
  } else {
    entry.display_text = entry.kind + " - " + entry.name;
  }
  // The warnings are part of the text that the list is sorted by.
  if (entry.collides) entry.display_text += " -- collides with the lens";
  if (entry.conflict == accessory_conflict::kShadowed) entry.display_text += " -- shadowed by the lens";
  return entry;
}

}  // namespace

// The whole label has to match, in any ASCII case: "CAP" is a cap, "Lens cap" is not.
bool IsLensCap(const std::string& type_name) {
  return quern::AsciiLower(type_name) == "cap";
}

bool IsLensCapAccessory(const quern::ProjectorDatabase& catalogue, const quern::AccessoryRow& accessory) {
  const quern::LookupRow* type = FindAccessoryType(catalogue, accessory.IdAccessoryType);
  return type && IsLensCap(type->Label);
}

std::vector<AccessoryFacts> CollectAccessoryFacts(const quern::ProjectorDatabase& catalogue,
                                                  quern::RowId projector, quern::RowId lens) {
  std::vector<AccessoryFacts> list;
  if (projector <= 0) return list;

  for (const quern::ProjectorAccessoryRow* link : AccessoriesOfProjector(catalogue, projector)) {
    const quern::AccessoryRow* accessory = FindAccessory(catalogue, link->IdAccessory);
    // A link to an accessory that the catalogue lacks is dropped, whereas a missing type below
    // just leaves its name empty.
    if (!accessory) continue;

    // The reference points into the vector and holds until the next emplace_back, so it must not
    // be kept beyond this pass.
    AccessoryFacts& facts = list.emplace_back();
    facts.accessory_id = accessory->IdAccessory;
    facts.label = accessory->Label;
    facts.reference = accessory->Ref;
    if (const auto* type = FindAccessoryType(catalogue, accessory->IdAccessoryType)) {
      facts.type_name = type->Label;
    }
    // Having a frame row makes an accessory a frame, even when its frame type can't be found.
    if (const auto* frame = FindAccessoryFrame(catalogue, accessory->IdAccessory)) {
      facts.is_frame = true;
      if (const auto* type = FindFrameType(catalogue, frame->IdFrameType))
        facts.frame_type_name = type->Label;
    }
    if (lens > 0) facts.conflict = AccessoryConflictType(catalogue, projector, lens, accessory->IdAccessory);
  }
  return list;
}

std::vector<AccessoryListEntry> MakeAccessoryListEntries(const std::vector<AccessoryFacts>& facts,
                                                         bool frames) {
  std::vector<AccessoryListEntry> entries;
  for (const AccessoryFacts& accessory : facts) {
    if (accessory.is_frame != frames) continue;
    // Caps are left out by their accessory type, and frames are not tested for it.
    if (!frames && IsLensCap(accessory.type_name)) continue;
    entries.push_back(MakeEntry(accessory));
  }
  // Stable, so that lines with the same text keep the order of the facts.
  std::ranges::stable_sort(entries, {}, &AccessoryListEntry::display_text);
  return entries;
}

std::vector<AccessoryListEntry> BuildAccessoryList(const quern::ProjectorDatabase& catalogue,
                                                   quern::RowId projector, quern::RowId lens, bool frames) {
  return MakeAccessoryListEntries(CollectAccessoryFacts(catalogue, projector, lens), frames);
}

}  // namespace halvo
