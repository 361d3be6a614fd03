// The gadgets of the search window by id, and what a click in one of its panes asks for.
#pragma once

#include <cstdint>

namespace halvo {

namespace search_gadget {
enum Id : int32_t {
  kQuery = 1000,
  kBrand = 1003,
  kLumensMin = 1004,
  kLumensMax = 1005,
  kResultCount = 1006,
  kLumensMinSlider = 1007,
  kLumensMaxSlider = 1008,
  kTitleBand = 1010,
  kChips = 1011,
  kTabs = 1012,
  kGroupBy = 1013,
  kResults = 1015,
  kSpecificationsBand = 1016,
  kDetail = 1017,
  kLenses = 1018,
  kCompareHeader = 1019,
  kCompareTable = 1020,
  kFooter = 1021,
  kSeparator = 1022,
  kQueryButtons = 1023,
  kPages = 1030,
  kResultsPage = 1031,
  kComparePage = 1032
};
}  // namespace search_gadget

// Each with its value.
namespace search_action {
enum Id : int32_t {
  kRemoveTerm = 1,          // place of the term in the query
  kShowTab = 2,             // SearchTab
  kSelectProjector = 3,     // id; a double click also adds it
  kTogglePin = 4,           // id
  kUnpin = 5,               // id
  kSelectLens = 6,          // id; a double click also adds the projector
  kSort = 7,                // column
  kRemoveGroupLevel = 8,    // level
  kAddGroupLevel = 9,       //
  kToggleGroup = 10,        // place of its path
  kToggleDifferences = 11,  //
  kNothing = 12,            // a place that only takes right clicks, or hides what lies below it
  kSetColumnWidth = 13,     // place of the column, width
  kResizeDetail = 14,       // DetailEdge, width
  kPreviewDetailWidth = 15,
  kClose = 16,
  kAddToScene = 17,
  kPickField = 18,
  kReset = 19
};
}  // namespace search_action

enum class SearchTab : int32_t { kResults = 0, kCompare = 1 };
enum class DetailEdge : int32_t { kLeft = 0, kRight = 1 };

}  // namespace halvo
