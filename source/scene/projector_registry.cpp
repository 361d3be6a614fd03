#include "scene/projector_registry.h"

#include "scene/marker_hash.h"

namespace halvo {

void ProjectorRegistry::Register(const host::Object& projector) {
  const std::uint64_t key = ObjectMarkerHash(&projector);
  const std::lock_guard lock(mutex_);
  links_.insert_or_assign(key, host::Link(&projector));
}

std::size_t ProjectorRegistry::Size() const {
  const std::lock_guard lock(mutex_);
  return links_.size();
}

host::Object* ProjectorRegistry::Find(std::uint64_t key, const host::Document& document) const {
  const std::lock_guard lock(mutex_);
  const auto found = links_.find(key);
  return found == links_.end() ? nullptr : found->second.ResolveAs<host::Object>(&document);
}

ProjectorRegistry* FindProjectorSceneHook(host::Document* document) {
  const host::SceneHook* hook = document ? document->FindSceneHook(kInteractionHook) : nullptr;
  auto* plugin = hook ? hook->PluginAs<ProjectorRegistryHook>() : nullptr;
  return plugin ? &plugin->registry : nullptr;
}

void ForwardToProjectorSceneHook(const host::Object& projector) {
  if (ProjectorRegistry* registry = FindProjectorSceneHook(projector.GetDocument())) {
    registry->Register(projector);
  }
}

}  // namespace halvo
