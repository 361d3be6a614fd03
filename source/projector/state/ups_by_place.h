// Which way was up in a projector's picture at the places where it stood lately. Undo that puts a group back
// restores the group alone: its projectors see no more than that they stand where they had stood.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <unordered_map>
#include <utility>

#include "engine/beam/beam_frame.h"

namespace halvo {

class UpsByPlace {
 public:
  static constexpr std::size_t kKept = 2048;  // at least so many, and at most twice as many

  void Remember(std::uint64_t place, const AimUpState& up) {
    if (latest_.size() >= kKept) earlier_ = std::exchange(latest_, {});
    latest_[place] = up;
  }

  std::optional<AimUpState> Find(std::uint64_t place) const {
    for (const auto* ups : {&latest_, &earlier_}) {
      if (const auto found = ups->find(place); found != ups->end()) return found->second;
    }
    return std::nullopt;
  }

 private:
  std::unordered_map<std::uint64_t, AimUpState> latest_, earlier_;
};

}  // namespace halvo
