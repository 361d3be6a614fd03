// How the storage code reports a failure: a false result, and the reason for callers that want it.
#pragma once

#include <string>
#include <utility>

namespace quern {

inline bool Fail(std::string* message, std::string reason) {
  if (message) *message = std::move(reason);
  return false;
}

}  // namespace quern
