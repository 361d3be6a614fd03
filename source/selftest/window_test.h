#pragma once

#include "host/location.h"
#include "report/window/report_dialog.h"

namespace halvo {

// Fills the open window with the demo content and has it render every frame. Once that is done, the window
// writes "dialog_test.txt" and its pictures into the folder, and closes.
void StartWindowSelfTest(ReportDialog& dialog, const host::Location& folder);

}  // namespace halvo
