#pragma once

#include "parity/toolkit/operations.h"

namespace halvo::parity {

// Every name and text of the current catalogue, and fixed grids of everything else in the lot.
json NamingDbScan();

}  // namespace halvo::parity
