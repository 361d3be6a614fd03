// The marker that stands where a "Sonde" measures: a map pin whose head is the measured point.
#pragma once

#include "rules/meshes/mesh_data.h"

namespace halvo {

// About 0.24 x 0.51 x 1 units times the scale; the pin points along -z.
FaceListMesh BuildSondeMarkerMesh(bool detailed, double scale);

}  // namespace halvo
