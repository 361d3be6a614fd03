/*
 * Finds projectors and cameras of a scene by key, and makes a camera choice out of a projector
 * under the projector's own key. The lookups return pointers into the scene's vectors, which hold
 * only until those vectors change.
 */
#include "rules/report/report_scene.h"

#include <algorithm>

namespace halvo {

const ReportProjectorRow* FindProjectorRow(const ReportScene& scene, std::string_view key) {
  const auto found = std::ranges::find(scene.projectors, key, &ReportProjectorRow::key);
  return found == scene.projectors.end() ? nullptr : &*found;
}

const ReportCameraChoice* FindCamera(const ReportScene& scene, std::string_view key) {
  const auto found = std::find_if(scene.cameras.begin(), scene.cameras.end(),
                                  [key](const ReportCameraChoice& camera) { return camera.key == key; });
  return found == scene.cameras.end() ? nullptr : &*found;
}

bool IsProjectorKey(std::string_view key) {
  return key.starts_with("proj:");
}

// The key stays the projector's, so FindProjectorRow still finds the row from the camera; look
// stays 0.
ReportCameraChoice CameraOf(const ReportProjectorRow& row) {
  return {.key = row.key,
          .label = "Camera: from " + row.label,
          .short_label = "From " + row.label,
          .resolution_x = row.resolution_x,
          .resolution_y = row.resolution_y};
}

}  // namespace halvo
