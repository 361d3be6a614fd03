#pragma once

#include "rules/report/report_scene.h"

namespace halvo {

// Four projectors, two of them with stacks of two machines.
ReportScene MakeSampleScene();

// One stack whose second machine can't shift its lens as far as its slot asks.
ReportScene MakeRigScene();

}  // namespace halvo
