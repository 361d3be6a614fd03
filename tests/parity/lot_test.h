// What lots need of the module around them: a place for scratch files, the projector database, the plug-ins
// that they build with, and the scene hook that keeps a scene's groups.
#pragma once

#include <cstdlib>

#include "host/plugin.h"
#include "host/registration.h"
#include "parity/files.h"
#include "projector/projector_generator.h"
#include "projector/small_objects.h"
#include "projectordatabase/loader.h"
#include "projectordatabase/service.h"
#include "shader/test_pattern_shader.h"

namespace halvo::parity {

class LotTest : public FolderTest {
 protected:
  LotTest() {
    setenv("TMPDIR", folder.c_str(), 1);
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
    unsetenv("TMPDIR");
  }
};

}  // namespace halvo::parity
