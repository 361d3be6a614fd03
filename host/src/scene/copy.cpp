/*
 * Copies nodes together with their shaders, tags and children, and whole documents for rendering.
 * NodeFactory makes an empty node of the right type and fills it through CopyNode, while a CopyRun
 * notes which new marker stands for which old one. Only when the whole copy exists are its links
 * redirected, since a link may point to a node that is copied later. Copies for rendering keep the
 * old markers and need no redirecting.
 */
#include <map>

#include "host/border.h"
#include "host/document.h"
#include "host/viewport.h"
#include "missing.h"
#include "node_factory.h"

namespace host {
namespace {

// Answers whether there was anything to redirect.
bool Redirect(Container& data, const std::map<Marker, Marker>& copies) {
  // Gathered first and stored after the loop, because Set would change the container while it is
  // being walked.
  std::vector<std::pair<int32_t, Value>> changed;
  for (const auto& [id, value] : data) {
    if (const auto* link = std::get_if<Link>(&value)) {
      const auto copy = copies.find(link->Target());
      // A target outside the copied nodes isn't in the map, so such a link goes on pointing to the
      // original.
      if (copy != copies.end()) changed.emplace_back(id, Link::To(copy->second));
    } else if (const auto* inner = std::get_if<Shared<Container>>(&value)) {
      // Inner containers are shared, so a private copy is redirected. It replaces the shared one
      // only if a link in it, at whatever depth, did change.
      Container redirected = **inner;
      if (Redirect(redirected, copies)) changed.emplace_back(id, MakeValue(std::move(redirected)));
    }
  }
  for (auto& [id, value] : changed) data.Set(id, std::move(value));
  return !changed.empty();
}

// Takes the children along but not the source's siblings. If the source itself can't be made, its
// children are not tried.
std::unique_ptr<Object> CopyTree(const Object& source, CopyRun& run) {
  auto copy = NodeFactory::CopyObject(source, run);
  if (!copy) return nullptr;
  for (const Object* child = source.FirstChild(); child; child = child->Next()) {
    copy->InsertLast(CopyTree(*child, run));
  }
  return copy;
}

// Call this only with the complete copy: redirecting earlier would miss the nodes not yet in the
// map.
template <typename T>
std::unique_ptr<T> Finished(std::unique_ptr<T> copy, CopyRun& run) {
  run.RedirectLinks();
  return copy;
}

}  // namespace

void CopyRun::Add(const Node& source, Node& copy) {
  if (kind_ == Copy::kForRender) return;  // its markers stay, and so do its links
  copies_[source.GetMarker()] = copy.GetMarker();
  made_.push_back(&copy);
}

void CopyRun::RedirectLinks() {
  for (Node* node : made_) Redirect(node->Data(), copies_);
}

// CopyOwnValues casts its target to the source's class, so both nodes must be of the same class.
// Plug-in data is copied only if both sides have a plug-in.
void NodeFactory::CopyValues(const Node& source, Node& target) {
  target.name_ = source.name_;
  target.data_ = source.data_;
  source.CopyOwnValues(target);
  if (source.plugin_ && target.plugin_) {
    CallModule(source.Type(), "copy", [&] { return source.plugin_->CopyTo(*target.plugin_); });
  }
}

// For rendering, the marker is set first, as a document's index is keyed by it and the target must
// enter with its final one. Shaders come through here again with their own shaders. InsertShader
// appends, which keeps their order, and skips one that couldn't be made.
void NodeFactory::CopyNode(const Node& source, Node& target, CopyRun& run) {
  if (run.Kind() == Copy::kForRender) target.marker_ = source.marker_;
  target.bits_ = source.bits_;
  target.node_bits_ = source.node_bits_;
  CopyValues(source, target);
  for (const Shader* shader = source.FirstShader(); shader; shader = shader->Next()) {
    target.InsertShader(CopyShader(*shader, run));
  }
  run.Add(source, target);
}

// The source decides how its copy is made: if it holds a MissingPlugin, the copy goes through
// MakeUnknownObject, even if a plug-in for its type has been registered since.
std::unique_ptr<Object> NodeFactory::CopyObject(const Object& source, CopyRun& run) {
  auto target =
      source.PluginAs<MissingPlugin>() ? MakeUnknownObject(source.Type()) : MakeObject(source.Type(), true);
  if (!target) return nullptr;
  CopyNode(source, *target, run);
  for (const Tag* tag = source.FirstTag(); tag; tag = tag->Next()) {
    // The last tag as predecessor keeps the tags in their order.
    target->InsertTag(CopyTag(*tag, run), target->LastTag());
  }
  return target;
}

std::unique_ptr<Tag> NodeFactory::CopyTag(const Tag& source, CopyRun& run) {
  auto target = MakeTag(source.Type());
  if (target) CopyNode(source, *target, run);
  return target;
}

std::unique_ptr<Material> NodeFactory::CopyMaterial(const Material& source, CopyRun& run) {
  auto target = MakeMaterial(source.Type());
  if (target) CopyNode(source, *target, run);
  return target;
}

std::unique_ptr<Shader> NodeFactory::CopyShader(const Shader& source, CopyRun& run) {
  auto target =
      source.PluginAs<MissingPlugin>() ? MakeUnknownShader(source.Type()) : MakeShader(source.Type(), true);
  if (target) CopyNode(source, *target, run);
  return target;
}

std::unique_ptr<VideoPost> NodeFactory::CopyVideoPost(const VideoPost& source, CopyRun& run) {
  auto target = source.PluginAs<MissingPlugin>() ? MakeUnknownVideoPost(source.Type())
                                                 : MakeVideoPost(source.Type(), true);
  if (target) CopyNode(source, *target, run);
  return target;
}

std::unique_ptr<Object> CopyOf(const Object& object, Copy copy) {
  CopyRun run(copy);
  return Finished(CopyTree(object, run), run);
}

std::unique_ptr<Tag> CopyOf(const Tag& tag, Copy copy) {
  CopyRun run(copy);
  return Finished(NodeFactory::CopyTag(tag, run), run);
}

std::unique_ptr<Material> CopyOf(const Material& material, Copy copy) {
  CopyRun run(copy);
  return Finished(NodeFactory::CopyMaterial(material, run), run);
}

std::unique_ptr<Shader> CopyOf(const Shader& shader, Copy copy) {
  CopyRun run(copy);
  return Finished(NodeFactory::CopyShader(shader, run), run);
}

// Holds the source's lock until the copy is complete. A new Document already has its own hooks and
// render settings, so these are overwritten in place, while materials and objects are added.
std::unique_ptr<Document> Document::CopyForRender() const {
  const auto lock = Lock();
  auto copy = std::make_unique<Document>();
  // RedirectLinks isn't needed: as markers are kept, a link resolved in the new document finds the
  // counterpart there.
  CopyRun run(Copy::kForRender);
  const auto copy_existing = [&](const Node& from, Node& to) {
    // The index must drop the node under its old marker; once CopyNode has changed the marker,
    // Leave could no longer find that entry.
    copy->Leave(to);  // its marker changes
    NodeFactory::CopyNode(from, to, run);
    copy->Enter(to);
  };
  NodeFactory::CopyNode(*this, *copy, run);
  copy->path = path;
  for (const auto& hook : hooks_) {
    // A hook whose type the new document lacks is left out.
    if (SceneHook* to = copy->FindSceneHook(hook->Type())) copy_existing(*hook, *to);
  }
  copy_existing(*render_settings_, *copy->render_settings_);
  for (const VideoPost* post = render_settings_->FirstVideoPost(); post; post = post->Next()) {
    copy->render_settings_->InsertVideoPost(NodeFactory::CopyVideoPost(*post, run));
  }
  for (const Material* material = FirstMaterial(); material; material = material->Next()) {
    copy->InsertMaterial(NodeFactory::CopyMaterial(*material, run), copy->LastMaterial());
  }
  for (const Object* object = FirstObject(); object; object = object->Next()) {
    // The tree is complete before it goes in, so its nodes enter the document's index together.
    copy->InsertObject(CopyTree(*object, run), nullptr, copy->LastObject());
  }
  copy->inserted_.clear();  // they are not new to the user
  copy->ActiveView().CopySettings(ActiveView());
  return copy;
}

}  // namespace host
