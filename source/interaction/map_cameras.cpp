/*
 * Matches the map cameras below a projector with the cameras of its rig by their numbers, so that
 * a rebuilt rig finds the same map cameras again. MaintainMapCameras first deletes what has no
 * source or is there twice, then makes what is missing and has SyncMapCamera copy the settings.
 */
#include "interaction/map_cameras.h"

#include <algorithm>
#include <map>
#include <string_view>

#include "rules/projector/parameters.h"

namespace halvo {
namespace {

constexpr std::string_view kSingle = "LV_MapCamera";
constexpr std::string_view kOfStack = "LV_MapCamera_Unit";

// Older scenes have some without the module's mark.
bool IsMapCamera(const host::Object& object) {
  return IsMappedCamera(object) || (object.Type() == host::type::kCamera && object.Name() == kSingle);
}

// The number is stored in the camera because the name doesn't tell the units of a stack apart.
host::Object* MakeMapCamera(host::Object& projector, std::int32_t number) {
  auto camera = host::NewObject(host::type::kCamera);
  if (!camera) return nullptr;
  camera->SetName(std::string(number == 0 ? kSingle : kOfStack));
  camera->Data().Set(param::kCameraNumber, number);
  return projector.InsertFirst(std::move(camera));
}

}  // namespace

bool SyncMapCamera(host::Object& map_camera, host::Object& source) {
  const bool is_new = MarkModuleNode(map_camera);
  // The copy has to stand on the left: after a true is_new it would be skipped.
  return CopyCamera(source, map_camera) || is_new;
}

MapCameras MaintainMapCameras(host::Object& projector, std::span<const NumberedCamera> sources) {
  MapCameras result;
  std::map<std::int32_t, host::Object*> present;
  for (host::Object *child = projector.FirstChild(), *next; child; child = next) {
    next = child->Next();
    if (!IsMapCamera(*child)) continue;
    const std::int32_t number = child->Data().GetInt(param::kCameraNumber);
    const bool wanted = std::ranges::find(sources, number, &NumberedCamera::number) != sources.end();
    // With sources 0 and 1 and children 0, 1, 1 and 2, the second 1 fails to be inserted and 2
    // isn't wanted; both are deleted.
    if (wanted && present.try_emplace(number, child).second) continue;
    child->Remove();
    result.changed = true;
  }

  for (const NumberedCamera& source : sources) {
    const auto found = present.find(source.number);
    host::Object* camera = found != present.end() ? found->second : nullptr;
    if (!camera) {
      camera = MakeMapCamera(projector, source.number);
      if (!camera) continue;
      result.changed = true;
    }
    if (SyncMapCamera(*camera, *source.camera)) result.changed = true;
    result.cameras.push_back(camera);
  }
  return result;
}

}  // namespace halvo
