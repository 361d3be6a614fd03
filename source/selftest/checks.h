// The parts of the report's self-test. Each appends to the results what it finds.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "host/document.h"
#include "host/location.h"
#include "rules/report/report_document.h"
#include "rules/report/report_scene.h"
#include "selftest/results.h"

namespace halvo {

class ReportDialog;

// Plays a user in the report's editor, without a window.
void ReportEditorSelfTest(SelfTestResults& results, const ReportScene& scene);

void CheckReportTexts(SelfTestResults& results);
void CheckFrameLayouts(SelfTestResults& results, const ReportDocument& demo, const ReportScene& scene);
void CheckRigNotes(SelfTestResults& results);
void CheckReportStorage(SelfTestResults& results, ReportDocument demo);
void AppendFontLog(SelfTestResults& results);
// Writes pictures and PDF files of several reports into the folder.
void CheckReportPages(SelfTestResults& results, const host::Location& folder, const ReportScene& scene);

struct SceneTest {
  host::Location folder;  // for the files that it leaves
  std::string scene;
  bool render = false;  // in the report's window
};
// Loads the scene, compares what stands in it with what the report says, and makes its report.
void CheckReportOfScene(SelfTestResults& results, const SceneTest& test);

using ProgressLine = std::function<void(const std::string&)>;

// Renders single frames of the scene's first projector and of the view from the top.
void ProbeRenders(SelfTestResults& results, const host::Location& folder, const host::Document& document,
                  const ReportScene& scene, const ProgressLine& progress);

// Hands the scene to the host, and opens the report's window on it. That goes on with its own test.
void OpenWindowOnScene(SelfTestResults& results, const host::Location& folder,
                       std::unique_ptr<host::Document> document, const ProgressLine& progress);

// Fills the open window with the demo content and has it render every frame. Once that is done, the window
// writes "dialog_test.txt" and its pictures into the folder, and closes.
void StartWindowSelfTest(ReportDialog& dialog, const host::Location& folder);

}  // namespace halvo
