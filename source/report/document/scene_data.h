#pragma once

#include "host/document.h"
#include "rules/report/report_scene.h"

namespace halvo {

// What a report says of a scene. The scene must have been evaluated. Projectors come in the order of the
// hierarchy.
ReportScene CollectReportScene(const host::Document& document);

// The key of a projector ("proj:") or of a camera of the scene ("cam:").
std::string ProjectorKey(const host::Object& projector);
std::string CameraKey(const host::Object& camera);

// The cameras that a report can look through, without the module's own.
std::vector<host::Object*> CollectSceneCameras(const host::Document& document);

}  // namespace halvo
