// The settings of a projector's test card, which its page shows as if they were its own. They are kept by the
// "Test Pattern" shader of its slide, under a number that is kCardSettings lower.
#pragma once

#include <cstdint>
#include <span>

#include "host/object.h"
#include "projector/state/projector_state.h"

namespace halvo {

constexpr std::int32_t kCardSettings = 41000;
constexpr bool IsCardSetting(std::int32_t id) {
  return id >= 41900 && id <= 42300;
}

// Those of a new card while the projector has no slide.
host::Value GetCardSetting(const host::Object& projector, std::int32_t id);
// Makes the slide when there is none, which only the main thread can.
void SetCardSetting(Projector projector, std::int32_t id, const host::Value& value);

// Of what the projector draws over the view and its card: how many are on.
struct DrawnSwitches {
  int count = 0;
  int total = 0;
};
DrawnSwitches CountDrawnSwitches(const host::Object& projector);

// Everything on, or everything off.
void SwitchDrawing(Projector projector, bool on);
// Display and test card as a new projector has them.
void ResetDisplay(Projector projector);

}  // namespace halvo
