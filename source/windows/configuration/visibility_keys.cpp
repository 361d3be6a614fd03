/*
 * Keeps the table of attributes that can be shown or hidden, and moves their state between a
 * projector and the panel's values. A key is stored either as a bit of the shared mask or, where
 * it has no bit, in a boolean parameter of its own. Toggles are resolved to lists of keys, on
 * which the showing and hiding works.
 */
#include "windows/configuration/visibility_keys.h"

#include <algorithm>
#include <limits>

#include "rules/projector/parameters.h"

namespace halvo {
namespace {

// Each row is a key, its mask bit, and for a bit of 0 the parameter that holds it. Bit 3 has to
// stay free, because kUnusedBit relies on it, and the bits must keep their places for stored
// scenes to read the same.
constexpr VisibilityKey kKeys[] = {
    {1020, 1 << 0},
    {1021, 1 << 1},
    {visibility::kDisplayTab, 1 << 2},
    {visibility::kSpecTab, 0, param::kShowSpecification},
    // The body, the matrix, the optics and the frame.
    {1301, 1 << 4},
    {1302, 1 << 5},
    {1303, 1 << 6},
    {1304, 1 << 7},
    {1305, 1 << 8},
    {1306, 1 << 9},
    {1307, 1 << 10},
    {1308, 1 << 11},
    {1309, 1 << 12},
    {1310, 1 << 13},
    {1311, 1 << 14},
    {1312, 1 << 15},
    {1313, 1 << 16},
    {1314, 1 << 17},
    {1315, 1 << 18},
    {1316, 1 << 19},
    {1317, 1 << 20},
    {1318, 1 << 21},
    {1319, 1 << 22},
    {1320, 1 << 23},
    {1321, 1 << 24},
    {1322, 1 << 25},
    {1328, 0, param::kShowLensL2},
    {1329, 0, param::kShowLensL3},
    {1330, 0, param::kShowLensRotation},
    {1331, 0, param::kShowOpticalCentreX, false},
    {1332, 0, param::kShowOpticalCentreY, false},
};

constexpr int32_t kAllBits = std::numeric_limits<int32_t>::max();
// Says "nothing": a mask of 0 is that of an old scene, where everything shows.
constexpr int32_t kUnusedBit = 1 << 3;

bool IsDatabaseKey(int32_t key) {
  // Holds because the database keys, 1020 to 1023, lie below all custom ones, which start at 1301.
  // A new key has to respect that split.
  return key <= visibility::kSpecTab;
}

bool IsInGroup(int32_t key, int32_t group) {
  const auto within = [key](int32_t first, int32_t last) { return key >= first && key <= last; };
  switch (group) {
    case visibility::kBodyGroup:
      return within(1301, 1303);
    case visibility::kMatrixGroup:
      return within(1304, 1306);
    case visibility::kOpticsGroup:
      // The later optics keys, 1328 to 1332, don't adjoin the first ones, so the group has two
      // ranges.
      return within(1307, 1317) || within(1328, 1332);
    case visibility::kFrameGroup:
      return within(1318, 1322);
    default:
      // A toggle that is no group stands for the key with its own number.
      return key == group;
  }
}

}  // namespace

std::span<const VisibilityKey> VisibilityKeyTable() {
  return kKeys;
}

std::vector<int32_t> KeysOfToggle(int32_t toggle, bool custom) {
  std::vector<int32_t> keys;
  for (const VisibilityKey& each : kKeys) {
    const bool belongs =
        toggle == visibility::kAll ? IsDatabaseKey(each.key) != custom : IsInGroup(each.key, toggle);
    if (belongs) keys.push_back(each.key);
  }
  return keys;
}

bool AreAllShown(const host::Container& values, const std::vector<int32_t>& keys) {
  // A key that was never set counts as shown, and so does an empty list as a whole.
  return std::all_of(keys.begin(), keys.end(), [&](int32_t key) { return values.GetBool(key, true); });
}

void ToggleVisibility(host::Container& values, const std::vector<int32_t>& keys) {
  const bool show = !AreAllShown(values, keys);
  for (const int32_t key : keys) values.Set(key, show);
}

void ReadVisibility(const host::Container& projector, host::Container& values) {
  const int32_t stored = projector.GetInt(param::kVisibilityMask);
  const int32_t mask = stored == 0 ? kAllBits : stored;
  for (const VisibilityKey& key : kKeys) {
    // when_absent matters just for keys without a bit: the two optical centres are hidden in a
    // projector that has never stored them.
    values.Set(key.key,
               key.mask_bit ? (mask & key.mask_bit) != 0 : projector.GetBool(key.parameter, key.when_absent));
  }
}

void WriteVisibility(const host::Container& values, host::Container& projector) {
  int32_t mask = 0;
  for (const VisibilityKey& key : kKeys) {
    const bool shown = values.GetBool(key.key, true);
    if (!key.mask_bit) {
      projector.Set(key.parameter, shown);
    } else if (shown) {
      // With just 1020 and 1301 shown among the mask's keys, the mask becomes 1 + 16 = 17.
      mask |= key.mask_bit;
    }
  }
  // With none of them shown it becomes 8, which matches no key when read back, whereas 0 would
  // show them all.
  projector.Set(param::kVisibilityMask, mask == 0 ? kUnusedBit : mask);
}

}  // namespace halvo
