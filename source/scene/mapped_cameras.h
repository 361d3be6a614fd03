// The cameras in a projector's built rig, and those that the module keeps below the projector to map them:
// they stay when the rig is built anew, so that textures can refer to them.
#pragma once

#include <vector>

#include "scene/rig_search.h"

namespace halvo {

// The module made the node and may delete it again.
bool IsModuleNode(const host::Node& node);
// True when it lacked some of the mark.
bool MarkModuleNode(host::Node& node);

// The module's own, which maps one of a projector's.
bool IsMappedCamera(const host::Object& object);

// The numbered cameras of a built rig; without any, its only camera as number 0.
std::vector<NumberedCamera> CollectProjectorCameras(host::Object* rig);

// Focal length, film and its offset; the second one also the place in the world. What is equal already is not
// written. True when something was.
bool CopyCameraLens(host::Object& from, host::Object& to);
bool CopyCamera(host::Object& from, host::Object& to);

// Puts each mapped camera where the camera of its number is in the built rig, with the same lens. What is in
// place already is not written.
void SyncMappedCameras(host::Object& projector);

}  // namespace halvo
