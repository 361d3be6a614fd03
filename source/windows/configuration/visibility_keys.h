// Which of its values a projector shows among its attributes.
#pragma once

#include <span>
#include <vector>

#include "host/container.h"

namespace halvo {

namespace visibility {
enum : int32_t {
  kDisplayTab = 1022,
  kSpecTab = 1023,
  kBodyGroup = 2001,
  kMatrixGroup = 2002,
  kOpticsGroup = 2003,
  kFrameGroup = 2004,
  kAll = 2020,  // of the present type of projector
};
}

struct VisibilityKey {
  int32_t key;
  int32_t mask_bit;  // in param::kVisibilityMask; 0: it has a parameter of its own
  int32_t parameter = 0;
  bool when_absent = true;
};
std::span<const VisibilityKey> VisibilityKeyTable();

// What an eye stands for: the members of a group, or itself alone.
std::vector<int32_t> KeysOfToggle(int32_t toggle, bool custom);

bool AreAllShown(const host::Container& values, const std::vector<int32_t>& keys);
// Shows all of them, or hides them when all are shown.
void ToggleVisibility(host::Container& values, const std::vector<int32_t>& keys);

void ReadVisibility(const host::Container& projector, host::Container& values);
void WriteVisibility(const host::Container& values, host::Container& projector);

}  // namespace halvo
