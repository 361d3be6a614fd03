// One projector beam, and the illuminance that it puts on points of the scene.
// Everything here is in the engine's space: metres, Z up.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/geometry/matrix4x4.h"

namespace halvo {

struct BeamModel {
  std::string name;
  // The light leaves the apex (column 3) along the local -Z, +Y is up and +X is left. So the matrix mirrors:
  // its determinant is negative, and it is no rotation to be repaired.
  Matrix4x4 cone_world;
  double screen_width = 0;
  double aspect = 1;            // height over width
  double nominal_distance = 0;  // throw ratio x width: where the lens shifts are measured
  double screen_distance = 0;   // where the image is screen_width wide
  double lens_shift_h = 0;
  double lens_shift_v = 0;  // like lens_shift_h in image widths, unless shift_base_is_height
  double matrix_width = 1;
  double lumens = 0;
  double aperture_width = 0;  // width and height of the beam at the apex
  bool shift_base_is_height = false;

  // Without a size a beam lights nothing.
  bool IsSized() const { return screen_width > 0 && aspect > 0 && screen_distance > 0; }
  double ImageHeight() const { return screen_width * aspect; }
  // What a vertical lens shift of 1 moves the image by.
  double VerticalShiftBase() const { return shift_base_is_height ? ImageHeight() : screen_width; }
};

// The axes are taken as they come, neither normalised nor checked.
BeamModel MakeBeamModel(std::string name, const Vector3D& apex, const Vector3D& right, const Vector3D& up,
                        const Vector3D& forward, double screen_width, double aspect, double throw_ratio,
                        double screen_distance, double lens_shift_h, double lens_shift_v, double lumens,
                        double aperture_width);

// Whether the point lies inside the beam, borders included. A beam without lumens lights its points with 0
// lux. `world_to_beam` is the inverse of cone_world, which callers with many points keep.
bool LuxAtPoint(const BeamModel& beam, const Matrix4x4& world_to_beam, const Vector3D& point, double& lux);

// The same with the distance from the apex. Throws when the beam has a size but its frame has no inverse.
bool LuxAndDistanceAtPoint(const BeamModel& beam, const Vector3D& point, double& lux, double& distance);

// The width of one projected pixel at the depth of the point, wherever it lies across the beam.
double PixelSizeMmAtPoint(const BeamModel& beam, const Vector3D& point, std::int32_t columns);

double LensApertureWidth(bool custom_lens, bool has_database_geometry, double custom_diameter,
                         double database_diameter);

struct BeamContribution {
  std::size_t beam_index = 0;
  std::string name;
  double lux = 0;
  double distance = 0;
};

struct LuxBreakdown {
  double total = 0;
  std::vector<BeamContribution> contributions;  // the brightest first
};

// Whether the way from the beam to the point is blocked. An empty function blocks nothing.
using BeamBlocked = std::function<bool(std::size_t beam_index, const BeamModel& beam, const Vector3D& point)>;

LuxBreakdown LuxContributionsAtPoint(const std::vector<BeamModel>& beams, const Vector3D& point,
                                     const BeamBlocked& blocked);
// For many points: the inverse of each beam's cone_world is the caller's.
LuxBreakdown LuxContributionsAtPoint(const std::vector<BeamModel>& beams,
                                     const std::vector<Matrix4x4>& world_to_beams, const Vector3D& point,
                                     const BeamBlocked& blocked);

// Of the way from a lens to a lit point, what a shadow test leaves out at either end, so that neither the
// lens nor the lit surface itself blocks.
inline constexpr double kSegmentMargin = 0.001;

// The straight way from a beam to a lit point as a ray test sees it, in any unit of length, without the
// margin at both ends.
struct OcclusionSegment {
  bool valid = false;
  Vector3D origin;
  Vector3D direction;
  double length = 0;            // between the two points
  double max_hit_distance = 0;  // from the origin

  OcclusionSegment() = default;
  // Invalid unless the points lie further apart than the minimum.
  OcclusionSegment(const Vector3D& from, const Vector3D& to, double minimum_length);
};

inline bool SegmentBlocksAt(const OcclusionSegment& segment, double hit_distance) {
  return segment.valid && hit_distance < segment.max_hit_distance;
}

// Whether a surface that a ray hits shadows the beam. A gate shadows even the projector it belongs to, except
// on the face that carries the slide.
constexpr bool OccluderShadowsBeam(bool of_emitter, bool is_gate, bool on_slide_face) {
  return is_gate ? !on_slide_face : !of_emitter;
}

}  // namespace halvo
