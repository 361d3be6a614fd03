// Stacks of projectors as the cases write them, in metres.
#pragma once

#include "engine/stack/stack_layout.h"
#include "parity/toolkit/operations.h"

namespace halvo::parity {

// A projector with everything that its stack follows from.
struct StackCase {
  StackSettings settings;
  ProjectorSpec spec;

  StackLayout Resolve() const { return ResolveStackLayout(settings, &spec); }
};

// Every key may be absent. The choice of a frame is left to the caller.
StackCase StackCaseFromJson(const json& input);

// A stack that is already laid out: how many machines, and how far apart.
StackLayout StackLayoutFromJson(const json& stack);
json StackLayoutToJson(const StackLayout& layout);

}  // namespace halvo::parity
