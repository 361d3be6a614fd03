#pragma once

#include <optional>

namespace host {

// When the next timer falls due, by the host's clock in milliseconds.
std::optional<double> NextTimerDue();

}  // namespace host
