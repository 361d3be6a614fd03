// What the user is told by work that runs in the background.
#pragma once

#include <chrono>
#include <string>
#include <thread>
#include <vector>

#include "headless/program.h"
#include "headless/script.h"
#include "host/main_loop.h"

namespace halvo {

inline std::vector<std::string> AwaitMessages(const host::Script& user) {
  for (int i = 0; i < 500 && user.Messages().empty(); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    host::RunPending();
  }
  return user.Messages();
}

}  // namespace halvo
