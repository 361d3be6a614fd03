#include "interaction/projector_scene_hook.h"

#include "host/application.h"
#include "host/registration.h"
#include "scene/manager_state.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

constexpr int kPriority = 3000;

}  // namespace

bool RegisterProjectorSceneHook() {
  return host::RegisterSceneHook(
      {.id = kInteractionHook, .name = "Projector Interaction", .level = 1, .priority = kPriority},
      std::make_unique<ProjectorSceneHook>);
}

void ProjectorSceneHook::AddToExecution(host::Node& hook, host::ExecutionList& list) {
  list.Add(hook, kPriority);
}

void ProjectorSceneHook::Execute(host::Node&, host::Document& document, const host::StopTest*, int, int) {
  if (&document != host::ActiveDocument()) return;
  if (ApplySoloToProjectors(CollectProjectorsUnder(document.FirstObject()))) host::PostChangeEvent();
}

}  // namespace halvo
