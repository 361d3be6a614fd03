/*
 * Counts projectors by their ObjectMarkerHash, in a set that the document's scene hook holds, so
 * that one that registers twice counts once.
 */
#include "scene/projector_registry.h"

#include "scene/marker_hash.h"

namespace halvo {

void ProjectorRegistry::Register(const host::Object& projector) {
  const std::uint64_t key = ObjectMarkerHash(&projector);
  const std::lock_guard lock(mutex_);
  known_.insert(key);
}

std::size_t ProjectorRegistry::Size() const {
  const std::lock_guard lock(mutex_);
  return known_.size();
}

ProjectorRegistry* FindProjectorSceneHook(host::Document* document) {
  const host::SceneHook* hook = document ? document->FindSceneHook(kInteractionHook) : nullptr;
  auto* plugin = hook ? hook->PluginAs<ProjectorRegistryHook>() : nullptr;
  // Points into the hook's plugin and is good only as long as that lives.
  return plugin ? &plugin->registry : nullptr;
}

void ForwardToProjectorSceneHook(const host::Object& projector) {
  if (ProjectorRegistry* registry = FindProjectorSceneHook(projector.GetDocument())) {
    registry->Register(projector);
  }
}

}  // namespace halvo
