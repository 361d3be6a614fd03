#pragma once

#include <string>

#include "host/location.h"
#include "selftest/results.h"

namespace halvo {

struct SceneTest {
  host::Location folder;  // for the files that it leaves
  std::string scene;
  bool render = false;  // in the report's window
};

// Loads the scene, compares what stands in it with what the report says, and makes its report.
void CheckReportOfScene(SelfTestResults& results, const SceneTest& test);

}  // namespace halvo
