// What follows in a document when one of its projectors changes its name, its values or its solo switch.
#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "host/document.h"

namespace halvo {

class WatchedProjectors {
 public:
  // On any thread; what needs the main thread is done there, or at the next pass on it.
  void WatchProjectorsOnExecute(host::Document& document);

 private:
  struct Known {
    std::uint32_t data_changes = 0;
    bool slide_is_current = false;
    std::string name;
  };
  std::unordered_map<std::uint64_t, Known> known_;
};

}  // namespace halvo
