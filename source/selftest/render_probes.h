#pragma once

#include <functional>
#include <memory>
#include <string>

#include "host/document.h"
#include "rules/report/report_scene.h"
#include "selftest/results.h"

namespace halvo {

using ProgressLine = std::function<void(const std::string&)>;

// Renders single frames of the scene's first projector and of the view from the top.
void ProbeRenders(SelfTestResults& results, const host::Location& folder, const host::Document& document,
                  const ReportScene& scene, const ProgressLine& progress);

// Hands the scene to the host, and opens the report's window on it. That goes on with its own test.
void OpenWindowOnScene(SelfTestResults& results, const host::Location& folder,
                       std::unique_ptr<host::Document> document, const ProgressLine& progress);

}  // namespace halvo
