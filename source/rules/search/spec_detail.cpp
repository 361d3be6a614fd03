/*
 * Builds the rows of label, value and unit that describe one projector, and the content of its
 * lens pane. BuildSpecDetail starts with a fixed block of rows, appends others only where there is
 * a value, and ends with the accessories passed in. BuildLensPane takes over finished lens rows,
 * marks the selected one and adds a scale of throw ratios.
 */
#include "rules/search/spec_detail.h"

#include <utility>

#include "engine/geometry/units.h"
#include "engine/texts/number_texts.h"
#include "projectordatabase/catalogue/lookups.h"
#include "rules/search/columns.h"
#include "text/numbers.h"

namespace halvo {
namespace {

using quern::FixedText;

constexpr const char* kDot = " \u00B7 ";

// Below 0 means unknown and gives an empty text, which the rows treat as no value; 0 itself is
// shown.
std::string GroupedIfKnown(double value) {
  return value >= 0 ? FormatGroupedNumber(value) : "";
}

// Both texts, or the one that there is.
std::string Join(const std::string& first, const char* between, const std::string& second) {
  // With one text empty the plain sum is just the other one, so no separator is left dangling.
  return first.empty() || second.empty() ? first + second : first + between + second;
}

}  // namespace

std::vector<SpecDetailRow> BuildSpecDetail(const quern::ProjectorDatabase& catalogue,
                                           const quern::ProjectorRow& projector,
                                           std::span<const AccessoryConflictRow> conflicts) {
  const auto cell = [&](search_column::Id column) { return FormatSearchCell(catalogue, projector, column); };

  // These ten rows stay even when their value is empty, so the block looks alike for all
  // projectors.
  std::vector<SpecDetailRow> rows{
      {"Model", Join(cell(search_column::kBrand), " - ", cell(search_column::kModel)), ""},
      {"Lumens", GroupedIfKnown(projector.LumensNormalISO), "ISO"},
      {"Resolution", cell(search_column::kResolution), ""},
      {"Chip", Join(cell(search_column::kChip), kDot, cell(search_column::kChipSize)), ""},
      {"Source", cell(search_column::kSource), ""},
      {"Contrast", cell(search_column::kContrast), ""},
      {"Weight", cell(search_column::kWeight), "kg"},
      {"Power", GroupedIfKnown(projector.PowerNormal220), "W"},
      {"Refresh", cell(search_column::kRefresh), "Hz"},
      {"Max stack", cell(search_column::kMaxStack), ""},
  };

  const auto add_if_known = [&](const char* label, std::string value, const char* unit = "") {
    if (!value.empty()) rows.push_back({label, std::move(value), unit});
  };
  add_if_known("Lumens ANSI", GroupedIfKnown(projector.LumensNormalANSI), "lm");
  add_if_known("Lumens eco ISO", GroupedIfKnown(projector.LumensEcoISO), "lm");
  add_if_known("Lumens eco ANSI", GroupedIfKnown(projector.LumensEcoANSI), "lm");
  add_if_known("Image ratio", cell(search_column::kImageRatio));
  add_if_known("Chip width", InchText(projector.ChipSizeL));
  // A projector without it gets no row, not a "No".
  add_if_known("Quad Pixel Drive", projector.HasQuadPixelDrive ? "Yes" : "");
  add_if_known("Dimensions", cell(search_column::kDimensions), "cm");
  add_if_known("Power eco", GroupedIfKnown(projector.PowerEco220), "W");
  add_if_known("Power on strike", GroupedIfKnown(projector.PowerStrike220), "W");
  add_if_known("Max inclination", cell(search_column::kMaxInclination));
  add_if_known("Stacking frame",
               projector.StackHeightWNF > 0 ? FixedText(projector.StackHeightWNF * kCentimetres, 0) : "",
               "cm");
  add_if_known("Lens mount", cell(search_column::kLensMount));
  add_if_known("Chassis", cell(search_column::kChassis));
  add_if_known("Series", quern::LabelOf(quern::FindSeries(catalogue, projector.IdSerie)));
  for (const AccessoryConflictRow& accessory : conflicts) {
    // A type name of "-" counts as none, and the row is then labelled "Accessory".
    const bool has_type = !accessory.type_name.empty() && accessory.type_name != "-";
    // The row makes its own string of the label, so the pointer is needed only during the call. An
    // accessory with neither name nor kind leaves no row.
    add_if_known(has_type ? accessory.type_name.c_str() : "Accessory",
                 Join(accessory.name, kDot, accessory.kind));
  }
  return rows;
}

LensPaneContent BuildLensPane(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                              std::vector<SearchLensRow> rows, quern::RowId selected_lens) {
  LensPaneContent pane;
  pane.rows = std::move(rows);
  // Overwrites whatever flag a row came with; an id that matches no row leaves none selected.
  for (SearchLensRow& row : pane.rows) row.is_selected = row.lens_id == selected_lens;
  const ThrowRange range = ThrowRangeOfProjector(catalogue, projector);
  // Without a range of some length the pane keeps its default scale and text. The negated
  // comparison also catches NaN.
  if (pane.rows.empty() || !(range.max > range.min)) return pane;
  pane.scale_min = range.min;
  pane.scale_max = range.max;
  pane.range_text = FormatRatioRange(" \u2013 ", range.min, range.max);
  return pane;
}

}  // namespace halvo
