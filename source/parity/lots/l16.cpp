/*
 * Every L16 operation is refused, whatever its input holds.
 */
#include "parity/lots.h"

namespace halvo::parity {

json CalcParityLotL16(const std::string& operation, const json&) {
  RefuseOperation("manager: no L16 function ", operation);
}

}  // namespace halvo::parity
