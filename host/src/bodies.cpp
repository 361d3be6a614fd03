/*
 * Flattens a document's object tree into placed polygon meshes with one colour for each polygon,
 * to be shown as solid bodies. A recursive walk hands visibility, colour and matrix down from
 * parent to child, goes into an object's cache in place of the object, and adds the polygon meshes
 * it reaches. Each mesh goes to the scene and to the list of meshes in the same step, so the
 * number the scene holds is the index in that list. The scene is finished once, after the walk.
 */
#include "bodies.h"

#include <optional>

namespace host {
namespace {

constexpr int32_t kShowsThrough = 2;  // the transparency channel
constexpr int32_t kUsesDisplayMode = 1008;
constexpr Vector kPlain{0.62, 0.63, 0.66};

// What a child has from those above it.
struct Inherited {
  bool hidden = false;
  Vector colour = kPlain;
};

Vector ColourOf(const Material& material, const Vector& otherwise) {
  return material.IsChannelOn(0) ? material.Data().GetVector(param::kMaterialColour, otherwise) : otherwise;
}

// The colour of the object as a whole.
Vector ColourOf(const Object& object, const Vector& inherited) {
  const Container& data = object.Data();
  Vector colour = inherited;
  // Later sources win over earlier ones: inherited colour, own display colour, display colour, and
  // then the texture tags in their order.
  if (data.GetInt(param::kDisplayColourMode) != 0) colour = data.GetVector(param::kOwnDisplayColour, colour);
  if (data.GetInt(param::kUseDisplayColour) != 0) colour = data.GetVector(param::kDisplayColour, colour);
  for (const Tag* tag = object.FirstTag(); tag; tag = tag->Next()) {
    const auto* texture = dynamic_cast<const TextureTag*>(tag);
    // A texture limited to a selection doesn't colour the object as a whole; Add applies it
    // polygon by polygon.
    if (!texture || !texture->Data().GetText(param::kTextureSelection).empty()) continue;
    if (const Material* material = texture->GetMaterial()) colour = ColourOf(*material, colour);
  }
  return colour;
}

const SelectionTag* FindSelection(const Object& object, const std::string& name) {
  for (const Tag* tag = object.FirstTag(); tag; tag = tag->Next()) {
    const auto* selection = dynamic_cast<const SelectionTag*>(tag);
    if (selection && selection->Name() == name) return selection;
  }
  return nullptr;
}

class Collector {
 public:
  explicit Collector(Bodies& bodies) : bodies_(bodies) {}

  // The owner is none for objects of the document itself.
  void Walk(Object* first, const Matrix& parent, const Inherited& inherited, Object* owner) {
    for (Object* object = first; object; object = object->Next()) {
      Inherited own = inherited;
      // The object's own setting replaces the inherited one, so a child that is switched on shows
      // even under a hidden parent. That is why the walk goes on to the children of hidden
      // objects.
      if (object->editor_visibility != Visibility::kInherit) {
        own.hidden = object->editor_visibility == Visibility::kOff;
      }
      own.colour = ColourOf(*object, inherited.colour);
      const Matrix matrix = parent * object->Local();
      // The outermost generator stays the owner, however deeply caches are nested.
      Object* const shown_as = owner ? owner : object;
      if (!own.hidden && !object->HasBits(bit::kControlObject)) {
        // The deformed cache comes first, as it stands in for the plain one.
        Object* const cache = object->DeformCache() ? object->DeformCache() : object->Cache();
        if (cache) {
          Walk(cache, matrix, own, shown_as);
        } else if (const auto* mesh = dynamic_cast<const PolygonObject*>(object)) {
          Add(*mesh, matrix, own.colour, shown_as);
        }
      }
      // Passes on the owner and not shown_as: a child in the document counts as itself, and only
      // what is in a cache counts as its generator.
      Walk(object->FirstChild(), matrix, own, owner);
    }
  }

 private:
  void Add(const PolygonObject& mesh, const Matrix& matrix, const Vector& colour, Object* owner) {
    const Tag* display = mesh.FindTag(type::kDisplayTag);
    if (display && display->Data().GetBool(kUsesDisplayMode)) return;  // shown as lines
    std::vector<Vector> colours(mesh.Polygons().size(), colour);
    std::vector<bool> clear(colours.size());
    for (const Tag* tag = mesh.FirstTag(); tag; tag = tag->Next()) {
      const auto* texture = dynamic_cast<const TextureTag*>(tag);
      const Material* material = texture ? texture->GetMaterial() : nullptr;
      if (!material) continue;
      const std::string name = texture->Data().GetText(param::kTextureSelection);
      const SelectionTag* selection = name.empty() ? nullptr : FindSelection(mesh, name);
      if (!name.empty() && !selection) continue;
      // The last texture that covers a polygon decides both its colour and whether it is left out.
      // A material without the colour channel falls back to the object's colour, not to that of an
      // earlier tag.
      for (size_t i = 0; i < colours.size(); ++i) {
        if (selection && !selection->Contains(i)) continue;
        colours[i] = ColourOf(*material, colour);
        clear[i] = material->IsChannelOn(kShowsThrough);
      }
    }
    std::vector<Polygon> polygons;
    std::vector<Vector> kept;
    for (size_t i = 0; i < colours.size(); ++i) {
      // Polygon and colour are dropped together, so that the scene's polygon numbers still index
      // the kept colours.
      if (clear[i]) continue;
      polygons.push_back(mesh.Polygons()[i]);
      kept.push_back(colours[i]);
    }
    // The number is the list's size before the entry is pushed: 0 for the first mesh. A mesh with
    // no polygons left is added too, which keeps both sides in step.
    bodies_.scene.Add(mesh.Points(), polygons, matrix, static_cast<int32_t>(bodies_.meshes.size()));
    bodies_.meshes.push_back({owner, std::move(kept)});
  }

  Bodies& bodies_;
};

}  // namespace

void CollectBodies(const Document& document, Bodies& bodies) {
  Collector(bodies).Walk(document.FirstObject(), {}, {}, nullptr);
  bodies.scene.Finish();
}

}  // namespace host
