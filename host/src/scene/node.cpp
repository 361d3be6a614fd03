/*
 * Implements what nodes have in common: identity, parameters, change counts and ownership. A
 * parameter is sought in the plug-in first, then among the class's own values, then in the data
 * container. Adopt and Release set the owner and enter or remove a node, with what it owns, in the
 * index of the document at the top. Changes are counted on the node and passed up through its
 * owners, so a document's hierarchy counts cover what happens below it.
 */
#include "host/node.h"

#include <atomic>
#include <cstring>
#include <random>

#include "host/application.h"
#include "host/border.h"
#include "host/description.h"
#include "host/document.h"
#include "host/plugin.h"
#include "host/registration.h"
#include "host/sequential_file.h"

namespace host {
namespace {

// Counts from 1 and is shared by all threads, so a number is never given twice in one process.
uint64_t NextId() {
  static std::atomic<uint64_t> last = 0;
  return ++last;
}

// Unique among all processes that ever write a scene: a random half and the node's own number.
Marker NewMarker(uint64_t id) {
  static const uint64_t process = [] {
    std::random_device random;
    // Two draws of 32 bits fill the number; the final 1 keeps it from being zero.
    return (static_cast<uint64_t>(random()) << 32) | random() | 1;
  }();
  Marker marker;
  // The process number fills the first 8 bytes and the node's number the next 8.
  std::memcpy(marker.data(), &process, sizeof process);
  std::memcpy(marker.data() + sizeof process, &id, sizeof id);
  return marker;
}

// Calls visit with the position of each bit set: mask 5 gives 0 and 2. The shift needs bits to be
// at most 32.
template <typename Visit>
void ForEachBit(uint32_t mask, size_t bits, Visit visit) {
  for (size_t i = 0; i < bits; ++i) {
    if (mask & (1u << i)) visit(i);
  }
}

}  // namespace

Link::Link(const Node* target) {
  if (target) target_ = target->GetMarker();
}

Link Link::To(const Marker& marker) {
  Link link;
  link.target_ = marker;
  return link;
}

// A link stores a marker, not a pointer, so the same link finds a different node in each document,
// and null once its target is gone.
Node* Link::Resolve(const Document* document) const {
  return document ? document->FindNode(target_) : nullptr;
}

// The marker is made from id_, so id_ must be declared before marker_ in the class.
Node::Node(int32_t type) : type_(type), id_(NextId()), marker_(NewMarker(id_)) {}
Node::~Node() = default;

// Another node's number can't be in the document yet, as it is never used again.
void Node::TakeNewMarker() {
  // The node's id_ stays as it is; only the marker takes a fresh number.
  marker_ = NewMarker(NextId());
}

Value Node::GetParameter(const ParameterId& id) {
  Value value;
  if (plugin_ && CallModule(type_, "get a value", [&] { return plugin_->GetParameter(*this, id, value); })) {
    return value;
  }
  value = GetOwnParameter(id.first.id);
  // An empty value from GetOwnParameter means the id is not one of the class's own, so the
  // container is asked.
  if (std::holds_alternative<std::monostate>(value)) value = data_.Get(id.first.id);
  // A second id of 0 asks for the whole value. Any other picks a field of a container, and gives
  // an empty value when there is no container.
  if (id.second.id == 0) return value;
  const auto* fields = std::get_if<Shared<Container>>(&value);
  return fields ? (*fields)->Get(id.second.id) : Value();
}

// If the plug-in doesn't take the value, it is stored here. Either way the change is counted and
// the answer is true.
bool Node::SetParameter(const ParameterId& id, const Value& value) {
  if (!plugin_ ||
      !CallModule(type_, "set a value", [&] { return plugin_->SetParameter(*this, id, value); })) {
    if (id.second.id != 0) {
      // The fields are fetched, changed and stored back as a whole, so setting one leaves its
      // neighbours alone.
      Container fields = data_.GetContainer(id.first.id);
      fields.Set(id.second.id, value);
      data_.Set(id.first.id, std::move(fields));
    } else if (!SetOwnParameter(id.first.id, value)) {
      data_.Set(id.first.id, value);
    }
  }
  MarkChanged(change::kData);
  return true;
}

// Unlike SetParameter, this also tells the plug-in and posts a change event. The message follows
// the change, so the plug-in already sees the new value.
bool Node::EditParameter(const ParameterId& id, const Value& value) {
  if (!SetParameter(id, value)) return false;
  Send(message::kParameterEdited, {.parameter = id.first.id});
  PostChangeEvent();
  return true;
}

bool Node::PressButton(int32_t id) {
  const bool handled = Send(message::kButton, {.parameter = id});
  // Posted even if the button was not handled.
  PostChangeEvent();
  return handled;
}

// Without a plug-in to object, a parameter counts as enabled.
bool Node::IsParameterEnabled(const ParameterId& id) {
  return !plugin_ || CallModule(type_, "enable", [&] { return plugin_->IsParameterEnabled(*this, id); });
}

Description Node::Describe() {
  Description description;
  if (plugin_) CallModule(type_, "describe", [&] { plugin_->Describe(*this, description); });
  return description;
}

// With a plug-in, the message is its business alone, and kUpdate counts no change here. Without
// one, the answer is true for any message.
bool Node::Send(int32_t message, const MessageData& data) {
  if (plugin_) return CallModule(type_, "message", [&] { return plugin_->OnMessage(*this, message, data); });
  if (message == message::kUpdate) MarkChanged(change::kData);
  return true;
}

Value Node::GetOwnParameter(int32_t id) const {
  return id == param::kName ? Value(name_) : Value();
}

bool Node::SetOwnParameter(int32_t id, const Value& value) {
  if (id != param::kName) return false;
  name_ = AsText(value, name_);
  return true;
}

void Node::CopyOwnValues(Node&) const {}
void Node::WriteOwnValues(SequentialFile&) const {}
void Node::ReadOwnValues(SequentialFile&) {}

// Counts each changed kind separately, then passes the matching hierarchy changes upwards. Kinds
// that HierarchyChangesOf maps to 0 stay on this node.
void Node::MarkChanged(uint32_t changes) {
  pending_changes_ |= changes;
  ForEachBit(changes, kChangeBits, [&](size_t i) { ++change_counts_[i]; });
  RaiseHierarchyChange(HierarchyChangesOf(changes));
}

uint32_t Node::HierarchyChangesOf(uint32_t changes) const {
  return ((changes & change::kData) ? hierarchy_change::kObject : 0) |
         ((changes & change::kMatrix) ? hierarchy_change::kObjectMatrix : 0);
}

// Adds up the counts of the kinds asked for: counts of 3 and 4 give 7. Compare it with an earlier
// sum for the same kinds to learn whether something changed.
uint32_t Node::ChangeCount(uint32_t changes) const {
  uint32_t sum = 0;
  ForEachBit(changes, kChangeBits, [&](size_t i) { sum += change_counts_[i]; });
  return sum;
}

uint32_t Node::HierarchyChangeCount(uint32_t changes) const {
  uint32_t sum = 0;
  ForEachBit(changes, kChangeBits, [&](size_t i) { sum += hierarchy_counts_[i]; });
  return sum;
}

void Node::RaiseHierarchyChange(uint32_t changes) {
  // A node in a cache is still counted itself, but the walk ends there, so its changes don't reach
  // the owners.
  for (Node* node = this; node && changes; node = node->IsInCache() ? nullptr : node->owner_) {
    ForEachBit(changes, kChangeBits, [&](size_t i) { ++node->hierarchy_counts_[i]; });
  }
}

// Without a predecessor the shader goes to the end. Null is ignored.
Shader* Node::InsertShader(std::unique_ptr<Shader> shader, const Shader* predecessor) {
  if (!shader) return nullptr;
  Shader* inserted = shaders_.InsertAfter(std::move(shader), predecessor ? predecessor : shaders_.Last());
  Adopt(*inserted);
  RaiseHierarchyChange(hierarchy_change::kMaterial);
  return inserted;
}

std::unique_ptr<Shader> Node::RemoveShader(Shader* shader) {
  if (!shaders_.Contains(shader)) return nullptr;
  // Before Remove, while the owner still leads to the document that must forget the shader.
  Release(*shader);
  RaiseHierarchyChange(hierarchy_change::kMaterial);
  return shaders_.Remove(shader);
}

// Climbs to the topmost owner, which for a document is itself. Nodes not yet part of a document
// get null.
Document* Node::GetDocument() const {
  const Node* top = this;
  while (top->owner_) top = top->owner_;
  return top->type_ == type::kDocument ? const_cast<Document*>(static_cast<const Document*>(top)) : nullptr;
}

// Visits the node itself before what it owns. Classes owning more than shaders extend VisitOwned
// and call the base version too.
void Node::ForEachOwned(const std::function<void(Node&)>& visit) {
  visit(*this);
  VisitOwned(visit);
}

void Node::VisitOwned(const std::function<void(Node&)>& visit) {
  for (Shader* shader = shaders_.First(); shader; shader = shader->Next()) shader->ForEachOwned(visit);
}

void Node::Adopt(Node& node) {
  // Set first, because GetDocument follows it. A tree built outside a document enters as a whole
  // once its root is adopted by something inside one.
  node.owner_ = this;
  if (Document* document = GetDocument()) node.ForEachOwned([&](Node& each) { document->Enter(each); });
}

// The reverse order of Adopt: the nodes leave the index while owner_ still leads to the document,
// and only then is it cleared.
void Node::Release(Node& node) {
  if (Document* document = node.GetDocument()) {
    node.ForEachOwned([&](Node& each) { document->Leave(each); });
  }
  node.owner_ = nullptr;
}

}  // namespace host
