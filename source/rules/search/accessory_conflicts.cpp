/*
 * Lists the accessories to consider for a projector with a lens, in the order in which the query
 * gives them, and puts each conflict code into a word.
 */
#include "rules/search/accessory_conflicts.h"

#include "projectordatabase/catalogue/queries.h"
#include "rules/model/accessory_list.h"

namespace halvo {
namespace {

// The words are literals, so an entry's view stays valid without the catalogue.
std::string_view ConflictWord(std::int32_t conflict) {
  switch (conflict) {
    case accessory_conflict::kShadowed:
      return "Shadow";
    case accessory_conflict::kCollides:
      return "Collides";
    default:
      return "";
  }
}

}  // namespace

std::vector<AccessoryConflictEntry> AccessoryConflictList(const quern::ProjectorDatabase& catalogue,
                                                          quern::RowId projector, quern::RowId lens) {
  std::vector<AccessoryConflictEntry> entries;
  for (const auto& candidate : quern::AccessoryCandidates(catalogue, projector, lens)) {
    entries.push_back({candidate.accessory_id, ConflictWord(candidate.conflict_type)});
  }
  return entries;
}

}  // namespace halvo
