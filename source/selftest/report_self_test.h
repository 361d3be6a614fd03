// The installation report's self-test, switched on from the command line: "-lv_report_test FOLDER", with
// "-lv_report_scene FILE" for a scene and "-lv_report_render" to render it in the report's window.
#pragma once

namespace halvo {

// Remembers the switches. When the program has started already, the test runs at once. True when a folder is
// set; it still was before that run.
bool ParseReportTestOptions(int count, const char* const* arguments);

// True when a run took place, whatever it found. Marks the program as started, and a failed check as a failed
// run of the program.
bool ReportSelfTest();

}  // namespace halvo
