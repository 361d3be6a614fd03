// The lists of accessories that a projector offers, for single cases and for the whole catalogue.
#pragma once

#include "parity/toolkit/operations.h"
#include "rules/model/accessory_list.h"

namespace halvo::parity {

json AccessoryChoicesToJson(const std::vector<AccessoryListEntry>& entries);

// Every projector of the current catalogue with each of its lenses, frames and accessories.
json AccessoryDbScan();

}  // namespace halvo::parity
