// Procedural casings in centimetres, the unit of the scene and of a projector's parameters; the rules of
// shapes.h and of the meshes work in metres. Points and directions are in the host's frame, whose z axis
// points from the front face into the body.
#pragma once

#include <string>

#include "engine/stack/projector_spec.h"
#include "rules/meshes/lens_placement.h"
#include "rules/projector/projector_parameters.h"

namespace halvo {

CasingPresetCm MakeCasingPreset(const BodyShape& body, const LensShape& lens);
CasingLensPlacement ToCentimetres(const LensPlacement& placement);

// Of a custom projector; a size that isn't positive has its default.
CasingPresetCm CustomCasingOf(const ProjectorParameters& p);

// SanitizeCustomBody, which returns a length that it accepts bit for bit.
void SanitizeLensParamsCm(CasingPresetCm& shape);
CasingLensPlacement LensPlacementCm(const CasingPresetCm& shape);

// What the texture of a casing shows. Casings of equal names share one material.
struct CasingTextureParams {
  double width = 80;
  double height = 40;
  double depth = 110;
  double lens_x = 0;  // on the front face
  double lens_y = 0;
  double lens_diameter = 10;
  bool branded = true;  // shows the wordmark
  Vector3D colour{1, 1, 1};

  friend bool operator==(const CasingTextureParams&, const CasingTextureParams&) = default;
};

// Of a custom projector. Any type of lens starts at the same place.
CasingTextureParams CustomBodyRecord(const ProjectorParameters& p, const Vector3D& colour);

// Without the wordmark, and white.
CasingTextureParams PlainCasingTexture(const CasingPresetCm& shape, const CasingLensPlacement& placement);

// Sizes to the millimetre, and the colour unless it is white.
std::string CustomCasingName(const CasingTextureParams& params);
inline bool BodyRecordsMatch(const CasingTextureParams& a, const CasingTextureParams& b) {
  return CustomCasingName(a) == CustomCasingName(b);
}

// The name of a coloured material: the label, and " #RRGGBB" unless the colour is white.
std::string ColourHexSuffix(const std::string& label, const Vector3D& colour);

}  // namespace halvo
