// What a stack adds up to, and the lens shift of each of its machines, in words.
#pragma once

#include <string>
#include <vector>

#include "rules/projector/optics_input.h"

namespace halvo {

// Follows a sentence: it begins with a blank.
std::string FormatFrameStackLimit(const StackLayout& stack);

// The three lines of the summary, and the rows of the machines, empty ones included.
std::vector<ParameterText> FormatStackingSummary(const ProjectorParameters& p,
                                                 const ProjectorSources& sources);

}  // namespace halvo
