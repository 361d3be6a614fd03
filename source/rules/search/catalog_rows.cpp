/*
 * Builds a searchable row for each projector and splits a typed query into words to look up in it.
 * Rows and words both pass through AsciiLower, so the case of ASCII letters doesn't matter.
 * MatchesAllTokens itself compares plain bytes.
 */
#include "rules/search/catalog_rows.h"

#include <algorithm>

#include "projectordatabase/catalogue/lookups.h"
#include "rules/model/auto_name.h"
#include "text/utf8.h"

namespace halvo {

std::vector<CatalogRow> BuildCatalogRows(const quern::ProjectorDatabase& catalogue) {
  std::vector<CatalogRow> rows;
  rows.reserve(catalogue.Projectors.size());
  for (const quern::ProjectorRow& projector : catalogue.Projectors) {
    const quern::LookupRow* brand = quern::FindBrand(catalogue, projector.IdBrand);
    const quern::LookupRow* series = quern::FindSeries(catalogue, projector.IdSerie);
    CatalogRow row{.brand_id = projector.IdBrand, .projector_id = projector.IdProjector};
    row.text = MakeAutoNameParts(brand ? std::string_view(brand->Label) : "",
                                 {projector.Label, projector.Ref}, std::nullopt)
                   .head;
    // The blanks between the fields keep a word from matching across two of them, as a word holds
    // no blank.
    row.search_text = quern::AsciiLower(row.text + " " + projector.Ref + " " + projector.Model3DName +
                                        (series ? " " + series->Label : ""));
    rows.push_back(std::move(row));
  }
  // Compares bytes, so ASCII capitals come before small letters.
  std::sort(rows.begin(), rows.end(),
            [](const CatalogRow& a, const CatalogRow& b) { return a.text < b.text; });
  return rows;
}

std::vector<std::string> TokenizeCatalogQuery(std::string_view query) {
  constexpr std::string_view kBlanks = " \t";
  std::vector<std::string> words;
  // " Pro  4K" gives "pro" and "4k"; blanks alone give no words.
  for (std::size_t start = 0; (start = query.find_first_not_of(kBlanks, start)) != std::string_view::npos;) {
    const std::size_t end = std::min(query.find_first_of(kBlanks, start), query.size());
    words.push_back(quern::AsciiLower(query.substr(start, end - start)));
    start = end;
  }
  return words;
}

// Without words every row matches, so an empty query keeps the whole list.
bool MatchesAllTokens(std::string_view search_text, const std::vector<std::string>& words) {
  return std::all_of(words.begin(), words.end(), [&](const std::string& word) {
    return search_text.find(word) != std::string_view::npos;
  });
}

}  // namespace halvo
