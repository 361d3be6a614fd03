// How far the numbers that describe a custom projector or a stack go, wherever they come from: the attribute
// page, the configuration panel or a file.
#pragma once

#include <optional>

#include "rules/projector/projector_parameters.h"

namespace halvo {

struct ParameterRange {
  double lowest = 0;
  double highest = 0;
};
// As the parameter counts. Nothing for one that takes every number.
std::optional<ParameterRange> RangeOfParameter(param::Id id);

void HoldParametersInRange(ProjectorParameters& p);

}  // namespace halvo
