/*
 * Gathers what a document shows into meshes, lights and two scenes for rays, one for solid
 * polygons and one for clear panes. Collector walks the object tree and hands position, hiding,
 * colour and textures down from parent to child. For each mesh, Add works out the layers from
 * these textures and sorts the polygons into the scenes. The number given to a scene is the index
 * into meshes, which leads from a hit back to its mesh.
 */
#include "bodies.h"

#include "camera_lens.h"

namespace host {
namespace {

constexpr Vector kPlain{0.62, 0.63, 0.66};

// Where a channel has its colour, and the shader that takes the colour's place.
using Source = std::pair<int32_t, int32_t>;
constexpr Source kColourSource{param::kMaterialColour, param::kMaterialColourShader};
constexpr Source kLuminanceSource{param::kMaterialLuminance, param::kMaterialLuminanceShader};
constexpr Source kTransparencySource{param::kMaterialTransparency, param::kMaterialTransparencyShader};

// What a child has from those above it.
struct Inherited {
  bool hidden = false;
  Vector colour = kPlain;
  std::vector<const TextureTag*> textures = {};
};

Vector ColourOf(const Object& object, Vector colour) {
  const Container& data = object.Data();
  // When both settings are on, the second one wins. A colour that is missing leaves the one found
  // so far.
  if (data.GetInt(param::kDisplayColourMode) != 0) colour = data.GetVector(param::kOwnDisplayColour, colour);
  if (data.GetInt(param::kUseDisplayColour) != 0) colour = data.GetVector(param::kDisplayColour, colour);
  return colour;
}

std::optional<CameraMapping> MappingOf(const TextureTag& tag) {
  const Object* camera = tag.Data().GetLink(param::kTextureCamera).ResolveAs<Object>(tag.GetDocument());
  if (tag.Data().GetInt(param::kTextureProjection) != kCameraProjection || !camera) return std::nullopt;
  const CameraLens lens = LensOf(*camera);
  // The lower limit keeps a zero or negative aspect from collapsing the picture.
  const double aspect = std::max(tag.Data().GetReal(param::kTextureAspect, 1), 1e-6);  // width by height
  // Sizes are counted in picture widths across and picture heights down, so the height factor is
  // larger by the aspect: 2 widths at an aspect of 1.5 are 3 heights.
  return CameraMapping{camera->Global().Inverse(), lens.focal_widths, lens.focal_widths * aspect,
                       0.5 - lens.offset_x, 0.5 - lens.offset_y};
}

std::optional<Layer> LayerOf(const TextureTag& tag, const Object& object, const Vector& otherwise) {
  const Material* material = tag.GetMaterial();
  if (!material) return std::nullopt;
  Layer layer;
  const std::string selection = tag.Data().GetText(param::kTextureSelection);
  // A tag limited to a selection that this object lacks gives no layer, rather than one that
  // covers everything.
  if (!selection.empty() && !(layer.selection = object.FindSelection(selection))) return std::nullopt;
  layer.is_clear = material->IsChannelOn(material_channel::kTransparency);
  // Luminance counts only while the colour channel is off. It then also gives the colour of a
  // layer that is clear.
  layer.is_luminous = !material->IsChannelOn(material_channel::kColour) &&
                      material->IsChannelOn(material_channel::kLuminance);
  const auto [colour, shader] = layer.is_luminous ? kLuminanceSource
                                : layer.is_clear  ? kTransparencySource
                                                  : kColourSource;
  layer.colour = material->Data().GetVector(colour, layer.is_clear ? Vector(1) : otherwise);
  layer.shader = material->Data().GetLink(shader).ResolveAs<Shader>(tag.GetDocument());
  layer.mapping = MappingOf(tag);
  return layer;
}

// Whether a ray passes the ball around a box. The ball is a little large, so that rounding loses nothing.
bool MayMeet(const Eye& eye, const BoundingBox& box, const Matrix& matrix) {
  const Vector& half = box.half_size;
  // The sum of the three scaled half sizes is at least the distance to any corner, even when the
  // axes are skewed.
  const double radius =
      1.001 * (matrix.v1.Length() * half.x + matrix.v2.Length() * half.y + matrix.v3.Length() * half.z) +
      1e-3;
  const Vector way = matrix * box.centre - eye.place;
  const double ahead = Dot(way, eye.direction);
  // Squared distance from ray to centre, by Pythagoras, for a direction of length 1. A centre 10
  // ahead and 3 aside gives 109 - 100 = 9, so a radius of 3 just meets. Balls behind the eye count
  // as long as they reach it.
  return ahead >= -radius && way.SquaredLength() - ahead * ahead <= radius * radius;
}

class Collector {
 public:
  Collector(Bodies& bodies, const BodyChoice& choice) : bodies_(bodies), choice_(choice) {}

