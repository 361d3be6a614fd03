#include "body_painter.h"

#include <algorithm>
#include <cmath>

#include "host/plugin.h"

namespace host {
namespace {

constexpr double kFarthest = 1e20;

// Lit from the camera, and a little from above.
Vector Shade(const Vector& colour, const Vector& normal, const Vector& direction) {
  return colour * (0.3 + 0.55 * std::abs(Dot(normal, direction)) + 0.15 * std::abs(normal.y));
}

// A place on a polygon, by the texture coordinates at its corners. They run from the top left.
Vector TexturePoint(const PolygonObject& mesh, const TriangleScene::Triangle& triangle, const Vector& place) {
  const auto* uvw = dynamic_cast<const UvwTag*>(mesh.FindTag(type::kUvwTag));
  const auto polygon = static_cast<size_t>(triangle.polygon);
  if (!uvw || polygon >= uvw->Corners().size()) return {};
  const auto& corners = uvw->Corners()[polygon];
  const Vector normal = Cross(triangle.b - triangle.a, triangle.c - triangle.a);
  const double area = normal.SquaredLength();
  const double b = Dot(Cross(place - triangle.a, triangle.c - triangle.a), normal) / area;
  const double c = Dot(Cross(triangle.b - triangle.a, place - triangle.a), normal) / area;
  const size_t second = triangle.is_second_half ? 2 : 1;
  return corners[0] * (1 - b - c) + corners[second] * b + corners[second + 1] * c;
}

// None where the picture does not reach.
std::optional<Vector> MappedPoint(const CameraMapping& mapping, const Vector& place) {
  const Vector seen = mapping.world_to_camera * place;
  if (seen.z <= 0) return std::nullopt;
  const Vector point{mapping.x + mapping.focal_x * seen.x / seen.z,
                     mapping.y - mapping.focal_y * seen.y / seen.z, 0};
  const bool is_on_it = point.x >= 0 && point.x <= 1 && point.y >= 0 && point.y <= 1;
  return is_on_it ? std::optional(point) : std::nullopt;
}

}  // namespace

BodyPainter::BodyPainter(const View& view, const Document& document, bool linear_workflow)
    : frame_(view.frame), eyes_(view), ahead_(view.CameraMatrix().v3) {
  CollectBodies(document, bodies_);
  for (Bodies::Mesh& mesh : bodies_.meshes) {
    for (Layer& layer : mesh.layers) {
      if (!layer.shader || std::find(shaders_.begin(), shaders_.end(), layer.shader) != shaders_.end())
        continue;
      auto* plugin = layer.shader->PluginAs<ShaderPlugin>();
      const ShaderSetup setup{&view.GetDocument(), linear_workflow};
      if (plugin && plugin->InitRender(*layer.shader, setup) == ShaderPlugin::kOk) {
        shaders_.push_back(layer.shader);
      } else {
        layer.shader = nullptr;
      }
    }
  }
}

BodyPainter::~BodyPainter() {
  for (Shader* shader : shaders_) shader->PluginAs<ShaderPlugin>()->ReleaseRender(*shader);
}

Vector BodyPainter::ColourOf(const TriangleScene::Hit& hit, const Vector& place,
                             const Vector& direction) const {
  const Bodies::Mesh& mesh = bodies_.meshes[static_cast<size_t>(hit.triangle->mesh)];
  Vector lit = mesh.colour, own_light;
  for (const Layer& layer : mesh.layers) {
    if (!layer.Covers(static_cast<size_t>(hit.triangle->polygon))) continue;
    const auto point = layer.mapping ? MappedPoint(*layer.mapping, place)
                                     : std::optional(TexturePoint(*mesh.source, *hit.triangle, place));
    if (!point) continue;
    Vector colour = layer.colour;
    if (layer.shader) {
      colour = layer.shader->PluginAs<ShaderPlugin>()->Sample(*layer.shader, {.u = point->x, .v = point->y});
    }
    if (layer.mapping) {
      own_light += colour;  // light thrown onto the surface
    } else {
      lit = layer.is_luminous ? Vector() : colour;
      own_light = layer.is_luminous ? colour : Vector();
    }
  }
  return Shade(lit, hit.triangle->Normal(), direction) + own_light;
}

BodyPainter::Spot BodyPainter::At(double x, double y) const {
  const Eye eye = eyes_.Through(x, y);
  const auto hit = bodies_.scene.Nearest(eye.place, eye.direction, kFarthest);
  if (!hit) {
    const double part = (y - frame_.top) / frame_.Height();
    return {.colour = Vector(0.26, 0.27, 0.30) * (1 - part) + Vector(0.36, 0.37, 0.39) * part};
  }
  const Vector place = eye.place + eye.direction * hit->distance;
  return {ColourOf(*hit, place, eye.direction), place, hit->distance * Dot(eye.direction, ahead_)};
}

}  // namespace host
