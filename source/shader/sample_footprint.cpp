#include "shader/sample_footprint.h"

#include <algorithm>
#include <cmath>

namespace halvo {
namespace {

using host::Vector;

// The light that the ray aims at: the one nearest to its line, beyond the card.
std::optional<Vector> AimedLight(const host::VolumeData& volume, const Vector& direction) {
  std::optional<Vector> aimed;
  double nearest = 0;
  for (const Vector& light : volume.light_positions) {
    const Vector way = light - volume.hit_point;
    const double ahead = Dot(way, direction);
    const double aside = (way - direction * ahead).Length();
    if (ahead <= 0 || aside > 0.02 * ahead + 0.0001 || (aimed && aside >= nearest)) continue;
    aimed = light;
    nearest = aside;
  }
  return aimed;
}

}  // namespace

std::optional<double> EstimateSampleFootprint(const host::VolumeData& volume, double u, double v,
                                              double width, double height) {
  if (!volume.hit_polygon) return std::nullopt;
  const Vector& origin = volume.ray_origin;
  const Vector& hit = volume.hit_point;
  const double length = (hit - origin).Length();
  if (!(length > 1e-6)) return std::nullopt;
  const Vector direction = (hit - origin) * (1 / length);

  // The card has to fill its polygon, from the first corner along the edges to the second and the fourth.
  const auto& corners = *volume.hit_polygon;
  const Vector across = corners[1] - corners[0], along = corners[3] - corners[0];
  const double across2 = across.SquaredLength(), along2 = along.SquaredLength();
  if (!(across2 > 1e-12 && along2 > 1e-12)) return std::nullopt;
  const Vector place = hit - corners[0];
  const auto differs = [](double a, double b) { return !(std::abs(a - b) <= 0.002); };
  if (differs(Dot(place, across) / across2, u - std::floor(u))) return std::nullopt;
  if (differs(1 - Dot(place, along) / along2, v - std::floor(v))) return std::nullopt;

  const auto light = AimedLight(volume, direction);
  if (!light) return std::nullopt;

  // One pixel of the camera on the lit surface.
  const double depth = volume.parallel_camera ? 1 : (volume.world_to_camera * origin).z;
  if (!(std::abs(volume.pixel_scale) > 1e-12)) return std::nullopt;
  const double pixel = depth / volume.pixel_scale;
  if (pixel == 0 || !(std::abs(pixel) < 1e12)) return std::nullopt;

  // Its shadow on the card, as the light casts it.
  const Vector normal = Cross(across, along).Normalized();
  const Vector side =
      Cross(direction, std::abs(direction.y) < 0.9 ? Vector(0, 1, 0) : Vector(1, 0, 0)).Normalized();
  double footprint = 0;
  for (const Vector& step : {side, Cross(direction, side)}) {
    const Vector ray = origin + step * pixel - *light;
    const double towards = Dot(ray, normal);
    if (std::abs(towards) <= 1e-12) return std::nullopt;
    const Vector moved = *light + ray * (Dot(hit - *light, normal) / towards) - hit;
    footprint = std::max({footprint, std::abs(Dot(moved, across) / across2 * width),
                          std::abs(Dot(moved, along) / along2 * height)});
  }
  return footprint > 0 && footprint < 1e6 ? std::optional(footprint) : std::nullopt;
}

}  // namespace halvo
