// A table as strips: one for each row, with the head to repeat on every page.
#pragma once

#include <vector>

#include "rules/report/report_strips.h"
#include "rules/report/report_tables.h"

namespace halvo {

std::vector<Strip> TableStrips(const ReportTable& table);

}  // namespace halvo
