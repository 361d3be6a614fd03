/*
 * Maps the name of a lot to the function that calculates it, using one constant table.
 */
#include "parity/replay/lots.h"

#include <algorithm>

namespace halvo::parity {
namespace {

struct NamedLot {
  std::string_view name;
  CalcParityLot run;
};

// The name in a row is what a request must give; the function's own name plays no part in the
// search.
constexpr NamedLot kCalcParityLotTable[] = {
    {"adapter", CalcParityLotAdapter}, {"L1", CalcParityLotL1},   {"L2", GeneratorLotL2},
    {"L3", CalcParityLotL3},           {"L4", GeneratorLotL4},    {"L5", GeneratorLotL5},
    {"L6", CalcParityLotL6},           {"L7", CalcParityLotL7},   {"L8", CalcParityLotL8},
    {"L10", CalcParityLotL10},         {"L11", CalcParityLotL11}, {"L12", CalcParityLotL12},
    {"L13", CalcParityLotL13},         {"L14", GeneratorLotL14},  {"L15", CalcParityLotL15},
    {"L16", CalcParityLotL16},         {"L17", GeneratorLotL17},  {"L18", GeneratorLotL18},
};

}  // namespace

// Names must match exactly, including case. A name without a row, such as "L9", gives null, which
// the caller has to test before calling.
CalcParityLot FindLot(std::string_view name) {
  const auto* lot = std::find_if(std::begin(kCalcParityLotTable), std::end(kCalcParityLotTable),
                                 [name](const NamedLot& row) { return row.name == name; });
  return lot == std::end(kCalcParityLotTable) ? nullptr : lot->run;
}

}  // namespace halvo::parity
