/*
 * Passes each L17 name to RefuseOperation and does nothing else.
 */
#include "parity/lots.h"

namespace halvo::parity {

json GeneratorLotL17(const std::string& operation, const json&) {
  RefuseOperation("generator: no L17 function ", operation);
}

}  // namespace halvo::parity
