/*
 * Runs no L2 operation; every name ends in a refusal.
 */
#include "parity/lots.h"

namespace halvo::parity {

json GeneratorLotL2(const std::string& operation, const json&) {
  RefuseOperation("unknown or Blender-only function: ", operation);
}

}  // namespace halvo::parity
