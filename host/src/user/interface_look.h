#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <optional>

#include "host/bitmap.h"

namespace host {

// Colours and size of the interface. A Script changes them for as long as it lives.
struct InterfaceLook {
  std::atomic<double> scale = 1;
  std::mutex mutex;
  bool light = false;
  std::map<int32_t, std::optional<Rgb8>> changed;  // instead of the theme's; nothing: the host has none
};
InterfaceLook& TheLook();

}  // namespace host
