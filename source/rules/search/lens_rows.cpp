/*
 * Builds the lists of lenses and accessories that go with one projector. BuildLensRows thins the
 * projector's lenses by the free words, sorts what is left and then turns it into texts.
 * SettleSelectedLens chooses among those finished rows, so they have to be built first, and the
 * chosen lens then decides which accessory conflicts BuildConflictRows reports. Both lists share
 * the same thinning, but only the accessories fall back to the full list when it leaves nothing.
 */
#include "rules/search/lens_rows.h"

#include <algorithm>

#include "engine/lens/lens_menu.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/queries.h"
#include "rules/model/accessory_list.h"
#include "rules/search/columns.h"
#include "rules/search/search_index.h"
#include "text/numbers.h"

namespace halvo {
namespace {

// The views point to string literals, so entries can keep them without owning any text. Any other
// conflict value gives an empty word, and the accessory is still listed.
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

// Keeps the items that hold every word which at least one of them holds.
template <class Item, class NamesOfItem>
std::vector<Item> ThinByWords(const std::vector<Item>& items, std::span<const std::string> words,
                              NamesOfItem names_of) {
  // Names are gathered once, at the same index as their item, because each word is looked up in
  // all of them.
  std::vector<SearchNames> names;
  for (const Item& item : items) names.push_back(names_of(item));
  // These are char because the elements of a std::vector<bool> are proxies without the &= used
  // below.
  std::vector<char> kept(items.size(), true);
  for (const std::string& word : words) {
    // A word that no item holds is skipped, as it would empty the list. The test covers all items,
    // not just those still kept, so words can rule each other out: if one lens holds only the
    // first word and another only the second, neither is kept.
    if (std::ranges::none_of(names, [&](const auto& name) { return HoldsWord(name, word); })) continue;
    for (std::size_t i = 0; i < items.size(); ++i) kept[i] &= HoldsWord(names[i], word);
  }
  std::vector<Item> thinned;
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (kept[i]) thinned.push_back(items[i]);
  }
  return thinned;
}

// A null row reads as a dash, but a row whose label is empty stays empty.
std::string TextOrDash(const quern::LookupRow* row) {
  return row ? row->Label : "-";
}

// One f-number above 0 is enough for a text; the dash needs both to be missing.
std::string ApertureText(const quern::LensRow& lens) {
  if (!(lens.MinFValue > 0 || lens.MaxFValue > 0)) return "-";
  return "f/" + quern::FixedText(lens.MinFValue, 1) + " - f/" + quern::FixedText(lens.MaxFValue, 1);
}

SearchLensRow MakeLensRow(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                          const quern::LensRow& lens) {
  SearchLensRow row{.lens_id = lens.IdLens,
                    .name = std::string(quern::DisplayName(lens)),
                    .type_name = TextOrDash(quern::FindLensType(catalogue, lens.IdLensType)),
                    .throw_text = "-",
                    .aperture_text = ApertureText(lens)};
  // Throw and light loss belong to the pair of projector and lens, not to the lens alone. Without
  // a relation the dash stays, and so do the defaults of the row, with -1 for both losses.
  if (const quern::LensRelation* relation = quern::FindRelation(catalogue, projector, lens.IdLens)) {
    row.throw_min = relation->CommercialRatioMin;
    row.throw_max = relation->CommercialRatioMax;
    row.throw_text = FormatRatioRange(" - ", row.throw_min, row.throw_max);
    row.is_default = relation->IsDefault;
    row.loss_wide = relation->LuminosityLossW;
    row.loss_tele = relation->LuminosityLossT;
  }
  return row;
}

std::vector<AccessoryConflictRow> MakeConflictRows(const quern::ProjectorDatabase& catalogue,
                                                   const std::vector<AccessoryConflictEntry>& entries) {
  std::vector<AccessoryConflictRow> rows;
  for (const AccessoryConflictEntry& entry : entries) {
    const quern::AccessoryRow* accessory = quern::FindAccessory(catalogue, entry.accessory_id);
    // An accessory that can't be found is left out, so there can be fewer rows than entries.
    if (!accessory) continue;
    rows.push_back({std::string(quern::DisplayName(*accessory)),
                    TextOrDash(quern::FindAccessoryType(catalogue, accessory->IdAccessoryType)),
                    std::string(entry.kind)});
  }
  return rows;
}

}  // namespace

DefaultLens DefaultLensForProjector(const quern::ProjectorDatabase& catalogue, quern::RowId projector) {
  const quern::RowId lens = quern::DefaultLensIdOfProjector(catalogue, projector);
  const quern::LensRelation* relation = lens > 0 ? quern::FindRelation(catalogue, projector, lens)
                                                 : quern::DefaultRelationOfProjector(catalogue, projector);
  // The ratio can come from the default relation while the lens id is still the one looked up
  // first.
  return {lens, relation ? relation->CommercialRatioMin : 0};
}

std::vector<AccessoryConflictEntry> AccessoryConflictList(const quern::ProjectorDatabase& catalogue,
                                                          quern::RowId projector, quern::RowId lens) {
  std::vector<AccessoryConflictEntry> entries;
  for (const auto& candidate : quern::AccessoryCandidates(catalogue, projector, lens)) {
    entries.push_back({candidate.accessory_id, ConflictWord(candidate.conflict_type)});
  }
  return entries;
}

std::vector<SearchLensRow> BuildLensRows(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                                         std::span<const std::string> free_words) {
  auto lenses = ThinByWords(quern::LensesOfProjector(catalogue, projector), free_words,
                            [](const quern::LensRow* lens) { return NamesOf(*lens); });
  SortLensesForDisplay(catalogue, projector, lenses, true);
  std::vector<SearchLensRow> rows;
  for (const quern::LensRow* lens : lenses) rows.push_back(MakeLensRow(catalogue, projector, *lens));
  return rows;
}

quern::RowId SettleSelectedLens(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                                std::span<const SearchLensRow> rows, quern::RowId selected) {
  const auto listed = [&](quern::RowId lens) {
    return std::ranges::find(rows, lens, &SearchLensRow::lens_id) != rows.end();
  };
  // 0 means that nothing is selected, so it is never looked for among the rows.
  if (selected != 0 && listed(selected)) return selected;
  const quern::LensRelation* by_default = quern::DefaultRelationOfProjector(catalogue, projector);
  // The free words may have thinned out the default lens. With the rows 7 and 9 and the default 5,
  // the result is 7.
  if (by_default && listed(by_default->IdLens)) return by_default->IdLens;
  return rows.empty() ? 0 : rows.front().lens_id;
}

std::vector<AccessoryConflictRow> BuildConflictRows(const quern::ProjectorDatabase& catalogue,
                                                    quern::RowId projector, quern::RowId lens,
                                                    std::span<const std::string> free_words) {
  const std::vector<AccessoryConflictEntry> entries = AccessoryConflictList(catalogue, projector, lens);
  const auto names_of = [&](const AccessoryConflictEntry& entry) {
    const quern::AccessoryRow* accessory = quern::FindAccessory(catalogue, entry.accessory_id);
    // Each entry needs names, even empty ones, to keep the two lists in ThinByWords aligned.
    return accessory ? NamesOf(*accessory) : SearchNames();
  };
  auto rows = MakeConflictRows(catalogue, ThinByWords(entries, free_words, names_of));
  // The unthinned entries were kept for this case, for example when two accessories each hold just
  // one of two words.
  return rows.empty() ? MakeConflictRows(catalogue, entries) : rows;
}

}  // namespace halvo
