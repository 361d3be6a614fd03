/*
 * Translates between the panel's eyes and what a projector stores about shown attributes. Reading
 * spreads the visibility mask and the separate switches into one boolean for each key; an eye then
 * toggles all its keys together, and writing gathers them again. Both directions walk the same key
 * table, so a key needs no code of its own.
 */
#include "windows/configuration/visibility_eyes.h"

#include <algorithm>
#include <limits>

#include "rules/projector/visibility_keys.h"

namespace halvo {
namespace {

// Bits 0 to 30, so every positive mask bit tests as set.
constexpr int32_t kAllBits = std::numeric_limits<int32_t>::max();
// Says "nothing": a mask of 0 is that of an old scene, where everything shows.
constexpr int32_t kUnusedBit = 1 << 3;

template <typename Condition>
std::vector<int32_t> KeysWhere(Condition condition) {
  std::vector<int32_t> keys;
  for (const VisibilityKey& each : kVisibilityKeys) {
    if (condition(each)) keys.push_back(each.key);
  }
  return keys;
}

}  // namespace

std::vector<int32_t> KeysOfEye(param::Id shown) {
  // Matches the one key of a parameter or, when given a group, all keys that belong to it.
  return KeysWhere([=](const VisibilityKey& each) { return each.shown == shown || each.group == shown; });
}

std::vector<int32_t> KeysOfMasterEye(bool custom) {
  // Keys with a group are those of a custom projector, those without one belong to the database
  // type.
  return KeysWhere([=](const VisibilityKey& each) { return (each.group != 0) == custom; });
}

bool AreAllShown(const host::Container& values, const std::vector<int32_t>& keys) {
  return std::all_of(keys.begin(), keys.end(), [&](int32_t key) { return values.GetBool(key, true); });
}

void ToggleVisibility(host::Container& values, const std::vector<int32_t>& keys) {
  // A mixed set is shown in full first: on and off become on and on, and the next toggle hides
  // both.
  const bool show = !AreAllShown(values, keys);
  for (const int32_t key : keys) values.Set(key, show);
}

void ReadVisibility(const host::Container& projector, host::Container& values) {
  const int32_t stored = projector.GetInt(param::kVisibilityMask);
  const int32_t mask = stored == 0 ? kAllBits : stored;
  for (const VisibilityKey& key : kVisibilityKeys) {
    values.Set(key.key, key.mask_bit ? (mask & key.mask_bit) != 0
                                     : projector.GetBool(key.own_switch, key.when_absent));
  }
}

void WriteVisibility(const host::Container& values, host::Container& projector) {
  int32_t mask = 0;
  for (const VisibilityKey& key : kVisibilityKeys) {
    const bool shown = values.GetBool(key.key, true);
    if (!key.mask_bit) {
      projector.Set(key.own_switch, shown);
    } else if (shown) {
      mask |= key.mask_bit;
    }
  }
  // A plain 0 would be read back as everything shown, hence the spare bit.
  projector.Set(param::kVisibilityMask, mask == 0 ? kUnusedBit : mask);
}

}  // namespace halvo
