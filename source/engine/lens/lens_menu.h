// The lenses of a projector as lists and menus show them.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/lens/lens_throw_windows.h"
#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

// In catalogue order the catalogue's own list is sorted by range alone, otherwise by range and name.
std::vector<const quern::LensRow*> LensMenuOfProjector(const quern::ProjectorDatabase& catalogue,
                                                       std::int32_t projector_id, bool catalogue_order);

void SortLensesForDisplay(const quern::ProjectorDatabase& catalogue, std::int32_t projector_id,
                          std::vector<const quern::LensRow*>& lenses, bool by_range_only);

// Of these lenses, the current one and those that can make the ratio. A lens without a window stays.
std::vector<std::int32_t> LensesOfferedInMenu(std::span<const std::int32_t> lens_ids,
                                              std::span<const LensThrowWindow> windows,
                                              std::int32_t current_lens_id, bool lens_locked, double ratio);

}  // namespace halvo
