/*
 * Has no L13 operations to run, so each name is refused.
 */
#include "parity/lots.h"

namespace halvo::parity {

json CalcParityLotL13(const std::string& operation, const json&) {
  RefuseOperation("generator: no L13 function ", operation);
}

}  // namespace halvo::parity
