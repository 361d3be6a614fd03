// Replays a file of JSON cases against the module's own calculations and writes what came out. Asked for on
// the host's command line with "-lv_calc_parity LOT CASES OUT", it runs once the host has started.
#pragma once

namespace halvo::parity {

// Arguments may be null. Returns whether a run is pending. Once the host has started there is nothing left to
// wait for, so it takes place at once.
bool ParseCalcParityOption(int argument_count, const char* const* arguments);

// Call it when the host has started. Returns whether a run took place and its result file is written; what
// the cases gave doesn't matter. Whatever failed makes it a failed run of the program.
bool CalcParityRunner();

}  // namespace halvo::parity
