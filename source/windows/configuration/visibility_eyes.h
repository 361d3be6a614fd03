// Which of its values a projector shows among its attributes, as the panel's eyes have it.
#pragma once

#include <vector>

#include "host/container.h"
#include "rules/projector/parameters.h"

namespace halvo {

// What an eye stands for: a parameter, or all fields of a group.
std::vector<int32_t> KeysOfEye(param::Id shown);
// All of one type of projector.
std::vector<int32_t> KeysOfMasterEye(bool custom);

bool AreAllShown(const host::Container& values, const std::vector<int32_t>& keys);
// Shows all of them, or hides them when all are shown.
void ToggleVisibility(host::Container& values, const std::vector<int32_t>& keys);

void ReadVisibility(const host::Container& projector, host::Container& values);
void WriteVisibility(const host::Container& values, host::Container& projector);

}  // namespace halvo
