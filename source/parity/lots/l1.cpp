#include "parity/lots.h"

namespace halvo::parity {

json CalcParityLotL1(const std::string& operation, const json&) {
  RefuseOperation("unknown function: ", operation);
}

}  // namespace halvo::parity
