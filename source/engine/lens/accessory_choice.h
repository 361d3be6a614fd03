// Choice parameters that list a few built-in entries and then accessories from the catalogue.
#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

namespace halvo {

constexpr std::int32_t kFirstAccessoryChoice = 1000;  // values up to here are built-in entries
constexpr std::int32_t kCustomFrameChoice = 1;        // of the frame choice

constexpr std::int32_t EncodeAccessoryChoice(std::int32_t accessory_id) {
  constexpr std::int32_t kLastAccessory = std::numeric_limits<std::int32_t>::max() - kFirstAccessoryChoice;
  return std::min(accessory_id, kLastAccessory) + kFirstAccessoryChoice;
}

// 0 for a built-in entry.
constexpr std::int32_t DecodeAccessoryChoice(std::int32_t choice) {
  return choice <= kFirstAccessoryChoice ? 0 : choice - kFirstAccessoryChoice;
}

constexpr bool AccessoryChoiceIs(std::int32_t choice, std::int32_t accessory_id) {
  return accessory_id > 0 && DecodeAccessoryChoice(choice) == accessory_id;
}

// Older scenes have a switch for the custom frame, which counts while nothing is chosen.
constexpr std::int32_t ResolveStackFrameChoice(std::int32_t frame_choice, bool custom_frame) {
  return frame_choice == 0 && custom_frame ? kCustomFrameChoice : frame_choice;
}

}  // namespace halvo
