/*
 * Refuses all L4 operations, with the name in the message.
 */
#include "parity/lots.h"

namespace halvo::parity {

json GeneratorLotL4(const std::string& operation, const json&) {
  RefuseOperation("unknown function: ", operation);
}

}  // namespace halvo::parity
