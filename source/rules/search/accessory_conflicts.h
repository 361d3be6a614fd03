// What a lens does to the accessories of a projector, in words.
#pragma once

#include <string_view>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

struct AccessoryConflictEntry {
  quern::RowId accessory_id = 0;
  std::string_view kind;  // a constant: "Shadow", "Collides" or empty

  friend bool operator==(const AccessoryConflictEntry&, const AccessoryConflictEntry&) = default;
};

// The projector's own accessories, then those listed for it with the lens; with or without a conflict.
std::vector<AccessoryConflictEntry> AccessoryConflictList(const quern::ProjectorDatabase& catalogue,
                                                          quern::RowId projector, quern::RowId lens);

}  // namespace halvo
