#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "host/node.h"
#include "host/tag.h"

namespace host {

struct BuildHelp;
class GeneratorPlugin;
class TriangleScene;

enum class Visibility { kOn = 0, kOff = 1, kInherit = 2 };

// In the space of its object.
struct BoundingBox {
  Vector centre;
  Vector half_size;
};

class Object : public Node, public Listed<Object> {
 public:
  // The tree. The root of a cache has no parent, and walks of a document never enter a cache.
  Object* Parent() const;
  Object* FirstChild() const { return children_.First(); }
  Object* LastChild() const { return children_.Last(); }
  Object* InsertFirst(std::unique_ptr<Object> child) { return InsertAfter(std::move(child), nullptr); }
  Object* InsertLast(std::unique_ptr<Object> child) { return InsertAfter(std::move(child), LastChild()); }
  // First without a predecessor.
  Object* InsertAfter(std::unique_ptr<Object> child, const Object* predecessor);
  // Takes the object, with all below it, out of whatever holds it: parent, document or cache. Drop the
  // result to delete it.
  std::unique_ptr<Object> Remove();

  Tag* FirstTag() const { return tags_.First(); }
  Tag* LastTag() const { return tags_.Last(); }
  Tag* FindTag(int32_t type) const;  // the first of that type
  const SelectionTag* FindSelection(std::string_view name) const;
  // First without a predecessor.
  Tag* InsertTag(std::unique_ptr<Tag> tag, const Tag* predecessor = nullptr);
  template <std::derived_from<Tag> T>
  T* InsertTag(std::unique_ptr<T> tag, const Tag* predecessor = nullptr) {
    return static_cast<T*>(InsertTag(std::unique_ptr<Tag>(std::move(tag)), predecessor));
  }
  // None when the type is refused.
  Tag* MakeTag(int32_t type) { return InsertTag(NewTag(type)); }
  std::unique_ptr<Tag> RemoveTag(Tag* tag);

  // A protection tag keeps the position (1000) and the rotation (1002) as they are in every setter below.
  const Matrix& Local() const { return local_; }
  void SetLocal(const Matrix& matrix);
  Vector Position() const { return local_.off; }
  void SetPosition(const Vector& position);
  // Heading, pitch and bank in radians. The scale of the axes stays.
  Vector Rotation() const { return HpbFromRotation(local_); }
  void SetRotation(const Vector& hpb);

  // Parent's global matrix times the local one; for the root of a cache, its generator's.
  Matrix Global() const { return ParentGlobal() * local_; }
  Matrix ParentGlobal() const;
  void SetGlobal(const Matrix& matrix) { SetLocal(ParentGlobal().Inverse() * matrix); }
  void SetGlobalPosition(const Vector& place) { SetPosition(ParentGlobal().Inverse() * place); }

  Visibility editor_visibility = Visibility::kInherit;
  Visibility render_visibility = Visibility::kInherit;
  // Off: a generator builds nothing.
  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool on);

  // plugin_flag::* of the registration.
  int32_t Flags() const { return flags_; }

  // Everything it shows: its own points, or those of its caches.
  virtual BoundingBox Bounds() const;

  // What a generator built, and what deformers made of the object. The root may have siblings. None until the
  // document was evaluated.
  Object* Cache() const { return cache_.First(); }
  Object* DeformCache() const { return deform_cache_.First(); }
  // What is seen in place of the object. None: the object itself.
  Object* ShownCache() const { return DeformCache() ? DeformCache() : Cache(); }
  void SetDeformCache(std::vector<std::unique_ptr<Object>> roots);

  // The host's own check, for a generator that is asked to build: there is no cache, or the object's data
  // changed since, or one of the two was made for a render.
  bool NeedsRebuild(const BuildHelp* help) const;
  // Asks the generator to build unless it keeps what it has, then does the same for what it built.
  void BuildCaches(const BuildHelp* help);

 protected:
  friend class NodeFactory;
  friend class Document;
  friend class SceneFile;
  explicit Object(int32_t type) : Node(type) {}

  Value GetOwnParameter(int32_t id) const override;
  bool SetOwnParameter(int32_t id, const Value& value) override;
  void VisitOwned(const std::function<void(Node&)>& visit) override;
  void CopyOwnValues(Node& target) const override;
  void WriteOwnValues(SequentialFile& file) const override;
  void ReadOwnValues(SequentialFile& file) override;
  bool IsInCache() const override { return in_cache_; }

 private:
  void StoreCache(OwnedList<Object>& cache, std::vector<std::unique_ptr<Object>> roots);

  Matrix local_;
  bool enabled_ = true;
  int32_t flags_ = 0;
  bool in_cache_ = false;  // the root of one
  bool built_for_render_ = false;
  OwnedList<Object> children_;
  OwnedList<Tag> tags_;
  OwnedList<Object> cache_;
  OwnedList<Object> deform_cache_;
};

// Point indices; a triangle has c = d.
struct Polygon {
  int32_t a = 0, b = 0, c = 0, d = 0;
  bool IsTriangle() const { return c == d; }
  friend bool operator==(const Polygon&, const Polygon&) = default;
};

// Send it message::kUpdate after filling it.
class PolygonObject final : public Object {
 public:
  std::vector<Vector>& Points() { return points_; }
  const std::vector<Vector>& Points() const { return points_; }
  std::vector<Polygon>& Polygons() { return polygons_; }
  const std::vector<Polygon>& Polygons() const { return polygons_; }

  BoundingBox Bounds() const override;

 private:
  friend class NodeFactory;
  friend class RayCollider;
  PolygonObject() : Object(type::kPolygon) {}
  void CopyOwnValues(Node& target) const override;
  void WriteOwnValues(SequentialFile& file) const override;
  void ReadOwnValues(SequentialFile& file) override;

  std::vector<Vector> points_;
  std::vector<Polygon> polygons_;

  // What all ray colliders of this object share, and its change count when that was made.
  mutable std::shared_ptr<const TriangleScene> ray_scene_;
  mutable uint32_t ray_scene_changes_ = 0;
};

// None when the type is not known, the host refuses it, or its plug-in doesn't initialise.
std::unique_ptr<Object> NewObject(int32_t type);
std::unique_ptr<PolygonObject> NewPolygonObject(size_t points, size_t polygons);

// With tags, children and what the plug-in keeps, without caches. Links in containers to nodes inside what
// is copied lead to their copies; all others keep their target.
std::unique_ptr<Object> CopyOf(const Object& object, Copy copy = Copy::kForUser);

}  // namespace host
