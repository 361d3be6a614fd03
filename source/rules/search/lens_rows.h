// The lenses and accessories that go with a projector. The free words of a search thin its lists, as far as
// some entry holds them.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

// With which a projector from the catalogue starts.
struct DefaultLens {
  quern::RowId lens_id = 0;  // 0: the projector has none
  double throw_ratio = 0;    // the smallest one of the lens
};

DefaultLens DefaultLensForProjector(const quern::ProjectorDatabase& catalogue, quern::RowId projector);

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

// What a lens does to an accessory, in a word.
struct AccessoryConflictEntry {
  quern::RowId accessory_id = 0;
  std::string_view kind;  // a constant: "Shadow", "Collides" or empty

  friend bool operator==(const AccessoryConflictEntry&, const AccessoryConflictEntry&) = default;
};

// The projector's own accessories, then those listed for it with the lens; with or without a conflict.
std::vector<AccessoryConflictEntry> AccessoryConflictList(const quern::ProjectorDatabase& catalogue,
                                                          quern::RowId projector, quern::RowId lens);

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
