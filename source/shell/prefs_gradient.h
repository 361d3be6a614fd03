#pragma once

#include <optional>
#include <span>

#include "host/container.h"
#include "host/gradient.h"

namespace halvo {

// The gradient of the preferences page, which fades the beams in the viewport. Its knots are stored one by
// one among the preferences, without their colours: only the brightness counts.

host::Gradient DefaultPrefsGradient();
// As stored, or the default one.
host::Gradient ReadPrefsGradient();

bool HasPrefsGradientKnots(const host::Container& container);
// Nothing when fewer than two knots are stored.
std::optional<host::Gradient> GradientFromPrefKnots(const host::Container& container);
void WritePrefsGradientKnots(host::Container& container, const host::Gradient& gradient);

// Brightness from one end of the gradient to the other, evenly spaced. False, and nothing written, for fewer
// than two values or when the host can't prepare the gradient.
bool SampleGradient(const host::Document* document, std::span<double> values);

}  // namespace halvo
