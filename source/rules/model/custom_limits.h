// How far the fields of a custom projector go, wherever their values come from: its page, the configuration
// panel or a file.
#pragma once

#include <optional>

#include "rules/projector/projector_parameters.h"

namespace halvo {

struct FieldRange {
  double lowest = 0;
  double highest = 0;
};
// As the parameter counts. Nothing for a field that takes every number, and for other parameters.
std::optional<FieldRange> RangeOfCustomField(param::Id id);

void HoldCustomFieldsInRange(ProjectorParameters& p);

}  // namespace halvo
