// A report without the window: "-lv_report_pdf FILE" on the command line writes that of the active scene.
#pragma once

#include <string>

#include "host/document.h"
#include "host/location.h"

namespace halvo {

// The scene's own report, or one with a picture from each projector when it has none. Waits for the renders.
// False with a sentence for the user; a picture that fails is only missing.
bool ExportSceneReport(const host::Document& document, const host::Location& file, std::string& error);

// Once the program has started, the report is written at once. True when a file is set.
bool ParseReportExportOption(int count, const char* const* arguments);

// True when a report was written. Marks the program as started.
bool RunReportExport();

}  // namespace halvo
