#pragma once

#include "rules/report/report_scene.h"
#include "selftest/results.h"

namespace halvo {

// Plays a user in the report's editor, without a window.
void ReportEditorSelfTest(SelfTestResults& results, const ReportScene& scene);

}  // namespace halvo
