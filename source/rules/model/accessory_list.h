// The frames and accessories that the catalogue has for a projector, and the lists in which a user chooses.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

namespace accessory_conflict {
constexpr std::int32_t kNone = 0;
constexpr std::int32_t kShadowed = 1;  // by the lens
constexpr std::int32_t kCollides = 2;  // with the lens
}  // namespace accessory_conflict

struct AccessoryFacts {
  quern::RowId accessory_id = 0;
  std::string label;
  std::string reference;
  std::string type_name;
  bool is_frame = false;
  std::string frame_type_name;
  std::int32_t conflict = accessory_conflict::kNone;

  const std::string& Name() const { return label.empty() ? reference : label; }
};

// A line of a choice list.
struct AccessoryListEntry {
  quern::RowId accessory_id = 0;
  std::int32_t choice_value = 0;  // what a choice parameter stores
  bool is_frame = false;
  std::string name;
  std::string kind;
  std::string display_text;
  std::int32_t conflict = accessory_conflict::kNone;
  bool collides = false;
};

// Lens caps come with a lens by themselves: nobody chooses them.
bool IsLensCap(const std::string& type_name);
bool IsLensCapAccessory(const quern::ProjectorDatabase& catalogue, const quern::AccessoryRow& accessory);

// In ascending order of their ids. Without a lens (0 or less) nothing conflicts.
std::vector<AccessoryFacts> CollectAccessoryFacts(const quern::ProjectorDatabase& catalogue,
                                                  quern::RowId projector, quern::RowId lens);

// Either the frames or the other accessories without the lens caps, sorted by their display text.
std::vector<AccessoryListEntry> MakeAccessoryListEntries(const std::vector<AccessoryFacts>& facts,
                                                         bool frames);
std::vector<AccessoryListEntry> BuildAccessoryList(const quern::ProjectorDatabase& catalogue,
                                                   quern::RowId projector, quern::RowId lens, bool frames);

}  // namespace halvo
