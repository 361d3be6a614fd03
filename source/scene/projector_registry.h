// How many projectors one document has had, as its scene hook counts them.
#pragma once

#include <cstdint>
#include <mutex>
#include <unordered_set>

#include "host/document.h"
#include "host/plugin.h"

namespace halvo {

inline constexpr std::int32_t kInteractionHook = 1069639;

// Any thread may use it. It only grows: who was deleted may come back with an undo, and is still one.
class ProjectorRegistry {
 public:
  void Register(const host::Object& projector);

  std::size_t Size() const;

 private:
  mutable std::mutex mutex_;
  std::unordered_set<std::uint64_t> known_;  // by ObjectMarkerHash
};

// What the lower rooms know of the scene hook "Projector Interaction".
class ProjectorRegistryHook : public host::SceneHookPlugin {
 public:
  ProjectorRegistry registry;
};

// None without a document, or when it has no such hook.
ProjectorRegistry* FindProjectorSceneHook(host::Document* document);

// A projector makes itself known to the hook of its document, if there is one.
void ForwardToProjectorSceneHook(const host::Object& projector);

}  // namespace halvo
