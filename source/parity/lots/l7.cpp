/*
 * Rejects each L7 operation by name and leaves its input unread.
 */
#include "parity/lots.h"

namespace halvo::parity {

json CalcParityLotL7(const std::string& operation, const json&) {
  RefuseOperation("unknown L7 function: ", operation);
}

}  // namespace halvo::parity
