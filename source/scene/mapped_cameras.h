// The cameras in a projector's built rig, and the user's cameras below a projector that follow them.
#pragma once

#include <vector>

#include "scene/rig_search.h"

namespace halvo {

// A camera of the user that maps one of the projector's.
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
