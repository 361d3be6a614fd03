// The checks that need no scene file.
#pragma once

#include "host/location.h"
#include "rules/report/report_document.h"
#include "rules/report/report_scene.h"
#include "selftest/results.h"

namespace halvo {

void CheckReportTexts(SelfTestResults& results);
void CheckFrameLayouts(SelfTestResults& results, const ReportDocument& demo, const ReportScene& scene);
void CheckRigNotes(SelfTestResults& results);
void CheckReportStorage(SelfTestResults& results, ReportDocument demo);
void AppendFontLog(SelfTestResults& results);
// Writes pictures and PDF files of several reports into the folder.
void CheckReportPages(SelfTestResults& results, const host::Location& folder, const ReportScene& scene);

}  // namespace halvo
