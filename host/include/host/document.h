#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "host/material.h"
#include "host/node.h"
#include "host/object.h"

namespace host {

struct BuildHelp;
class ExecutionList;
class StopTest;
class View;

class SceneHook final : public Node {
 private:
  friend class NodeFactory;
  explicit SceneHook(int32_t type) : Node(type) {}
};

// An effect on the finished picture.
class VideoPost final : public Node, public Listed<VideoPost> {
 public:
  bool enabled = true;

 private:
  friend class NodeFactory;
  explicit VideoPost(int32_t type) : Node(type) {}
  void CopyOwnValues(Node& target) const override;
  void WriteOwnValues(SequentialFile& file) const override;
  void ReadOwnValues(SequentialFile& file) override;
};

// Size, engine and more are parameters in the container.
class RenderSettings final : public Node {
 public:
  VideoPost* FirstVideoPost() const { return posts_.First(); }
  VideoPost* InsertVideoPost(std::unique_ptr<VideoPost> post);  // last

 private:
  friend class NodeFactory;
  RenderSettings() : Node(type::kRenderSettings) {}
  void VisitOwned(const std::function<void(Node&)>& visit) override;

  OwnedList<VideoPost> posts_;
};
std::unique_ptr<VideoPost> NewVideoPost(int32_t type);

enum class UndoType {
  kWholeObject = 40,  // with its tags; without its children
  kParameters = 42,   // without its tags
  kNewObject = 44,    // recorded after it was inserted
  kSelectionBits = 48,
};

// A scene. Everything done with one happens on one thread at a time: whoever works on it from another
// thread than the main one holds its Lock().
class Document final : public Node {
 public:
  Document();
  ~Document() override;

  [[nodiscard]] std::unique_lock<std::recursive_mutex> Lock() const { return std::unique_lock(mutex_); }

  // Where it was loaded from or saved to; empty for a new one.
  std::filesystem::path path;

  Object* FirstObject() const { return objects_.First(); }
  Object* LastObject() const { return objects_.Last(); }
  // At the top level without a parent; first without a predecessor.
  Object* InsertObject(std::unique_ptr<Object> object, Object* parent = nullptr,
                       const Object* predecessor = nullptr);

  Material* FirstMaterial() const { return materials_.First(); }
  Material* LastMaterial() const { return materials_.Last(); }
  size_t MaterialCount() const { return materials_.Size(); }
  Material* FindMaterial(const std::string& name) const;  // the first of that name
  // First without a predecessor.
  Material* InsertMaterial(std::unique_ptr<Material> material, const Material* predecessor = nullptr);
  // Texture tags that use it then show nothing.
  std::unique_ptr<Material> RemoveMaterial(Material* material);

  // There is one for every registered scene hook; none for an id that isn't one.
  SceneHook* FindSceneHook(int32_t id);
  const std::vector<std::unique_ptr<SceneHook>>& SceneHooks() const { return hooks_; }

  RenderSettings& ActiveRenderSettings() const { return *render_settings_; }

  // The views in which the user sees the document; there is always one.
  View& ActiveView() const { return *views_.front(); }
  const std::vector<std::unique_ptr<View>>& Views() const { return views_; }
  View& AddView();

  // Selected objects in the order of the tree; the active one is the first.
  std::vector<Object*> SelectedObjects() const;
  Object* ActiveObject() const;
  // As the only selection; none deselects all.
  void SetActiveObject(Object* object);

  // Undo. Steps are recorded before the change, new objects after their insertion. A step with a record
  // counts even if nothing changed. Starting a step inside one joins it.
  void StartUndo();
  void AddUndo(UndoType type, Node& node);
  void EndUndo();
  bool Undo();

  // Runs what nodes and hooks put on the execution list, and has generators build, in the order of priority.
  // Either can be left out. A call from inside an evaluation does nothing.
  void Evaluate(bool expressions = true, bool caches = true, const BuildHelp* help = nullptr,
                const StopTest* stop = nullptr);

  // What a link leads to. None when the document doesn't hold it.
  Node* FindNode(const Marker& marker) const;

  // With everything in it, for a render on another thread; markers stay, so links find the copies.
  std::unique_ptr<Document> CopyForRender() const;

 private:
  friend class Node;
  friend class Object;
  friend class SceneFile;
  struct UndoRecord;
  struct UndoStep;

  void Enter(Node& node);
  void Leave(Node& node);
  void VisitOwned(const std::function<void(Node&)>& visit) override;
  void TellInsertedObjects();
  void Restore(const UndoRecord& record);

  mutable std::recursive_mutex mutex_;
  struct HashOfMarker {
    size_t operator()(const Marker& marker) const {
      return std::hash<std::string_view>()({reinterpret_cast<const char*>(marker.data()), marker.size()});
    }
  };
  std::unordered_map<Marker, Node*, HashOfMarker> nodes_;
  OwnedList<Object> objects_;
  OwnedList<Material> materials_;
  std::vector<std::unique_ptr<SceneHook>> hooks_;
  std::unique_ptr<RenderSettings> render_settings_;
  std::vector<std::unique_ptr<View>> views_;
  std::vector<Marker> inserted_;  // objects that haven't been told yet
  std::vector<std::unique_ptr<UndoStep>> undo_steps_;
  int open_undo_ = 0;
  bool evaluating_ = false;
};

}  // namespace host
