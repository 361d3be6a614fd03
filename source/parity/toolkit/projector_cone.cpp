/*
 * Reads a beam of a case into a cone of the scene, with the pose made first and the optical values
 * set beside it.
 */
#include "parity/toolkit/projector_cone.h"

#include "engine/beam/scene_axes.h"
#include "parity/toolkit/beam_frame.h"

namespace halvo::parity {

Pose ConeFrameFromJson(const json& cone) {
  const Vector3D apex = PointToScene(Vector(cone, "apex"));
  return SceneFrameOfBeam(BeamFrameFromJson(cone), apex);
}

ProjectorCone ProjectorConeFromJson(const json& cone) {
  // Metres times 100 give centimetres, while ratios, shifts and lumens pass unchanged. A key that
  // is absent throws.
  return {.frame = ConeFrameFromJson(cone),
          .screenWidth = Number(cone, "screen_width") * 100,
          .aspect = Number(cone, "aspect"),
          .throwRatio = Number(cone, "throw_ratio"),
          .distance = Number(cone, "screen_distance") * 100,
          .shiftX = Number(cone, "shift_h"),
          .shiftY = Number(cone, "shift_v"),
          .lumens = Number(cone, "lumens"),
          .apertureWidth = Number(cone, "aperture_width") * 100};
}

}  // namespace halvo::parity
