// The lenses and accessories that go with the selected projector. The query's free words thin both lists, as
// far as some entry holds them.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

struct SearchLensRow {
  quern::RowId lens_id = 0;
  std::string name;
  std::string type_name;
  std::string throw_text;
  std::string aperture_text;
  bool is_default = false;
  bool is_selected = false;
  double throw_min = 0;
  double throw_max = 0;
  double loss_wide = -1;  // percent; negative when not published
  double loss_tele = -1;
};

std::vector<SearchLensRow> BuildLensRows(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                                         std::span<const std::string> free_words);

// The selected lens while it is listed, else the projector's default lens, else the first one; 0 without any.
quern::RowId SettleSelectedLens(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                                std::span<const SearchLensRow> rows, quern::RowId selected);

struct AccessoryConflictRow {
  std::string name;
  std::string type_name;
  std::string kind;  // what the lens does to it; empty when nothing

  friend bool operator==(const AccessoryConflictRow&, const AccessoryConflictRow&) = default;
};

// All of them when no accessory holds every word.
std::vector<AccessoryConflictRow> BuildConflictRows(const quern::ProjectorDatabase& catalogue,
                                                    quern::RowId projector, quern::RowId lens,
                                                    std::span<const std::string> free_words);

}  // namespace halvo
