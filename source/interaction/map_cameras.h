// Real cameras in the document that stand in for those of a projector's rig, which goes with each build.
// Textures can refer to them.
#pragma once

#include <span>
#include <vector>

#include "scene/mapped_cameras.h"

namespace halvo {

// Has the map camera see what its source sees. True when it didn't.
bool SyncMapCamera(host::Object& map_camera, host::Object& source);

struct MapCameras {
  std::vector<host::Object*> cameras;  // one for each source, unless the host refused it
  bool changed = false;                // one was made, deleted or changed
};
// The sources are what CollectProjectorCameras found in the projector's rig.
MapCameras MaintainMapCameras(host::Object& projector, std::span<const NumberedCamera> sources);

}  // namespace halvo
