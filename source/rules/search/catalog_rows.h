// The plain list of all models, from which a few typed words choose.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

struct CatalogRow {
  quern::RowId brand_id = 0;
  quern::RowId projector_id = 0;
  std::string text = {};         // brand and model
  std::string search_text = {};  // in lower case, with reference, 3-D model and series
};

// By text.
std::vector<CatalogRow> BuildCatalogRows(const quern::ProjectorDatabase& catalogue);

// In lower case.
std::vector<std::string> TokenizeCatalogQuery(std::string_view query);
bool MatchesAllTokens(std::string_view search_text, const std::vector<std::string>& words);

}  // namespace halvo
