/*
 * Works out how much light, and of what colour, reaches a point on a body. The constructor turns
 * each collected light into what the tests need: its inverse matrix, its cone and the meshes it
 * passes by. At rules lights out one by one, looks for something solid in the way, and has
 * ColourThroughPanes tint what is left. The bodies are held by reference, so they must outlive
 * this object and keep the numbering of their meshes.
 */
#include "lights.h"

#include <algorithm>
#include <cmath>

#include "host/border.h"
#include "host/include_list.h"
#include "texture_point.h"

namespace host {
namespace {

std::vector<bool> MeshesPassedBy(const Object& light, const Document& document, const Bodies& bodies) {
  std::vector<bool> passed(bodies.meshes.size());
  const auto list = light.Data().GetCustom<IncludeList>(param::kLightObjects);
  // Without a list the light passes by no mesh.
  if (!list) return passed;
  std::set<const Node*> listed;
  for (const IncludeList::Entry& entry : list->entries) listed.insert(entry.object.Resolve(&document));
  const bool are_excluded = light.Data().GetInt(param::kLightObjectsMode) == kExcludeObjects;
  for (size_t i = 0; i < passed.size(); ++i) {
    // Climbs through the owners, so whatever lies beneath a listed object counts as listed. The
    // test for null comes first, so an entry that resolved to null matches nothing.
    const Node* node = bodies.meshes[i].source;
    while (node && !listed.contains(node)) node = node->Owner();
    // A listed mesh is passed by if the list excludes, an unlisted one if it includes; an empty
    // including list thus passes by every mesh.
    passed[i] = (node != nullptr) == are_excluded;
  }
  return passed;
}

}  // namespace

Lights::Lights(const Document& document, const Bodies& bodies, const VolumeData& picture)
    : bodies_(bodies), picture_(picture) {
  for (const Bodies::Light& light : bodies.lights) {
    const Container& data = light.object->Data();
    const bool is_spot = data.GetInt(param::kLightType) == kSquareSpot;
    // Half the angle, as the cone is measured from its axis: 0.5 radians give tan(0.25), about
    // 0.255, so at depth 100 the light reaches 25.5 to either side.
    const double tangent = is_spot ? std::tan(data.GetReal(param::kLightOuterAngle, 0.5) / 2) : 0;
    lights_.push_back({light.matrix.Inverse(), light.matrix.off, data.GetReal(param::kLightBrightness, 1),
                       tangent, tangent * data.GetReal(param::kLightAspect, 1),
                       MeshesPassedBy(*light.object, document, bodies)});
  }
}

Vector Lights::ColourThroughPanes(const Light& light, const Vector& place, const Vector& direction,
                                  double distance) const {
  Vector colour(1);
  for (const TriangleScene::Hit& hit : bodies_.panes.All(place, direction, distance)) {
    const TriangleScene::Triangle& triangle = hit.triangle;
    const Bodies::Mesh& mesh = bodies_.meshes[static_cast<size_t>(triangle.mesh)];
    const auto polygon = static_cast<size_t>(triangle.polygon);
    for (const Layer& layer : mesh.layers) {
      // Every clear layer that covers the polygon filters the light, one after another: 0.5 and
      // then 0.8 leave 0.4.
      if (!layer.is_clear || layer.mapping || !layer.Covers(polygon)) continue;
      Vector through = layer.colour;
      if (layer.shader) {
        VolumeData volume = picture_;
        volume.light_positions = {&light.place, 1};
        volume.ray_origin = place;
        volume.hit_point = place + direction * hit.distance;
        const Polygon& p = mesh.source->Polygons()[polygon];
        const auto corner = [&](int32_t index) {
          return mesh.matrix * mesh.source->Points()[static_cast<size_t>(index)];
        };
        volume.hit_polygon = {corner(p.a), corner(p.b), corner(p.c), corner(p.d)};
        const Vector point = TexturePoint(*mesh.source, triangle, volume.hit_point);
        through = CallModule(layer.shader->Type(), "render", [&] {
          return layer.shader->PluginAs<ShaderPlugin>()->Sample(
              *layer.shader, {.u = point.x, .v = point.y, .volume = &volume});
        });
      }
      colour = {colour.x * through.x, colour.y * through.y, colour.z * through.z};
    }
  }
  return colour;
}

Vector Lights::At(const Vector& place, const Vector& normal, int32_t mesh) const {
  constexpr double kOffSurface = 0.01;
  // Lifted a little, so that the surface does not shade itself.
  const Vector start = place + normal * kOffSurface;
  Vector sum;
  for (const Light& light : lights_) {
    // Most of many lights are behind the surface or shine elsewhere: that is told with the least work.
    const Vector way = light.place - start;
    if (Dot(way, normal) <= 0) continue;
    if (light.tangent_x > 0) {
      const Vector seen = light.to_light * start;
      // Without the test of z, places behind the light could not be told from those in its cone by
      // a sign.
      const bool is_in_cone = seen.z > 0 && std::abs(seen.x) <= light.tangent_x * seen.z &&
                              std::abs(seen.y) <= light.tangent_y * seen.z;
      if (!is_in_cone) continue;
    }
    if (light.passes_by[static_cast<size_t>(mesh)]) continue;
    const double distance = way.Length();
    // The distance is not zero here, since the way has a part above zero along the normal.
    const Vector direction = way * (1 / distance);
    if (bodies_.scene.IsCut(start, direction, distance, light.passes_by)) continue;
    // Falls with the slant but not with the distance: light at 60 degrees to the normal counts
    // half.
    const double brightness = light.brightness * Dot(direction, normal);
    sum += ColourThroughPanes(light, start, direction, distance) * brightness;
  }
  return sum;
}

}  // namespace host
