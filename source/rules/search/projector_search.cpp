/*
 * Holds the state of a search and keeps its parts in step. SetCatalogue has to come before the
 * first query, since filtering reads the index it makes. A query becomes terms, then conditions,
 * then the positions of matching projectors, from which the list is built. The selected projector
 * in turn decides the lens rows, and the selected lens the accessory rows.
 */
#include "rules/search/projector_search.h"

#include <algorithm>
#include <utility>

#include "projectordatabase/catalogue/lookups.h"
#include "text/utf8.h"

namespace halvo {

std::vector<BrandChoice> BrandChoices(const quern::ProjectorDatabase& catalogue) {
  std::vector<BrandChoice> brands;
  for (const quern::LookupRow& brand : quern::BrandRows(catalogue)) {
    if (!brand.Label.empty()) brands.push_back({brand.id, brand.Label});
  }
  // Stable, so labels that compare as equal keep their catalogue order.
  std::ranges::stable_sort(
      brands, [](const BrandChoice& a, const BrandChoice& b) { return CompareNoCase(a.label, b.label) < 0; });
  // Inserted after sorting to stay in front, where BrandOfControls counts on it.
  brands.insert(brands.begin(), {0, "All brands"});
  return brands;
}

void ProjectorSearch::SetCatalogue(std::shared_ptr<const quern::ProjectorDatabase> catalogue) {
  if (index && index->catalogue == catalogue) return;
  list = {};  // its texts belong to the index
  results.clear();
  brands = BrandChoices(*catalogue);
  lumens_max = LumensMaxOf(*catalogue);
  // The move comes last because the lines above still read the catalogue.
  index = std::make_shared<SearchIndex>(std::move(catalogue));
}

void ProjectorSearch::ApplySearchQuery(std::string_view query) {
  terms = TokenizeSearchQuery(query);
  conditions = ReadConditions(terms);
  results = FilterProjectors(*index, conditions);

  // Results are positions in Projectors, not ids, so each one is looked up to compare it.
  const bool found = std::ranges::any_of(results, [&](RowPosition row) {
    return index->catalogue->Projectors[row].IdProjector == selected_projector_id;
  });
  if (!found) selected_projector_id = selected_lens_id = 0;
  RebuildResultList();
  // Which projector comes first depends on the built list, so this can't be settled before the
  // rebuild.
  if (selected_projector_id == 0) {
    selected_projector_id = list.FirstProjector();
    list.Select(selected_projector_id);
  }
  RebuildSelectionRows();
}

void ProjectorSearch::RebuildResultList() {
  list = BuildResultList(*index, results, settings);
  list.Select(selected_projector_id);
}

void ProjectorSearch::SelectSearchProjector(quern::RowId projector) {
  if (projector == selected_projector_id) return;
  selected_projector_id = projector;
  // A lens chosen for the previous projector doesn't carry over; 0 lets SettleSelectedLens start
  // from the default lens.
  selected_lens_id = 0;
  list.Select(projector);
  RebuildSelectionRows();
}

void ProjectorSearch::SelectLens(quern::RowId lens) {
  selected_lens_id = lens;
  conflict_rows = BuildConflictRows(*index->catalogue, selected_projector_id, lens, conditions.free_words);
}

void ProjectorSearch::ResetSearch() {
  settings = {};
  // Cleared before the empty query, which would otherwise find the old projector among the results
  // and keep it.
  selected_projector_id = selected_lens_id = 0;
  ApplySearchQuery("");
}

bool ProjectorSearch::CanAddToScene() const {
  return selected_projector_id > 0 && quern::FindProjector(*index->catalogue, selected_projector_id);
}

std::string ProjectorSearch::ResultCountText() const {
  return std::to_string(results.size()) + " of " + std::to_string(index->catalogue->Projectors.size());
}

std::size_t ProjectorSearch::BrandOfControls() const {
  const std::string wanted = BrandOfQuery(terms);
  if (wanted.empty()) return 0;
  // The search starts after "All brands", whose position 0 is also the answer when no label
  // matches.
  const auto entry = std::find_if(brands.begin() + 1, brands.end(), [&](const BrandChoice& brand) {
    return quern::AsciiLower(brand.label) == wanted;
  });
  return entry == brands.end() ? 0 : static_cast<std::size_t>(entry - brands.begin());
}

void ProjectorSearch::RebuildSelectionRows() {
  const quern::ProjectorDatabase& catalogue = *index->catalogue;
  lens_rows = BuildLensRows(catalogue, selected_projector_id, conditions.free_words);
  // Needs the new lens rows, since a lens that is no longer listed gets replaced. SelectLens then
  // rebuilds the accessory rows for the result.
  SelectLens(SettleSelectedLens(catalogue, selected_projector_id, lens_rows, selected_lens_id));
}

}  // namespace halvo
