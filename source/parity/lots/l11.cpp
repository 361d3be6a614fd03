/*
 * Turns down any L11 operation without reading its input.
 */
#include "parity/lots.h"

namespace halvo::parity {

json CalcParityLotL11(const std::string& operation, const json&) {
  RefuseOperation("unknown L11 function ", operation);
}

}  // namespace halvo::parity
