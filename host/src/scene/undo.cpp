/*
 * Records how nodes were before a change and brings that state back. StartUndo and EndUndo bracket
 * a step, and AddUndo puts records into it. Undo takes the newest step off the list and passes its
 * records to Restore, which finds each node by its marker and deletes it, resets its selection bit
 * or copies the saved values back. What is removed on the way is handed to the main loop for
 * deletion.
 */
#include <map>

#include "host/application.h"
#include "host/main_loop.h"
#include "node_factory.h"
#include "undo_step.h"

namespace host {
namespace {

constexpr size_t kMostSteps = 100;

// Gives null for a node that is none of these four kinds; AddUndo then keeps the node's data
// instead.
std::unique_ptr<Node> Snapshot(const Node& node) {
  CopyRun run(Copy::kForRender);
  if (auto* object = dynamic_cast<const Object*>(&node)) return NodeFactory::CopyObject(*object, run);
  if (auto* material = dynamic_cast<const Material*>(&node)) return NodeFactory::CopyMaterial(*material, run);
  if (auto* shader = dynamic_cast<const Shader*>(&node)) return NodeFactory::CopyShader(*shader, run);
  if (auto* tag = dynamic_cast<const Tag*>(&node)) return NodeFactory::CopyTag(*tag, run);
  return nullptr;
}

// Whoever called Undo may still hold a pointer to the node: it goes when the main loop runs again.
template <typename T>
void DeleteLater(std::unique_ptr<T> node) {
  // The job does nothing but own the node, which dies with it. A shared_ptr keeps the lambda
  // copyable, which a captured unique_ptr would not.
  PostJob([node = std::shared_ptr<T>(std::move(node))] {});
}

// Brings back the items that `before` had, in its order. Those that still exist stay the same nodes.
template <typename Item, typename Take, typename Insert>
void RestoreItems(const Item* before, Item* now, const Take& take, const Insert& insert) {
  std::map<Marker, std::unique_ptr<Item>> existing;
  while (now) {
    // Read before `take` unlinks the item.
    Item* next = now->Next();
    existing[now->GetMarker()] = take(now);
    now = next;
  }
  for (; before; before = before->Next()) {
    // A marker that is missing gets an empty entry here, which the copy below fills.
    std::unique_ptr<Item>& found = existing[before->GetMarker()];
    if (found) {
      NodeFactory::CopyValues(*before, *found);
      found->MarkChanged(change::kData);
    } else {
      found = CopyOf(*before, Copy::kForRender);
    }
    insert(std::move(found));
  }
  for (auto& [marker, added] : existing) {
    // Reused items were moved out and left null, so what remains was added after the snapshot.
    if (added) DeleteLater(std::move(added));
  }
}

// Shaders are restored for each kind of node, tags only when both nodes are objects. Child objects
// are left as they are.
void RestoreOwned(const Node& before, Node& node) {
  RestoreItems(
      before.FirstShader(), node.FirstShader(), [&](Shader* shader) { return node.RemoveShader(shader); },
      [&](std::unique_ptr<Shader> shader) { node.InsertShader(std::move(shader)); });
  const auto* old = dynamic_cast<const Object*>(&before);
  auto* object = dynamic_cast<Object*>(&node);
  if (!old || !object) return;
  RestoreItems(
      old->FirstTag(), object->FirstTag(), [&](Tag* tag) { return object->RemoveTag(tag); },
      [&](std::unique_ptr<Tag> tag) { object->InsertTag(std::move(tag), object->LastTag()); });
}

// A node has to be taken from its owner first, since that is what hands over the ownership
// DeleteLater needs.
void Delete(Node& node, Document& document) {
  if (auto* object = dynamic_cast<Object*>(&node)) return DeleteLater(object->Remove());
  if (auto* material = dynamic_cast<Material*>(&node)) return DeleteLater(document.RemoveMaterial(material));
  if (auto* tag = dynamic_cast<Tag*>(&node)) return DeleteLater(tag->GetObject()->RemoveTag(tag));
  if (auto* shader = dynamic_cast<Shader*>(&node)) return DeleteLater(shader->Owner()->RemoveShader(shader));
}

}  // namespace

void Document::StartUndo() {
  // Only the outermost call adds a step; nested ones just raise the count.
  if (open_undo_++ == 0) undo_steps_.push_back(std::make_unique<UndoStep>());
}

// Has to be called before the node changes, as the bits and values are taken now.
void Document::AddUndo(UndoType type, Node& node) {
  StartUndo();  // without an open step, the record is one by itself
  UndoRecord record{.type = type, .node = node.GetMarker(), .bits = node.bits_};
  if (type == UndoType::kWholeObject || type == UndoType::kParameters) {
    record.before = Snapshot(node);
    if (!record.before) record.data = node.Data();
  }
  undo_steps_.back()->records.push_back(std::move(record));
  EndUndo();
}

void Document::EndUndo() {
  // A call without a matching start is ignored, and an inner one only lowers the count.
  if (open_undo_ == 0 || --open_undo_ > 0) return;
  // An empty step would cost the user an Undo that changes nothing.
  if (undo_steps_.back()->records.empty()) undo_steps_.pop_back();
  if (undo_steps_.size() > kMostSteps) undo_steps_.erase(undo_steps_.begin());
}

bool Document::Undo() {
  if (open_undo_ > 0 || undo_steps_.empty()) return false;
  const std::unique_ptr<UndoStep> step = std::move(undo_steps_.back());
  undo_steps_.pop_back();
  // Backwards, so that the oldest record has the last word: if a value was recorded as 1 and later
  // as 2, it goes to 2 and ends at 1.
  for (auto record = step->records.rbegin(); record != step->records.rend(); ++record) Restore(*record);
  PostChangeEvent();
  return true;
}

void Document::Restore(const UndoRecord& record) {
  Node* node = FindNode(record.node);
  if (!node) return;  // deleted without a step
  switch (record.type) {
    case UndoType::kNewObject:
      return Delete(*node, *this);
    case UndoType::kSelectionBits:
      // Only the selection bit goes back, though the record holds all the bits.
      return node->SetBits(bit::kSelected, (record.bits & bit::kSelected) != 0);
    case UndoType::kWholeObject:
    case UndoType::kParameters:
      if (record.before) {
        NodeFactory::CopyValues(*record.before, *node);
        // kParameters stops at the node's own values; kWholeObject also brings back its shaders
        // and tags.
        if (record.type == UndoType::kWholeObject) RestoreOwned(*record.before, *node);
      } else {
        node->Data() = record.data;
      }
      node->MarkChanged(change::kMatrix | change::kData | change::kDescription);
  }
}

}  // namespace host
