/*
 * Holds a document's contents and the index that finds its nodes by marker. An insertion links the
 * node into a list and then adopts it, and Adopt calls Enter for the node and what it owns;
 * Release calls Leave in the same way. Insertions and removals also raise hierarchy counts, by
 * which others can notice them. Markers of inserted objects are noted as well, to be announced at
 * an evaluation.
 */
#include "host/document.h"
#include "headless/program.h"

#include <algorithm>

#include "host/application.h"
#include "host/object_walk.h"
#include "host/plugin.h"
#include "host/sequential_file.h"
#include "host/viewport.h"
#include "living_documents.h"
#include "node_factory.h"
#include "undo_step.h"

namespace host {
namespace {

// Goes depth first: an object comes before its children, and these before its next sibling. So the
// selected object highest in the tree listing wins.
Object* FirstSelected(Object* first) {
  for (Object* object = first; object; object = object->Next()) {
    if (object->HasBits(bit::kSelected)) return object;
    if (Object* below = FirstSelected(object->FirstChild())) return below;
  }
  return nullptr;
}

}  // namespace

void VideoPost::CopyOwnValues(Node& target) const {
  static_cast<VideoPost&>(target).enabled = enabled;
}
void VideoPost::WriteOwnValues(SequentialFile& file) const {
  file.Write(enabled);
}
// Must read in the order WriteOwnValues writes.
void VideoPost::ReadOwnValues(SequentialFile& file) {
  enabled = file.Read<bool>();
}

// Adopting makes the post known to the document if these settings already belong to one. Otherwise
// it enters when the settings are adopted.
VideoPost* RenderSettings::InsertVideoPost(std::unique_ptr<VideoPost> post) {
  if (!post) return nullptr;
  VideoPost* inserted = posts_.Append(std::move(post));
  Adopt(*inserted);
  return inserted;
}

void RenderSettings::VisitOwned(const std::function<void(Node&)>& visit) {
  Node::VisitOwned(visit);
  for (VideoPost* post = posts_.First(); post; post = post->Next()) post->ForEachOwned(visit);
}

// Builds one hook node for each scene hook registered by now; later registrations don't reach this
// document. A hook that can't be made is skipped. The document joins the living ones last, when it
// is complete.
Document::Document() : Node(type::kDocument), render_settings_(NodeFactory::MakeRenderSettings()) {
  Adopt(*render_settings_);
  for (const Registration* hook : Registrations(PluginKind::kSceneHook)) {
    if (auto node = NodeFactory::MakeSceneHook(*hook)) {
      Adopt(*node);
      hooks_.push_back(std::move(node));
    }
  }
  AddView();
  AddLivingDocument(*this);
}

Document::~Document() {
  RemoveLivingDocument(*this);
}

// The index never replaces an entry, so the node that came first keeps its marker, and links with
// that marker lead to it. The newcomer gets another.
void Document::Enter(Node& node) {
  // The same node may come in twice, from two copies of one file.
  if (!nodes_.emplace(node.marker_, &node).second) {
    node.TakeNewMarker();
    nodes_.emplace(node.marker_, &node);
  }
}

// Looks the node up by its present marker, so call it before that marker changes.
void Document::Leave(Node& node) {
  nodes_.erase(node.marker_);
}

Node* Document::FindNode(const Marker& marker) const {
  const auto found = nodes_.find(marker);
  return found == nodes_.end() ? nullptr : found->second;
}

// Calls ForEachOwned on each part, so the visit goes on to what the parts own. A new kind of owned
// node must be added here, or Adopt and Release will miss it.
void Document::VisitOwned(const std::function<void(Node&)>& visit) {
  Node::VisitOwned(visit);
  for (Object* object = FirstObject(); object; object = object->Next()) object->ForEachOwned(visit);
  for (Material* material = FirstMaterial(); material; material = material->Next())
    material->ForEachOwned(visit);
  for (const auto& hook : hooks_) hook->ForEachOwned(visit);
  render_settings_->ForEachOwned(visit);
}

// Under a parent, the parent's own InsertAfter takes over; only a top-level object is adopted and
// counted here. The document becomes the owner, and a null object is ignored.
Object* Document::InsertObject(std::unique_ptr<Object> object, Object* parent, const Object* predecessor) {
  if (!object) return nullptr;
  Object* inserted;
  if (parent) {
    inserted = parent->InsertAfter(std::move(object), predecessor);
  } else {
    inserted = objects_.InsertAfter(std::move(object), predecessor);
    Adopt(*inserted);
    RaiseHierarchyChange(hierarchy_change::kHierarchy);
  }
  // Read only after the insertion, as Enter may have given the object a new marker. A marker,
  // unlike a pointer, stays harmless if the object is deleted before it is announced.
  inserted_.push_back(inserted->GetMarker());
  return inserted;
}

// The first of several materials with the same name is returned.
Material* Document::FindMaterial(const std::string& name) const {
  Material* material = FirstMaterial();
  while (material && material->Name() != name) material = material->Next();
  return material;
}

Material* Document::InsertMaterial(std::unique_ptr<Material> material, const Material* predecessor) {
  if (!material) return nullptr;
  Material* inserted = materials_.InsertAfter(std::move(material), predecessor);
  Adopt(*inserted);
  RaiseHierarchyChange(hierarchy_change::kMaterial);
  return inserted;
}

// Returns null for a material that isn't in this document's list. Release comes before Remove
// because it needs the owner to find the document whose index the material must leave.
std::unique_ptr<Material> Document::RemoveMaterial(Material* material) {
  if (!materials_.Contains(material)) return nullptr;
  Release(*material);
  RaiseHierarchyChange(hierarchy_change::kMaterial);
  return materials_.Remove(material);
}

SceneHook* Document::FindSceneHook(int32_t id) {
  const auto found =
      std::find_if(hooks_.begin(), hooks_.end(), [&](const auto& hook) { return hook->Type() == id; });
  return found == hooks_.end() ? nullptr : found->get();
}

// Views are held by pointer, so the reference stays good when more are added.
View& Document::AddView() {
  views_.push_back(std::make_unique<View>(*this));
  return *views_.back();
}

std::vector<Object*> Document::SelectedObjects() const {
  std::vector<Object*> selected;
  ForEachObject(FirstObject(), [&](Object& object) {
    if (object.HasBits(bit::kSelected)) selected.push_back(&object);
  });
  return selected;
}

Object* Document::ActiveObject() const {
  return FirstSelected(FirstObject());
}

// Clears the whole selection first, so the object ends up as the only one selected, even if it was
// selected before. Null just clears.
void Document::SetActiveObject(Object* object) {
  for (Object* selected : SelectedObjects()) selected->SetBits(bit::kSelected, false);
  if (object) object->SetBits(bit::kSelected);
}

}  // namespace host
