#pragma once

#include "rules/report/report_document.h"
#include "rules/report/report_scene.h"

namespace halvo {

// A report to start from: what the scene has, in pictures and tables. Works for a scene without projectors.
ReportDocument MakeDemoReport(const ReportScene& scene);

}  // namespace halvo
