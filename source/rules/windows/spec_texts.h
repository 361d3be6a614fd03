// The datasheet of a catalogue projector as texts: on its attribute page, and as cells for a panel.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"
#include "rules/projector/gadget_values.h"
#include "rules/projector/projector_parameters.h"

namespace halvo {

// The texts of param::kSpecTexts, in their order; all of them "-" without a catalogue or a known model.
std::vector<ParameterText> FormatSpecValues(const ProjectorParameters& p,
                                            const quern::ProjectorDatabase* catalogue);

InfoSheetData InfoSheetOf(const ProjectorParameters& p);

struct SpecCell {
  std::string label;
  std::string value;  // empty when the catalogue has none

  friend bool operator==(const SpecCell&, const SpecCell&) = default;
};

struct SpecSheetCells {
  bool found = false;
  std::vector<SpecCell> cells;
};

// The frame choice is a stored value.
SpecSheetCells FormatSpecSheet(const quern::ProjectorDatabase* catalogue, quern::RowId projector,
                               std::int32_t frame_choice);

// "16:9", or "-".
std::string FormatImageRatio(std::int32_t matrix_width, std::int32_t matrix_height, double ratio_width,
                             double ratio_height);

}  // namespace halvo
