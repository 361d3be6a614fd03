// Shows the slides of projectors that have no light of their own: a texture on everything that stands in the
// view of one of their cameras, mapped through that camera.
//
// What is expensive happens for what has changed since the last run alone.
#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/geometry/view_pyramid.h"
#include "host/document.h"
#include "interaction/receivers.h"

namespace halvo {

class CameraMapping {
 public:
  struct Outcome {
    bool changed = false;  // the document
    bool pending = false;  // a texture waits for its camera to rest: run again
  };
  Outcome Update(host::Document& document, std::span<host::Object* const> projectors);

  // The next run looks at every object again.
  void Forget() { *this = {}; }

 private:
  // Nodes are remembered by their numbers: they may be deleted between two runs.
  using NodeIds = std::unordered_set<std::uint64_t>;

  struct CameraState {
    std::uint64_t camera_key = 0;
    std::uint64_t material_key = 0;
    NodeIds visible;
    NodeIds pending;  // left its view while it moved, and keep their texture until it rests
    int runs_at_rest = 0;
    std::uint64_t run = 0;
  };
  struct MapCamera {
    host::Object* projector;
    host::Object* camera;
    double aspect;
    bool projecting;
    ViewPyramid pyramid;
    std::uint64_t camera_key;
    const host::Material* material = nullptr;
    CameraState* state = nullptr;
  };
  struct Projector {
    std::uint64_t key = 0;
    std::vector<MapCamera> cameras;
    std::uint64_t run = 0;
  };
  struct Receiver {
    host::Object* object = nullptr;
    std::uint64_t key = 0;
    std::uint32_t content = 0;
    BoxCorners corners;
    std::uint64_t run = 0;
  };

  bool CollectCameras(std::span<host::Object* const> projectors);
  void FollowReceivers(std::span<const SceneObject> objects);
  void FollowCameras();
  void FollowMovedCamera(MapCamera& camera);
  void FollowRestingCamera(MapCamera& camera);
  bool SyncTags(host::Object& object, bool receives);

  std::uint64_t run_ = 0;
  bool has_run_ = false;
  std::unordered_map<std::uint64_t, Projector> projectors_;
  std::unordered_map<std::uint64_t, CameraState> states_;
  std::unordered_map<std::uint64_t, Receiver> receivers_;

  // Of the present run.
  std::vector<MapCamera> cameras_;
  std::vector<std::uint64_t> changed_receivers_;
  NodeIds dirty_;  // their textures have to be looked at
};

// Removes every map camera and mapped texture of the module. Answers how many there were.
int RemoveModuleCamerasAndTags(host::Object* first);

}  // namespace halvo
