// The projectors' numbers on a view from the top.
#pragma once

#include <memory>
#include <vector>

#include "host/bitmap.h"
#include "host/document.h"
#include "rules/report/plan_labels.h"

namespace halvo {

// Where the active view of a scene shows its projectors, in a picture of that size.
std::vector<PlanMark> MarksOfProjectors(host::Document& scene, int width, int height);

void WritePlanLabels(const std::vector<PlanMark>& marks, std::unique_ptr<host::Bitmap>& plan);

}  // namespace halvo