  // The owner is none for objects of the document itself.
  void Walk(Object* first, const Matrix& parent, const Inherited& inherited, Object* owner) {
    for (Object* object = first; object; object = object->Next()) {
      Inherited own = inherited;
      own.hidden = IsHidden(*object, choice_.sight, inherited.hidden);
      own.colour = ColourOf(*object, inherited.colour);
      // Tags of the object follow the inherited ones, so the layers of a mesh run from the
      // outermost parent inwards.
      for (const Tag* tag = object->FirstTag(); tag; tag = tag->Next()) {
        if (const auto* texture = dynamic_cast<const TextureTag*>(tag)) own.textures.push_back(texture);
      }
      const Matrix matrix = parent * object->Local();
      if (!own.hidden && !object->HasBits(bit::kControlObject)) {
        // What lies in a cache is credited to the object of the document that made it, through
        // nested caches too.
        Object* const shown_as = owner ? owner : object;
        // A cache takes the place of the object's own shape.
        if (Object* cache = object->ShownCache()) {
          Walk(cache, matrix, own, shown_as);
        } else if (const auto* mesh = dynamic_cast<const PolygonObject*>(object)) {
          Add(*mesh, matrix, own, shown_as);
        } else if (object->Type() == type::kLight) {
          bodies_.lights.push_back({object, matrix});
        }
      }
      // Children are walked even when the object is hidden, as IsHidden decides for each of them
      // anew. They get owner and not shown_as, since they aren't part of the cache.
      Walk(object->FirstChild(), matrix, own, owner);
    }
  }

 private:
  void Add(const PolygonObject& mesh, const Matrix& matrix, const Inherited& own, Object* owner) {
    if (choice_.along && !MayMeet(*choice_.along, mesh.Bounds(), matrix)) return;
    std::vector<Layer> layers;
    for (const TextureTag* texture : own.textures) {
      if (const auto layer = LayerOf(*texture, mesh, own.colour)) layers.push_back(*layer);
    }
    std::vector<Polygon> polygons = mesh.Polygons(), panes;
    for (const Layer& layer : layers) {
      // Clear layers projected by a camera leave their polygons in the solid scene.
      if (!layer.is_clear || layer.mapping) continue;
      panes.resize(polygons.size());
      for (size_t i = 0; i < polygons.size(); ++i) {
        // An empty polygon stays behind in the other list, so a polygon has the same index in both
        // scenes and in the selections. It also stops a second clear layer from moving the polygon
        // again.
        if (layer.Covers(i) && polygons[i] != Polygon()) panes[i] = std::exchange(polygons[i], {});
      }
    }
    // Has to be taken before the mesh is appended below, as it is the index the mesh will get.
    const auto number = static_cast<int32_t>(bodies_.meshes.size());
    bodies_.scene.Add(mesh.Points(), polygons, matrix, number);
    if (!panes.empty()) bodies_.panes.Add(mesh.Points(), panes, matrix, number);
    // Owner and mesh are kept as plain pointers, so the result is valid only as long as these
    // objects live.
    bodies_.meshes.push_back({owner, &mesh, own.colour, std::move(layers), matrix});
  }

  Bodies& bodies_;
  const BodyChoice choice_;
};

}  // namespace

// Adds to what bodies already holds and doesn't empty it first.
void CollectBodies(const Document& document, Bodies& bodies, const BodyChoice& choice) {
  Collector(bodies, choice).Walk(document.FirstObject(), {}, {}, nullptr);
}

}  // namespace host
