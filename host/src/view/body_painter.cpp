#include "body_painter.h"

#include <algorithm>
#include <cmath>

#include "host/border.h"
#include "host/plugin.h"
#include "texture_point.h"

namespace host {
namespace {

constexpr double kFarthest = 1e20;

// Lit from the camera, and a little from above.
Vector Shade(const Vector& colour, const Vector& normal, const Vector& direction) {
  return colour * (0.3 + 0.55 * std::abs(Dot(normal, direction)) + 0.15 * std::abs(normal.y));
}

// None where the picture does not reach.
std::optional<Vector> MappedPoint(const CameraMapping& mapping, const Vector& place) {
  const Vector seen = mapping.world_to_camera * place;
  if (seen.z <= 0) return std::nullopt;
  return Vector{mapping.x + mapping.focal_x * seen.x / seen.z, mapping.y - mapping.focal_y * seen.y / seen.z,
                0};
}

bool IsOnPicture(const Vector& point) {
  return point.x >= 0 && point.x <= 1 && point.y >= 0 && point.y <= 1;
}

}  // namespace

BodyPainter::BodyPainter(const View& view, const Document& document, std::optional<Render> render)
    : render_(render), frame_(view.frame), eyes_(view), ahead_(view.CameraMatrix().v3) {
  CollectBodies(document, bodies_, {.for_render = render.has_value()});
  for (Bodies::Mesh& mesh : bodies_.meshes) {
    for (Layer& layer : mesh.layers) {
      if (!layer.shader || std::find(shaders_.begin(), shaders_.end(), layer.shader) != shaders_.end())
        continue;
      auto* plugin = layer.shader->PluginAs<ShaderPlugin>();
      const ShaderSetup setup{&view.GetDocument(), render && render->linear_workflow};
      const auto prepare = [&] { return plugin->InitRender(*layer.shader, setup); };
      if (plugin &&
          CallModule(layer.shader->Type(), "render", prepare, ShaderPlugin::kFailed) == ShaderPlugin::kOk) {
        shaders_.push_back(layer.shader);
      } else {
        layer.shader = nullptr;
      }
    }
  }
  picture_.world_to_camera = view.CameraMatrix().Inverse();
  picture_.pixel_scale = (render ? render->samples : 1) / view.PixelSize(1);
  lights_.emplace(document, bodies_, picture_);
}

BodyPainter::~BodyPainter() {
  for (Shader* shader : shaders_) {
    CallModule(shader->Type(), "render", [&] { shader->PluginAs<ShaderPlugin>()->ReleaseRender(*shader); });
  }
}

// None where the layer doesn't reach.
std::optional<Vector> BodyPainter::Sample(const Layer& layer, const Bodies::Mesh& mesh,
                                          const TriangleScene::Triangle& triangle, const Patch& patch) const {
  const auto point_at = [&](const Vector& place) {
    return layer.mapping ? MappedPoint(*layer.mapping, place)
                         : std::optional(TexturePoint(*mesh.source, triangle, place));
  };
  const auto point = point_at(patch.place);
  if (!point || (layer.mapping && !IsOnPicture(*point))) return std::nullopt;
  if (!layer.shader) return layer.colour;

  const double step = 1.0 / (render_ ? render_->samples : 1);
  const Vector right = point_at(Beside(patch, triangle, step, 0)).value_or(*point) - *point;
  const Vector below = point_at(Beside(patch, triangle, 0, step)).value_or(*point) - *point;
  VolumeData volume = picture_;
  volume.ray_origin = eyes_.Place();
  volume.hit_point = patch.place;
  const ShaderSample sample{.u = point->x,
                            .v = point->y,
                            .du = std::max(std::abs(right.x), std::abs(below.x)),
                            .dv = std::max(std::abs(right.y), std::abs(below.y)),
                            .volume = render_ ? &volume : nullptr};
  return CallModule(layer.shader->Type(), "render",
                    [&] { return layer.shader->PluginAs<ShaderPlugin>()->Sample(*layer.shader, sample); });
}

Vector BodyPainter::ColourOf(const TriangleScene::Hit& hit, const Patch& patch,
                             const Vector& direction) const {
  const Bodies::Mesh& mesh = bodies_.meshes[static_cast<size_t>(hit.triangle.mesh)];
  Vector lit = mesh.colour, own_light, thrown;
  for (const Layer& layer : mesh.layers) {
    if (!layer.Covers(static_cast<size_t>(hit.triangle.polygon))) continue;
    const auto colour = Sample(layer, mesh, hit.triangle, patch);
    if (!colour) continue;
    if (layer.mapping) {
      thrown += *colour;  // as a light would
    } else {
      lit = layer.is_luminous ? Vector() : *colour;
      own_light = layer.is_luminous ? *colour : Vector();
    }
  }
  const Vector normal = hit.triangle.Normal();
  double from_camera = 1;
  if (!lights_->IsEmpty()) {
    thrown += lights_->At(patch.place, Dot(normal, direction) > 0 ? -normal : normal, hit.triangle.mesh);
    if (render_) from_camera = 0.4;  // outshone by the document's own
  }
  // Two pictures on each other stay below white on a grey wall.
  const double exposure = render_ ? 0.78 : 0.5;
  return Shade(lit, normal, direction) * from_camera + own_light +
         Vector(lit.x * thrown.x, lit.y * thrown.y, lit.z * thrown.z) * exposure;
}

BodyPainter::Spot BodyPainter::At(double x, double y) const {
  const Eye eye = eyes_.Through(x, y);
  const auto hit = bodies_.scene.Nearest(eye.place, eye.direction, kFarthest);
  if (!hit) {
    const double part = (y - frame_.top) / frame_.Height();
    return {.colour = Vector(0.26, 0.27, 0.30) * (1 - part) + Vector(0.36, 0.37, 0.39) * part};
  }
  const Vector place = eye.place + eye.direction * hit->distance;
  return {ColourOf(*hit, {place, x, y}, eye.direction), place, hit->distance * Dot(eye.direction, ahead_)};
}

Vector BodyPainter::Beside(const Patch& patch, const TriangleScene::Triangle& triangle, double dx,
                           double dy) const {
  const Eye eye = eyes_.Through(patch.x + dx, patch.y + dy);
  const Vector normal = triangle.Normal();
  const double towards = Dot(eye.direction, normal);
  const double distance = Dot(patch.place - eye.place, normal) / towards;
  // A way along the plane, or one that meets it behind the camera, tells nothing.
  return std::abs(towards) > 1e-6 && distance > 0 ? eye.place + eye.direction * distance : patch.place;
}

}  // namespace host
