/*
 * Keeps the object tree with its tags, local matrices and two lists of cached objects. BuildCaches
 * walks down the tree, asks generator plug-ins for their results and stores them, and Bounds
 * measures the cache that is shown. Inserting and removing children or tags pairs a change of
 * owner (Adopt or Release) with a hierarchy change, while new matrices and enabling mark the
 * object as changed. The methods for own values write, read and copy what an object holds itself;
 * writing and reading depend on the same order. PolygonObject adds its points and polygons to each
 * of them.
 */
#include "host/object.h"

#include <algorithm>
#include <cmath>

#include "host/border.h"
#include "host/plugin.h"
#include "host/sequential_file.h"
#include "view/extent.h"

namespace host {
namespace {

// Goes along the siblings and down into their children, multiplying the matrices on the way. With
// unrotated axes of length 1, a corner at x = 1 of a child at x = 5 below an object at x = 10 is
// added at x = 16. A null `first` adds nothing.
void AddWithChildren(const Object* first, const Matrix& parent, Extent& extent) {
  for (const Object* object = first; object; object = object->Next()) {
    const Matrix matrix = parent * object->Local();
    const BoundingBox box = object->Bounds();
    // A null or a camera shows nothing, wherever it stands.
    if (box.half_size != Vector()) {
      // All corners are needed, because a rotated box can reach furthest with any of them.
      for (const Vector& corner : CornersOf(box)) extent.Add(matrix * corner);
    }
    AddWithChildren(object->FirstChild(), matrix, extent);
  }
}

}  // namespace

// A cache root is owned by its generator but must not show it as its parent, which is what
// in_cache_ is for. The cast holds because any other owner than a document is an object.
Object* Object::Parent() const {
  return in_cache_ || !Owner() || Owner()->Type() == type::kDocument ? nullptr
                                                                     : static_cast<Object*>(Owner());
}

Object* Object::InsertAfter(std::unique_ptr<Object> child, const Object* predecessor) {
  if (!child) return nullptr;
  Object* inserted = children_.InsertAfter(std::move(child), predecessor);
  Adopt(*inserted);
  RaiseHierarchyChange(hierarchy_change::kHierarchy);
  return inserted;
}

// The change is raised while the owner is still set. Null means that the object had no owner;
// otherwise the caller now owns it, and ignoring the result destroys it.
std::unique_ptr<Object> Object::Remove() {
  if (!Owner()) return nullptr;
  RaiseHierarchyChange(hierarchy_change::kHierarchy);
  // A former cache root can be inserted as a normal child afterwards; with the flag still set,
  // Parent would go on returning null.
  in_cache_ = false;
  Release(*this);
  return TakeOut();
}

Tag* Object::FindTag(int32_t type) const {
  Tag* tag = FirstTag();
  while (tag && !tag->IsA(type)) tag = tag->Next();
  return tag;
}

const SelectionTag* Object::FindSelection(std::string_view name) const {
  for (const Tag* tag = FirstTag(); tag; tag = tag->Next()) {
    const auto* selection = dynamic_cast<const SelectionTag*>(tag);
    if (selection && selection->Name() == name) return selection;
  }
  return nullptr;
}

Tag* Object::InsertTag(std::unique_ptr<Tag> tag, const Tag* predecessor) {
  if (!tag) return nullptr;
  Tag* inserted = tags_.InsertAfter(std::move(tag), predecessor);
  Adopt(*inserted);
  RaiseHierarchyChange(hierarchy_change::kObject);
  return inserted;
}

// A tag that isn't in this object's list is turned down before it is dereferenced. The list gives
// it up last, so Release still works on a tag in its place.
std::unique_ptr<Tag> Object::RemoveTag(Tag* tag) {
  if (!tags_.Contains(tag)) return nullptr;
  Release(*tag);
  RaiseHierarchyChange(hierarchy_change::kObject);
  return tags_.Remove(tag);
}

// Only the first protection tag counts. Scale is held in the lengths of the axes, so protecting
// the rotation keeps the scale as well: of a matrix with a new offset and new axes, just the
// offset gets through.
void Object::SetLocal(const Matrix& matrix) {
  Matrix next = matrix;
  if (const Tag* protection = FindTag(type::kProtectionTag)) {
    if (protection->Data().GetBool(param::kProtectPosition)) next.off = local_.off;
    if (protection->Data().GetBool(param::kProtectRotation)) {
      next.v1 = local_.v1;
      next.v2 = local_.v2;
      next.v3 = local_.v3;
    }
  }
  // Compared after the protection was applied, so a move that was held back completely doesn't
  // mark anything as changed.
  if (next == local_) return;
  local_ = next;
  MarkChanged(change::kMatrix);
}

void Object::SetPosition(const Vector& position) {
  SetLocal({position, local_.v1, local_.v2, local_.v3});
}

// Keeps the scale: the axes are built anew from the angles and then get their old lengths back.
// With a scale of (2, 1, 1), v1 is doubled while v2 and v3 are taken as they are.
void Object::SetRotation(const Vector& hpb) {
  const Vector scale = local_.Scale();
  const Matrix turned = RotationFromHpb(hpb);
  // Rounding errors of the axes' lengths would add up from one call to the next.
  const auto along = [](const Vector& axis, double length) {
    // A length of 1.0000000001 is off by 1e-10 and counts as 1; one of 1.001 is multiplied.
    return std::abs(length - 1) < 1e-9 ? axis : axis * length;
  };
  SetLocal({local_.off, along(turned.v1, scale.x), along(turned.v2, scale.y), along(turned.v3, scale.z)});
}

// Unlike Parent, this does go through the owner of a cache root, so the result of a generator
// stands where the generator stands.
Matrix Object::ParentGlobal() const {
  return Owner() && Owner()->Type() != type::kDocument ? static_cast<const Object*>(Owner())->Global()
                                                       : Matrix();
}

void Object::SetEnabled(bool on) {
  if (enabled_ == on) return;
  enabled_ = on;
  MarkChanged(change::kData);
}

// The box is in the object's own space: its Local isn't applied here, as AddWithChildren does that
// for each object it visits. Normal children aren't part of it.
BoundingBox Object::Bounds() const {
  Extent extent;
  AddWithChildren(ShownCache(), {}, extent);
  return extent.Box();
}

// Old roots leave through Remove, which releases them before the dropped pointer destroys them.
// Null entries in `roots` are skipped, and an empty vector just clears the cache.
void Object::StoreCache(OwnedList<Object>& cache, std::vector<std::unique_ptr<Object>> roots) {
  while (Object* old = cache.First()) old->Remove();
  for (auto& root : roots) {
    if (!root) continue;
    root->in_cache_ = true;
    Adopt(*cache.Append(std::move(root)));
  }
}

void Object::SetDeformCache(std::vector<std::unique_ptr<Object>> roots) {
  StoreCache(deform_cache_, std::move(roots));
}

// An empty cache counts as none, so a generator that returned no roots is asked again each time. A
// cache built for the editor isn't reused for a render or the other way round; a missing `help`
// counts as the editor.
bool Object::NeedsRebuild(const BuildHelp* help) const {
  return !Cache() || IsChanged(change::kData | change::kCache) ||
         built_for_render_ != (help && help->IsRendering());
}

// The object's own cache comes first, because its roots can be generators that need building in
// turn. Objects without a generator plug-in only pass the call on to their cache and children.
void Object::BuildCaches(const BuildHelp* help) {
  if (auto* generator = PluginAs<GeneratorPlugin>()) {
    if (!enabled_) {
      // A disabled generator loses its cache, so enabling it again leads to a rebuild.
      StoreCache(cache_, {});
    } else if (!(flags_ & plugin_flag::kBuildsWhenChanged) || NeedsRebuild(help)) {
      BuildResult result = CallModule(Type(), "build", [&] { return generator->Build(*this, help); });
      // With keep_cache the pending changes stay as well.
      if (!result.keep_cache) {
        StoreCache(cache_, std::move(result.roots));
        built_for_render_ = help && help->IsRendering();
        // Comes after StoreCache, since removing the old roots raises changes too.
        ForgetPendingChanges();
      }
    }
  }
  for (Object* root = Cache(); root; root = root->Next()) root->BuildCaches(help);
  for (Object* child = FirstChild(); child; child = child->Next()) child->BuildCaches(help);
}

Value Object::GetOwnParameter(int32_t id) const {
  return id == param::kPosition ? Value(local_.off) : Node::GetOwnParameter(id);
}

// Goes through SetPosition, so a protection tag applies. The answer is true even if the tag held
// the position back.
bool Object::SetOwnParameter(int32_t id, const Value& value) {
  if (id != param::kPosition) return Node::SetOwnParameter(id, value);
  SetPosition(AsVector(value, local_.off));
  return true;
}

// Includes both caches, so a visit reaches nodes that SceneFile::WriteObject doesn't write.
void Object::VisitOwned(const std::function<void(Node&)>& visit) {
  Node::VisitOwned(visit);
  for (Tag* tag = FirstTag(); tag; tag = tag->Next()) tag->ForEachOwned(visit);
  for (const auto* list : {&children_, &cache_, &deform_cache_}) {
    for (Object* object = list->First(); object; object = object->Next()) object->ForEachOwned(visit);
  }
}

// `target` must be an Object, as the cast isn't checked. The matrix is assigned directly, so
// neither a protection tag nor a change mark comes into play, and caches stay behind.
void Object::CopyOwnValues(Node& target) const {
  auto& object = static_cast<Object&>(target);
  object.local_ = local_;
  object.enabled_ = enabled_;
  object.editor_visibility = editor_visibility;
  object.render_visibility = render_visibility;
}

// The values carry no names. ReadOwnValues has to take them in exactly this order, so a new value
// needs the same place in both.
void Object::WriteOwnValues(SequentialFile& file) const {
  for (const Vector& part : {local_.off, local_.v1, local_.v2, local_.v3}) file.Write(part);
  file.Write(enabled_);
  file.Write(static_cast<int32_t>(editor_visibility));
  file.Write(static_cast<int32_t>(render_visibility));
}

void Object::ReadOwnValues(SequentialFile& file) {
  for (Vector* part : {&local_.off, &local_.v1, &local_.v2, &local_.v3}) *part = file.Read<Vector>();
  enabled_ = file.Read<bool>();
  // Keeps a damaged number within the range of the enumeration: 7 becomes 2 and -1 becomes 0.
  editor_visibility = static_cast<Visibility>(std::clamp(file.Read<int32_t>(), 0, 2));
  render_visibility = static_cast<Visibility>(std::clamp(file.Read<int32_t>(), 0, 2));
}

// Once there is a deform cache, its shape counts and the object's own points are ignored.
BoundingBox PolygonObject::Bounds() const {
  if (DeformCache()) return Object::Bounds();
  Extent extent;
  for (const Vector& point : points_) extent.Add(point);
  return extent.Box();
}

void PolygonObject::CopyOwnValues(Node& target) const {
  Object::CopyOwnValues(target);
  auto& object = static_cast<PolygonObject&>(target);
  object.points_ = points_;
  object.polygons_ = polygons_;
}

void PolygonObject::WriteOwnValues(SequentialFile& file) const {
  Object::WriteOwnValues(file);
  file.Write(static_cast<int64_t>(points_.size()));
  for (const Vector& point : points_) file.Write(point);
  file.Write(static_cast<int64_t>(polygons_.size()));
  for (const Polygon& polygon : polygons_) {
    for (int32_t index : {polygon.a, polygon.b, polygon.c, polygon.d}) file.Write(index);
  }
}

void PolygonObject::ReadOwnValues(SequentialFile& file) {
  Object::ReadOwnValues(file);
  points_.resize(file.ReadCount());
  for (Vector& point : points_) point = file.Read<Vector>();
  polygons_.resize(file.ReadCount());
  for (Polygon& polygon : polygons_) {
    // With 8 points, the indices 0 to 7 pass, while 8 and -1 become 0.
    for (int32_t* index : {&polygon.a, &polygon.b, &polygon.c, &polygon.d}) {
      *index = file.Read<int32_t>();
      // Whoever reads a polygon trusts its indices.
      if (*index < 0 || static_cast<size_t>(*index) >= points_.size()) *index = 0;
    }
  }
  // Even the fallback index 0 needs one point to lead to, so no polygon may stay without points.
  if (points_.empty()) polygons_.clear();
}

}  // namespace host
