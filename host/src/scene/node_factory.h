#pragma once

#include <map>
#include <memory>
#include <vector>

#include "host/document.h"
#include "host/registration.h"

namespace host {

// One copy of a tree of nodes. Links between them lead to the copies once it is finished.
class CopyRun {
 public:
  explicit CopyRun(Copy kind) : kind_(kind) {}
  Copy Kind() const { return kind_; }
  void Add(const Node& source, Node& copy);
  void RedirectLinks();

 private:
  Copy kind_;
  std::map<Marker, Marker> copies_;
  std::vector<Node*> made_;
};

// The one place where nodes come into being.
class NodeFactory {
 public:
  // None when the type is unknown or refused. Nodes of a scene file are `is_copy`, as their values follow.
  static std::unique_ptr<Object> MakeObject(int32_t type, bool is_copy = false);
  static std::unique_ptr<Tag> MakeTag(int32_t type);
  static std::unique_ptr<Material> MakeMaterial(int32_t type);
  static std::unique_ptr<Shader> MakeShader(int32_t type, bool is_copy = false);
  static std::unique_ptr<VideoPost> MakeVideoPost(int32_t type, bool is_copy = false);
  static std::unique_ptr<SceneHook> MakeSceneHook(const Registration& hook);
  static std::unique_ptr<RenderSettings> MakeRenderSettings();
  static std::unique_ptr<PolygonObject> MakePolygonObject();
  static std::unique_ptr<TextureTag> MakeTextureTag();
  static std::unique_ptr<UvwTag> MakeUvwTag();
  static std::unique_ptr<SelectionTag> MakeSelectionTag();

  // Stand-ins for nodes of a scene file whose plug-in is missing. They keep everything for the next save.
  static std::unique_ptr<Object> MakeUnknownObject(int32_t type);
  static std::unique_ptr<Shader> MakeUnknownShader(int32_t type);
  static std::unique_ptr<VideoPost> MakeUnknownVideoPost(int32_t type);
  static std::unique_ptr<SceneHook> MakeUnknownHook(int32_t type);

  // A node by itself: its values and shaders, for an object also its tags; no children.
  static std::unique_ptr<Object> CopyObject(const Object& source, CopyRun& run);
  static std::unique_ptr<Tag> CopyTag(const Tag& source, CopyRun& run);
  static std::unique_ptr<Material> CopyMaterial(const Material& source, CopyRun& run);
  static std::unique_ptr<Shader> CopyShader(const Shader& source, CopyRun& run);
  static std::unique_ptr<VideoPost> CopyVideoPost(const VideoPost& source, CopyRun& run);

  // Everything a node holds itself, onto one of the same type. Owned nodes stay as they are.
  static void CopyValues(const Node& source, Node& target);
  // The same with its bits and its shaders, and with its marker in a copy for a render.
  static void CopyNode(const Node& source, Node& target, CopyRun& run);

 private:
  template <typename T>
  static std::unique_ptr<T> MakeUnknown(int32_t type);
  template <typename T>
  static std::unique_ptr<T> Initialised(std::unique_ptr<T> node, const Registration* registration,
                                        bool is_copy);
};

}  // namespace host
