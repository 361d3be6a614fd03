// The datasheet of one catalogue projector with its lens and frame, as captions and texts.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

constexpr std::int32_t kCustomFrameReference = -1;

struct InfoSheetRequest {
  quern::RowId projector_id = 0;
  quern::RowId lens_id = 0;
  std::int32_t frame_reference = 0;  // the accessory id of a frame, or kCustomFrameReference
  bool loss_shown = false;
  double live_throw_ratio = 0;
  bool live_several = false;  // the selected projectors have different throw ratios
  bool quad_pixel = false;

  friend bool operator==(const InfoSheetRequest&, const InfoSheetRequest&) = default;
};

struct InfoSheetCell {
  std::string caption;
  std::string text;  // empty when the catalogue has no value
};

struct InfoSheetSection {
  std::string title;
  std::vector<InfoSheetCell> cells;
};

struct InfoSheet {
  std::string title;
  std::string subtitle;
  std::string frame_caption;
  std::string frame_name;
  std::string empty_reason = "No model selected.";  // shown when there are no sections
  std::vector<InfoSheetSection> sections;
};

// Without a catalogue or a projector the sheet is empty.
InfoSheet FillInfoSheet(const InfoSheetRequest& request, const quern::ProjectorDatabase* catalogue);

}  // namespace halvo
