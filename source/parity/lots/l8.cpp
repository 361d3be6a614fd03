/*
 * Holds no L8 handlers, so any operation is refused.
 */
#include "parity/lots.h"

namespace halvo::parity {

json CalcParityLotL8(const std::string& operation, const json&) {
  RefuseOperation("unknown L8 function ", operation);
}

}  // namespace halvo::parity
