/*
 * Reads a beam of a case into the scene: the pose comes from the apex and the three axes, and the
 * cone adds the image and the light to that pose.
 */
#include "parity/toolkit/beams.h"

#include "engine/beam/scene_axes.h"

namespace halvo::parity {

Pose ConeFrameFromJson(const json& cone) {
  const Vector3D apex = PointToScene(Vector(cone, "apex"));
  return SceneFrameOfBeam(BeamFrameFromJson(cone), apex);
}

ProjectorCone ProjectorConeFromJson(const json& cone) {
  // Lengths go from metres to centimetres, so a screen_width of 2.5 becomes 250.
  return {.frame = ConeFrameFromJson(cone),
          .screen_width = Number(cone, "screen_width") * 100,
          .aspect = Number(cone, "aspect"),
          .throw_ratio = Number(cone, "throw_ratio"),
          .distance = Number(cone, "screen_distance") * 100,
          .shift_x = Number(cone, "shift_h"),
          .shift_y = Number(cone, "shift_v"),
          .lumens = Number(cone, "lumens"),
          .aperture_width = Number(cone, "aperture_width") * 100};
}

}  // namespace halvo::parity
