// An open document with everything that the scene hook works with, and a user who takes a rest now and then.
#pragma once

#include "headless/program.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/main_loop.h"
#include "interaction/projector_scene_hook.h"
#include "projector/stage.h"
#include "shader/test_pattern_shader.h"
#include "shell/projector_prefs.h"
#include "small_objects/small_objects.h"

namespace halvo {

class HookStage {
 public:
  HookStage() {
    RegisterProjectorSceneHook();
    RegisterTestPatternShader();
    RegisterOpenBox();
    RegisterLensGenerator();
    RegisterFrameObject();
    document_ = std::make_unique<host::Document>();
    host::SetActiveDocument(document_.get());
    LightByProjectors(false);
  }
  ~HookStage() {
    LightByProjectors(false);
    document_.reset();
    host::RunPending();
  }

  host::Document& Scene() { return *document_; }
  void Close() { document_.reset(); }
  host::Script& User() { return script_; }

  // The host evaluates whenever the scene has changed, and has time for everything that waits.
  void Settle() {
    for (int i = 0; i < 6; ++i) {
      if (document_) document_->Evaluate();
      script_.Advance(600);
    }
  }

  // Off: slides are luminous, and shown through cameras unless a projector keeps its light.
  static void LightByProjectors(bool on) {
    EditPrefs([&](host::Container& prefs) { prefs.Set(pref::kLuminousSlides, on ? 0.0 : 1.0); });
  }

 private:
  Stage stage_;
  host::Script script_;
  std::unique_ptr<host::Document> document_;
};

}  // namespace halvo
