/*
 * Gives each pixel of a view four spots with colour, place, normal and depth. The constructor
 * collects the meshes, readies their shaders and then sets up the lights; the destructor releases
 * those shaders. At sends one ray through each part of the pixel, ColourAt lays the layers of the
 * mesh that was hit over each other and adds the light, and Sample asks one layer for its colour.
 * Once built, the painter changes none of its members, so threads share them without a lock.
 */
#include "body_painter.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>

#include "headless/parallel.h"
#include "host/border.h"
#include "host/plugin.h"
#include "texture_point.h"

namespace host {
namespace {

constexpr double kFarthest = 1e20;

// Lit from the camera, and a little from above.
Vector Shade(const Vector& colour, const Vector& normal, const Vector& direction) {
  // With vectors of length 1 the weights add up to at most 1, so the result never exceeds the
  // colour, and the absolute values light both sides of a polygon alike. A wall seen squarely gets
  // 0.3 + 0.55 = 0.85 of its colour.
  return colour * (0.3 + 0.55 * std::abs(Dot(normal, direction)) + 0.15 * std::abs(normal.y));
}

// None where the picture does not reach.
std::optional<Vector> MappedPoint(const CameraMapping& mapping, const Vector& place) {
  const Vector seen = mapping.world_to_camera * place;
  // At depth zero the division below has no result, and from behind the camera the picture would
  // appear a second time, mirrored.
  if (seen.z <= 0) return std::nullopt;
  // The picture's y runs down, hence the minus. With x = 0.5 and focal_x = 2, a place 1 to the
  // right at depth 4 lands at 0.5 + 2 * 1 / 4 = 1, the right border.
  return Vector{mapping.x + mapping.focal_x * seen.x / seen.z, mapping.y - mapping.focal_y * seen.y / seen.z,
                0};
}

// Where the way through a point meets the plane through a place.
Vector OnPlane(const Eye& eye, const Vector& place, const Vector& normal) {
  const double towards = Dot(eye.direction, normal);
  const double distance = Dot(place - eye.place, normal) / towards;
  // A way along the plane, or one that meets it behind the camera, tells nothing.
  return std::abs(towards) > 1e-6 && distance > 0 ? eye.place + eye.direction * distance : place;
}

bool IsOnPicture(const Vector& point) {
  return point.x >= 0 && point.x <= 1 && point.y >= 0 && point.y <= 1;
}

}  // namespace

BodyPainter::BodyPainter(const View& view, const Document& document, std::optional<Render> render)
    : render_(render), frame_(view.frame), eyes_(view), ahead_(view.CameraMatrix().v3) {
  CollectBodies(document, bodies_, {.sight = render ? Sight::kRender : Sight::kView});
  // Done before the shaders are prepared, so that one used by thrown textures alone is not
  // prepared at all.
  if (view.HidesThrownTextures()) {
    for (Bodies::Mesh& mesh : bodies_.meshes) {
      std::erase_if(mesh.layers, [](const Layer& layer) { return layer.mapping.has_value(); });
    }
  }
  PrepareShaders({&view.GetDocument(), render && render->linear_workflow});
  picture_.world_to_camera = view.CameraMatrix().Inverse();
  // In a render, shadows have edges within a triangle.
  shares_colours_ = !render || render->is_preview || bodies_.lights.empty();
  picture_.pixel_scale = (shares_colours_ ? 1 : kParts) / view.PixelSize(1);
  // Lights copies picture_, so its fields must be filled by now; bodies_ it holds by reference.
  lights_.emplace(document, bodies_, picture_);
}

// Those that can't be prepared are left out.
void BodyPainter::PrepareShaders(const ShaderSetup& setup) {
  std::map<Shader*, bool> prepared;
  for (const Bodies::Mesh& mesh : bodies_.meshes) {
    for (const Layer& layer : mesh.layers) {
      // A shader on several layers gets one entry and is prepared once. All entries exist before
      // the parallel pass, so the threads only write to separate values and never change the map
      // itself.
      if (layer.shader) prepared[layer.shader] = false;
    }
  }
  std::vector<Shader*> shaders;
  for (const auto& [shader, done] : prepared) shaders.push_back(shader);
  const auto prepare = [&](size_t i) {
    Shader& shader = *shaders[i];
    auto* plugin = shader.PluginAs<ShaderPlugin>();
    prepared.at(&shader) =
        plugin && CallModule(
                      shader.Type(), "render", [&] { return plugin->InitRender(shader, setup); },
                      ShaderPlugin::kFailed) == ShaderPlugin::kOk;
  };
  if (!ParallelFor(shaders.size(), prepare, 1)) {
    for (size_t i = 0; i < shaders.size(); ++i) prepare(i);
  }
  std::copy_if(shaders.begin(), shaders.end(), std::back_inserter(shaders_),
               [&](Shader* shader) { return prepared.at(shader); });
  for (Bodies::Mesh& mesh : bodies_.meshes) {
    for (Layer& layer : mesh.layers) {
      // Without its shader the layer falls back to its plain colour, and Sample never meets a
      // shader that isn't ready.
      if (layer.shader && !prepared.at(layer.shader)) layer.shader = nullptr;
    }
  }
}

BodyPainter::~BodyPainter() {
  // Holds just the shaders whose InitRender gave kOk, each of them once.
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
  // Only a thrown picture ends at its borders; the object's own coordinates go to the shader even
  // outside 0 to 1.
  if (!point || (layer.mapping && !IsOnPicture(*point))) return std::nullopt;
  if (!layer.shader) return layer.colour;

  // A neighbour without a point counts as no change, which leaves the other neighbour to set the
  // size of the sample.
  const Vector right = point_at(patch.right).value_or(*point) - *point;
  const Vector below = point_at(patch.below).value_or(*point) - *point;
  // A copy for this call, as picture_ is shared by all threads.
  VolumeData volume = picture_;
  volume.ray_origin = eyes_.Place();
  volume.hit_point = patch.place;
  // The larger change of the two neighbours counts: 0.01 to the right and -0.03 below give 0.03.
  const ShaderSample sample{.u = point->x,
                            .v = point->y,
                            .du = std::max(std::abs(right.x), std::abs(below.x)),
                            .dv = std::max(std::abs(right.y), std::abs(below.y)),
                            .volume = render_ ? &volume : nullptr};
  return CallModule(layer.shader->Type(), "render",
                    [&] { return layer.shader->PluginAs<ShaderPlugin>()->Sample(*layer.shader, sample); });
}

Vector BodyPainter::ColourAt(double x, double y, const Vector& place,
                             const TriangleScene::Triangle& triangle) const {
  const Bodies::Mesh& mesh = bodies_.meshes[static_cast<size_t>(triangle.mesh)];
  const Vector normal = triangle.Normal();
  Patch patch{place, place, place};
  if (!mesh.layers.empty()) {
    // The neighbour is as far away as the next sample: a whole pixel if the parts share a colour,
    // otherwise half of one.
    const double step = shares_colours_ ? 1 : 1.0 / kParts;
    patch.right = OnPlane(eyes_.Through(x + step, y), place, normal);
    patch.below = OnPlane(eyes_.Through(x, y + step), place, normal);
  }
  const Vector direction = eyes_.Through(x, y).direction;
  Vector lit = mesh.colour, own_light, thrown;
  for (const Layer& layer : mesh.layers) {
    if (!layer.Covers(static_cast<size_t>(triangle.polygon))) continue;
    const auto colour = Sample(layer, mesh, triangle, patch);
    if (!colour) continue;
    if (layer.mapping) {
      thrown += *colour;  // as a light would
    } else {
      // A luminous layer hides the lit colour beneath it and takes no shading; a later plain layer
      // in turn clears the glow. Thrown textures touch neither, so they also light layers that
      // come after them.
      lit = layer.is_luminous ? Vector() : *colour;
      own_light = layer.is_luminous ? *colour : Vector();
    }
  }
  double from_camera = 1;
  if (!lights_->IsEmpty()) {
    // Lights::At drops lights behind the surface, so the normal has to be on the side that is
    // seen.
    thrown += lights_->At(patch.place, Dot(normal, direction) > 0 ? -normal : normal, triangle.mesh);
    if (render_) from_camera = 0.4;  // outshone by the document's own
  }
  // Two pictures on each other stay below white on a grey wall.
  const double exposure = render_ ? 0.78 : 0.5;
  // In a view, grey 0.5 seen squarely under two white pictures gives 0.5 * 0.85 + 0.5 * 2 * 0.5 =
  // 0.925.
  return Shade(lit, normal, direction) * from_camera + own_light +
         Vector(lit.x * thrown.x, lit.y * thrown.y, lit.z * thrown.z) * exposure;
}

BodyPainter::Pixel BodyPainter::At(int x, int y) const {
  Pixel pixel;
  std::array<std::optional<TriangleScene::Hit>, std::tuple_size_v<Pixel>> hits;
  Vector middle;
  bool is_even = shares_colours_;
  // The middles of the parts: for i = 3 both the column and the row are 1, which gives x + 0.75
  // and y + 0.75.
  const auto across = [&](size_t i) { return x + (static_cast<double>(i % kParts) + 0.5) / kParts; };
  const auto down = [&](size_t i) { return y + (static_cast<double>(i / kParts) + 0.5) / kParts; };
  for (size_t i = 0; i < pixel.size(); ++i) {
    const Eye eye = eyes_.Through(across(i), down(i));
    hits[i] = bodies_.scene.Nearest(eye.place, eye.direction, kFarthest);
    // If the first ray misses, is_even is false from then on, so hits[0] is never read while
    // empty.
    is_even = is_even && hits[i] && hits[i]->triangle.IsSameAs(hits[0]->triangle);
    if (!hits[i]) continue;
    const Vector place = eye.place + eye.direction * hits[i]->distance;
    pixel[i].place = place;
    const Vector normal = hits[i]->triangle.Normal();
    pixel[i].normal = Dot(normal, eye.direction) > 0 ? -normal : normal;
    // Measured along the camera's axis from where the ray starts, not along the slanted ray: a
    // distance of 10 with a cosine of 0.8 gives 8.
    pixel[i].depth = hits[i]->distance * Dot(eye.direction, ahead_);
    middle += place * (1.0 / static_cast<double>(pixel.size()));
  }
  if (is_even) {
    // The mean of four points on one triangle lies on that triangle too, so one colour is worked
    // out instead of four. Place, normal and depth stay separate for each part.
    const Vector colour = ColourAt(x + 0.5, y + 0.5, middle, hits[0]->triangle);
    for (Spot& spot : pixel) spot.colour = colour;
    return pixel;
  }
  for (size_t i = 0; i < pixel.size(); ++i) {
    if (hits[i]) {
      pixel[i].colour = ColourAt(across(i), down(i), *pixel[i].place, hits[i]->triangle);
    } else {
      // From 0 at the top of the frame to 1 at its bottom, for a background that gets lighter
      // downwards.
      const double part = (down(i) - frame_.top) / frame_.Height();
      pixel[i].colour = Vector(0.26, 0.27, 0.30) * (1 - part) + Vector(0.36, 0.37, 0.39) * part;
    }
  }
  return pixel;
}

}  // namespace host
