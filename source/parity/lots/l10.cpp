/*
 * Refuses every L10 operation by name; the input is ignored.
 */
#include "parity/lots.h"

namespace halvo::parity {

json CalcParityLotL10(const std::string& operation, const json&) {
  RefuseOperation("no L10 function ", operation);
}

}  // namespace halvo::parity
