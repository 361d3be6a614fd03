#include "parity/lots.h"

namespace halvo::parity {

json GeneratorLotL14(const std::string& operation, const json&) {
  RefuseOperation("generator: no L14 function ", operation);
}

}  // namespace halvo::parity
