// What objects, tags, materials, shaders, scene hooks, render settings and documents have in common.
#pragma once

#include <bitset>
#include <functional>
#include <memory>
#include <string>

#include "host/container.h"
#include "host/ids.h"
#include "host/owned_list.h"

namespace host {

class Description;
class NodePlugin;
class Object;
class Shader;

// Names a parameter: a number, or a number below another one (a field of a custom value). The kind and the
// creator of a level matter to some hosts only.
struct ParameterId {
  struct Level {
    int32_t id = 0;
    int32_t kind = 0;
    int32_t creator = 0;
    friend bool operator==(const Level&, const Level&) = default;
  };
  Level first;
  Level second;  // id 0: none

  ParameterId(int32_t id) : first{id} {}
  ParameterId(Level one, Level two) : first(one), second(two) {}
  friend bool operator==(const ParameterId&, const ParameterId&) = default;
};

// What is passed along with a message. Which fields are set depends on the message.
struct MessageData {
  int32_t parameter = 0;                 // kButton, kParameterEdited: its number
  int32_t kind = 0;                      // kDocumentEvent
  Document* document = nullptr;          // kDocumentEvent, kEdit; may be none
  Node* node = nullptr;                  // kDocumentEvent: the node it is about; none: all
  Object** camera = nullptr;             // kCameraOfObject: where the answer goes
  const Container* container = nullptr;  // messages of the module's own
};

enum class Copy {
  kForUser,    // a second node beside the first: new markers
  kForRender,  // a stand-in for the same node: keeps its marker, so links find it in a copied document
};

class Node {
 public:
  virtual ~Node();
  Node(const Node&) = delete;
  Node& operator=(const Node&) = delete;

  int32_t Type() const { return type_; }
  // Also true for what the type builds on: a standard material is a base material.
  virtual bool IsA(int32_t type) const { return type == type_; }

  // Never used again in this process.
  uint64_t Id() const { return id_; }
  // Saved with the scene, and unique in its document.
  const Marker& GetMarker() const { return marker_; }

  const std::string& Name() const { return name_; }
  // Silent, as a container write is.
  void SetName(std::string name) { name_ = std::move(name); }

  Container& Data() { return data_; }
  const Container& Data() const { return data_; }

  // Parameters: the plug-in is asked first, then the host. A write raises the change count of the data.
  // "No value" means there is none.
  Value GetParameter(const ParameterId& id);
  bool SetParameter(const ParameterId& id, const Value& value);
  // What happens when the user changes a value: the write, then message::kParameterEdited, then a change
  // event.
  bool EditParameter(const ParameterId& id, const Value& value);
  // The user presses a button of the description.
  bool PressButton(int32_t id);
  bool IsParameterEnabled(const ParameterId& id);
  // The description of the node's type as the plug-in adjusted it.
  Description Describe();

  // To the plug-in, or to the host's own handling when there is none.
  bool Send(int32_t message, const MessageData& data = {});

  // Raises the counts of a mask of change::*. Module code that writes a container and wants the scene to
  // follow calls this.
  void MarkChanged(uint32_t changes);
  // Only ever grows (and wraps), whichever bits of the mask moved.
  uint32_t ChangeCount(uint32_t changes) const;
  // Since the result of the last build was stored.
  bool IsChanged(uint32_t changes) const { return (pending_changes_ & changes) != 0; }
  // As ChangeCount, for this node and everything below it, by hierarchy_change::*. Caches don't count.
  uint32_t HierarchyChangeCount(uint32_t changes) const;

  // All bits of the mask (bit::*).
  bool HasBits(uint32_t mask) const { return (bits_ & mask) == mask; }
  void SetBits(uint32_t mask, bool on = true) { bits_ = on ? bits_ | mask : bits_ & ~mask; }
  // A second family, by number (0 to 127). Not the same bits.
  bool NodeBit(size_t number) const { return node_bits_.test(number); }
  void SetNodeBit(size_t number, bool on = true) { node_bits_.set(number, on); }

  // Shaders that belong to the node; parameters reach them through links.
  Shader* FirstShader() const { return shaders_.First(); }
  // Last without a predecessor.
  Shader* InsertShader(std::unique_ptr<Shader> shader, const Shader* predecessor = nullptr);
  std::unique_ptr<Shader> RemoveShader(Shader* shader);

  // The node it belongs to: a tag's object, a shader's material, a child's parent, a cached object's
  // generator.
  Node* Owner() const { return owner_; }
  // None while neither the node nor anything above it is in a document.
  Document* GetDocument() const;

  NodePlugin* Plugin() const { return plugin_.get(); }
  template <typename T>
  T* PluginAs() const {
    return dynamic_cast<T*>(plugin_.get());
  }

  // The node itself and everything it owns, caches included.
  void ForEachOwned(const std::function<void(Node&)>& visit);

 protected:
  explicit Node(int32_t type);

  // What the host itself keeps outside the container (name, position).
  virtual Value GetOwnParameter(int32_t id) const;
  virtual bool SetOwnParameter(int32_t id, const Value& value);
  virtual void VisitOwned(const std::function<void(Node&)>& visit);
  // What a class keeps outside the container, for copies (onto a node of the same type) and for scene files.
  // Owned nodes are not part of it.
  virtual void CopyOwnValues(Node& target) const;
  virtual void WriteOwnValues(SequentialFile& file) const;
  virtual void ReadOwnValues(SequentialFile& file);

  virtual uint32_t HierarchyChangesOf(uint32_t changes) const;
  virtual bool IsInCache() const { return false; }

  // Every node that this one takes in or lets go passes through these.
  void Adopt(Node& node);
  static void Release(Node& node);
  void RaiseHierarchyChange(uint32_t changes);
  void ForgetPendingChanges() { pending_changes_ = 0; }

 private:
  void TakeNewMarker();

  friend class Document;
  friend class NodeFactory;
  friend class SceneFile;

  static constexpr size_t kChangeBits = 8;

  const int32_t type_;
  const uint64_t id_;
  Marker marker_;
  std::string name_;
  Container data_;
  uint32_t bits_ = 0;
  std::bitset<128> node_bits_;
  uint32_t pending_changes_ = ~0u;
  uint32_t change_counts_[kChangeBits] = {};
  uint32_t hierarchy_counts_[kChangeBits] = {};
  Node* owner_ = nullptr;
  OwnedList<Shader> shaders_;
  std::unique_ptr<NodePlugin> plugin_;
};

}  // namespace host
