// The projectors of one document by their ObjectMarkerHash, as its scene hook keeps them.
#pragma once

#include <cstdint>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "host/document.h"
#include "host/plugin.h"

namespace halvo {

inline constexpr std::int32_t kInteractionHook = 1069639;

// Any thread may use it. It only grows: who was deleted resolves to nothing, and is found again after an
// undo.
class ProjectorRegistry {
 public:
  void Register(const host::Object& projector);

  std::size_t Size() const;
  // None for an unknown key and for a projector that is no longer in the document.
  host::Object* Find(std::uint64_t key, const host::Document& document) const;

 private:
  mutable std::mutex mutex_;
  std::unordered_map<std::uint64_t, host::Link> links_;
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
