/*
 * Answers every L15 operation with a refusal that names it.
 */
#include "parity/lots.h"

namespace halvo::parity {

json CalcParityLotL15(const std::string& operation, const json&) {
  RefuseOperation("generator: no L15 function ", operation);
}

}  // namespace halvo::parity
