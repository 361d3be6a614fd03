// What lots need of the module around them: a folder for files, the projector database, the plug-ins
// that they build with, and the scene hook that keeps a scene's groups.
#pragma once

#include <gtest/gtest.h>

#include "files.h"
#include "headless/program.h"
#include "host/plugin.h"
#include "host/registration.h"
#include "projector/generator/projector_generator.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "shader/test_pattern_shader.h"
#include "small_objects/small_objects.h"

namespace halvo::parity {

class LotTest : public testing::Test {
 protected:
  LotTest() {
    host::RegisterSceneHook({.id = 1069639, .name = "Projector Interaction"},
                            [] { return std::make_unique<host::SceneHookPlugin>(); });
    RegisterProjectorGenerator();
    RegisterTestPatternShader();
    RegisterOpenBox();
    RegisterLensGenerator();
    RegisterFrameObject();
    quern::SharedDatabaseService().SetDatabaseCandidates({quern::DefaultProjectorDatabasePath()});
  }
  ~LotTest() override {
    quern::SharedDatabaseService().SetDatabaseCandidates({});
    host::ForgetRegistrations();
  }

  const test::TemporaryFolder folder;
};

}  // namespace halvo::parity
