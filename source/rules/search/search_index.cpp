/*
 * Works out in one pass at construction what a search would otherwise format, look up and compare
 * again and again. The constructor collects the distinct texts of the query fields, prepares the
 * cells, ranks and sort values of the result columns, then the names and windows of lenses and
 * accessories, and last what fits each projector. The lists are filled by walking the catalogue in
 * its own order, so one position addresses the same row in all lists of that kind. The index
 * shares ownership of a constant catalogue, which keeps those positions valid.
 */
#include "rules/search/search_index.h"

#include <algorithm>
#include <numeric>
#include <ranges>
#include <span>
#include <unordered_map>

#include "projectordatabase/catalogue/lookups.h"
#include "text/utf8.h"

namespace halvo {
namespace {

using quern::ProjectorDatabase;
using quern::ProjectorRow;

// A text's number is its place of first appearance: A, B, A gives texts {A, B} and text_of_row {0,
// 1, 0}.
template <class TextOf>
ProjectorTexts CollectTexts(const std::vector<ProjectorRow>& projectors, TextOf text_of) {
  ProjectorTexts collected;
  std::unordered_map<std::string, std::uint32_t> known;
  for (const ProjectorRow& projector : projectors) {
    // Read before the push, so it is the number a new text will get; a known text keeps its
    // earlier one.
    const auto next = static_cast<std::uint32_t>(collected.texts.size());
    const auto [entry, is_new] = known.try_emplace(text_of(projector), next);
    if (is_new) collected.texts.push_back(entry->first);
    collected.text_of_row.push_back(entry->second);
  }
  return collected;
}

// The text comes back in its own case; the constructor lowers it. A field without a case here
// gives an empty text.
std::string FieldText(const ProjectorDatabase& catalogue, const ProjectorRow& projector, std::int32_t field) {
  switch (field) {
    case search_field::kBrand:
      return quern::LabelOf(quern::FindBrand(catalogue, projector.IdBrand));
    case search_field::kSeries:
      return quern::LabelOf(quern::FindSeries(catalogue, projector.IdSerie));
    case search_field::kLabel:
      return projector.Label;
    case search_field::kRef:
      return projector.Ref;
    case search_field::kModel:
      return projector.Model3DName;
    case search_field::kChip:
      return FormatSearchCell(catalogue, projector, search_column::kChip);
    case search_field::kLamp:
      return FormatSearchCell(catalogue, projector, search_column::kSource);
    case search_field::kChassis:
      return FormatSearchCell(catalogue, projector, search_column::kChassis);
    case search_field::kMount:
      return FormatSearchCell(catalogue, projector, search_column::kLensMount);
    case search_field::kResolution:
      return std::to_string(projector.MatrixH) + 'x' + std::to_string(projector.MatrixV);
    default:
      return "";
  }
}

// `sorted` lists text numbers by alphabet and `order` is its inverse, where texts equal without
// case share a rank. For {b, A, a} the order is {1, 0, 0}.
std::vector<std::uint32_t> OrderWithoutCase(const std::vector<std::string>& texts) {
  std::vector<std::uint32_t> sorted(texts.size());
  std::iota(sorted.begin(), sorted.end(), 0u);
  std::ranges::sort(sorted, [&](auto a, auto b) { return CompareNoCase(texts[a], texts[b]) < 0; });

  std::vector<std::uint32_t> order(texts.size());
  std::uint32_t place = 0;
  for (std::size_t i = 0; i < sorted.size(); ++i) {
    if (i > 0 && CompareNoCase(texts[sorted[i - 1]], texts[sorted[i]]) != 0) ++place;
    order[sorted[i]] = place;
  }
  return order;
}

PreparedColumn PrepareColumn(const ProjectorDatabase& catalogue, const SearchColumn& column) {
  PreparedColumn prepared;
  prepared.cells = CollectTexts(catalogue.Projectors, [&](const ProjectorRow& projector) {
    return FormatSearchCell(catalogue, projector, column.id);
  });
  // Ranked before the units are added, so that units take no part in the comparison. The loop
  // below changes the texts in place, and their numbers and ranks still fit.
  prepared.text_order = OrderWithoutCase(prepared.cells.texts);
  for (std::string& text : prepared.cells.texts) text = WithUnit(std::move(text), column);
  // Kept for each projector and not for each text, since different numbers may read the same.
  for (const ProjectorRow& projector : catalogue.Projectors) {
    prepared.values.push_back(SearchColumnSortValue(catalogue, projector, column.id));
  }
  return prepared;
}

ValueWindow WindowOf(double a, double b) {
  if (a <= 0) a = b;
  if (b <= 0) b = a;
  return {std::min(a, b), std::max(a, b)};
}

// `row` must be an element of `rows` itself; for a copy the difference of addresses means nothing.
template <class Row>
RowPosition PositionOf(const std::vector<Row>& rows, const Row& row) {
  return static_cast<RowPosition>(&row - rows.data());
}

std::vector<FittingLens> LensesOf(const ProjectorDatabase& catalogue, quern::RowId projector) {
  std::vector<FittingLens> lenses;
  for (const quern::LensRow* lens : quern::LensesOfProjector(catalogue, projector)) {
    // The throw ratio belongs to the pair of projector and lens, so it is read from their
    // relation.
    const quern::LensRelation* relation = quern::FindRelation(catalogue, projector, lens->IdLens);
    lenses.push_back({PositionOf(catalogue.Lenses, *lens),
                      WindowOf(relation->CommercialRatioMin, relation->CommercialRatioMax)});
  }
  return lenses;
}

std::vector<RowPosition> AccessoriesOf(const ProjectorDatabase& catalogue, quern::RowId projector,
                                       const std::vector<FittingLens>& lenses) {
  std::vector<RowPosition> accessories;
  const auto add = [&](const auto& links) {
    for (const auto* link : links) {
      const quern::AccessoryRow* accessory = quern::FindAccessory(catalogue, link->IdAccessory);
      // A link whose accessory is not in the catalogue is passed over.
      if (accessory) accessories.push_back(PositionOf(catalogue.Accessories, *accessory));
    }
  };
  add(quern::AccessoriesOfProjector(catalogue, projector));
  for (const FittingLens& lens : lenses) {
    add(quern::AccessoriesOfRelation(catalogue, projector, catalogue.Lenses[lens.lens].IdLens));
  }
  // unique drops only neighbours that are equal, so the sort has to come first.
  std::ranges::sort(accessories);
  accessories.erase(std::unique(accessories.begin(), accessories.end()), accessories.end());
  return accessories;
}

}  // namespace

// The parameter is empty once it has been moved, so the body reads `catalogue`.
SearchIndex::SearchIndex(std::shared_ptr<const ProjectorDatabase> database) : catalogue(std::move(database)) {
  for (std::size_t field = 0; field < field_texts.size(); ++field) {
    field_texts[field] = CollectTexts(catalogue->Projectors, [&](const ProjectorRow& projector) {
      return quern::AsciiLower(FieldText(*catalogue, projector, static_cast<std::int32_t>(field)));
    });
  }
  for (const SearchColumn& column : SearchColumnTable()) {
    // Stored under the column's id, whatever its place in the table, because readers index by id.
    columns[static_cast<std::size_t>(column.id)] = PrepareColumn(*catalogue, column);
  }
  for (const quern::LensRow& lens : catalogue->Lenses) {
    lens_names.push_back(NamesOf(lens));
    lens_types.push_back(quern::AsciiLower(quern::LabelOf(quern::FindLensType(*catalogue, lens.IdLensType))));
    lens_apertures.push_back(WindowOf(lens.MinFValue, lens.MaxFValue));
  }
  for (const quern::AccessoryRow& accessory : catalogue->Accessories) {
    accessory_names.push_back(NamesOf(accessory));
  }
  for (const ProjectorRow& projector : catalogue->Projectors) {
    // The accessories need the lenses just found. The reference holds until the next projector is
    // appended.
    const auto& lenses = lenses_of_projector.emplace_back(LensesOf(*catalogue, projector.IdProjector));
    accessories_of_projector.push_back(AccessoriesOf(*catalogue, projector.IdProjector, lenses));
  }
}

SearchNames NamesOf(const quern::LensRow& lens) {
  return {quern::AsciiLower(quern::DisplayName(lens)), quern::AsciiLower(lens.Ref),
          quern::AsciiLower(lens.Model3DName)};
}

SearchNames NamesOf(const quern::AccessoryRow& accessory) {
  return {quern::AsciiLower(accessory.Label), quern::AsciiLower(accessory.Ref),
          quern::AsciiLower(accessory.Model3DName)};
}

// Finds the word anywhere inside a name. It must already be in lower case; an empty word is found
// in every name.
bool HoldsWord(const SearchNames& names, const std::string& lower_word) {
  return std::ranges::any_of(
      names, [&](const std::string& name) { return name.find(lower_word) != std::string::npos; });
}

}  // namespace halvo
