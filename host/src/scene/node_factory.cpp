/*
 * Turns a type number into a node that is ready for use: it checks that the type isn't refused,
 * allocates the node and attaches a plug-in where the type needs one. Built-in objects, tags and
 * shaders are matched by their number, and the registrations are searched for other types. A
 * plug-in from a registration has to pass its Init before the node is handed out, so callers get a
 * finished node or null. MakeUnknown goes around these checks and gives the node a MissingPlugin.
 * The New functions at the end call the factory and size, name or link what they get.
 */
#include "node_factory.h"

#include <algorithm>
#include <array>

#include "cube.h"
#include "host/border.h"
#include "host_shaders.h"
#include "missing.h"
#include "program/refused_types.h"

namespace host {
namespace {

constexpr std::array kPlainObjects = {type::kNull,       type::kLight,      type::kCamera,
                                      type::kFloor,      type::kSky,        type::kEnvironment,
                                      type::kForeground, type::kBackground, type::kRendererLight};
constexpr std::array kPlainTags = {type::kPhongTag, type::kDisplayTag, type::kProtectionTag,
                                   type::kCompositingTag};

template <size_t N>
bool Contains(const std::array<int32_t, N>& types, int32_t type) {
  return std::find(types.begin(), types.end(), type) != types.end();
}

}  // namespace

// Takes the node over and returns it only if the plug-in was created and its Init succeeded;
// otherwise the node is destroyed here together with its plug-in. `registration` is dereferenced
// at once, so callers look it up and test it first.
template <typename T>
std::unique_ptr<T> NodeFactory::Initialised(std::unique_ptr<T> node, const Registration* registration,
                                            bool is_copy) {
  node->plugin_ = registration->create();
  // The plug-in is already attached when Init runs, and the short circuit keeps Init from being
  // called through an empty pointer.
  if (!node->plugin_ ||
      !CallModule(node->Type(), "create", [&] { return node->plugin_->Init(*node, is_copy); })) {
    return nullptr;
  }
  return node;
}

// The order decides: built-in types are matched before the registrations, so a generator
// registered under the number of a built-in type isn't reached. `is_copy` matters only to the Init
// of registered generators.
std::unique_ptr<Object> NodeFactory::MakeObject(int32_t type, bool is_copy) {
  if (IsCreationRefused(type)) return nullptr;
  // Must not become a plain Object, because PolygonObject::CopyOwnValues casts its target to
  // PolygonObject without a check.
  if (type == type::kPolygon) return MakePolygonObject();
  if (Contains(kPlainObjects, type)) return std::unique_ptr<Object>(new Object(type));
  if (type == type::kCube) {
    std::unique_ptr<Object> cube(new Object(type));
    // There is no registration to take the flags from, so they are set by hand. kBuildsWhenChanged
    // lets Object::BuildCaches keep the cube's cache until NeedsRebuild asks for a new one.
    cube->flags_ = plugin_flag::kGenerator | plugin_flag::kBuildsWhenChanged;
    cube->plugin_ = std::make_unique<Cube>();
    return cube;
  }
  const Registration* generator = FindRegistration(PluginKind::kGenerator, type);
  if (!generator) return nullptr;
  std::unique_ptr<Object> object(new Object(type));
  // Set before Initialised, so that Init already finds the flags in place.
  object->flags_ = generator->info.flags;
  return Initialised(std::move(object), generator, is_copy);
}

// The three types with a class of their own come first. A selection made as a plain Tag would be
// passed over by Object::FindSelection, which casts to SelectionTag.
std::unique_ptr<Tag> NodeFactory::MakeTag(int32_t type) {
  if (IsCreationRefused(type)) return nullptr;
  if (type == type::kTextureTag) return MakeTextureTag();
  if (type == type::kUvwTag) return MakeUvwTag();
  if (type == type::kSelectionTag) return MakeSelectionTag();
  return Contains(kPlainTags, type) ? std::unique_ptr<Tag>(new Tag(type)) : nullptr;
}

std::unique_ptr<Material> NodeFactory::MakeMaterial(int32_t type) {
  const bool known = type == type::kStandardMaterial && !IsCreationRefused(type);
  return known ? std::unique_ptr<Material>(new Material(type)) : nullptr;
}

// The two built-in shaders get their plug-in directly, without a call of Init. A shader of an
// unregistered type is allocated too, but it is destroyed when null is returned.
std::unique_ptr<Shader> NodeFactory::MakeShader(int32_t type, bool is_copy) {
  if (IsCreationRefused(type)) return nullptr;
  std::unique_ptr<Shader> shader(new Shader(type));
  if (type == type::kColourShader) {
    shader->plugin_ = std::make_unique<ColourShader>();
  } else if (type == type::kBitmapShader) {
    shader->plugin_ = std::make_unique<BitmapShader>();
  } else {
    const Registration* plugin = FindRegistration(PluginKind::kShader, type);
    return plugin ? Initialised(std::move(shader), plugin, is_copy) : nullptr;
  }
  return shader;
}

std::unique_ptr<VideoPost> NodeFactory::MakeVideoPost(int32_t type, bool is_copy) {
  const Registration* plugin = FindRegistration(PluginKind::kVideoPost, type);
  if (!plugin || IsCreationRefused(type)) return nullptr;
  return Initialised(std::unique_ptr<VideoPost>(new VideoPost(type)), plugin, is_copy);
}

// The registration comes from the caller, so no search is needed. Init is told that this is no
// copy, even if SceneFile::ReadHook later reads saved values into the hook.
std::unique_ptr<SceneHook> NodeFactory::MakeSceneHook(const Registration& hook) {
  if (IsCreationRefused(hook.info.id)) return nullptr;
  return Initialised(std::unique_ptr<SceneHook>(new SceneHook(hook.info.id)), &hook, false);
}

std::unique_ptr<RenderSettings> NodeFactory::MakeRenderSettings() {
  return std::unique_ptr<RenderSettings>(new RenderSettings);
}
// Asks about the refusal itself, since NewPolygonObject comes here without passing through
// MakeObject.
std::unique_ptr<PolygonObject> NodeFactory::MakePolygonObject() {
  if (IsCreationRefused(type::kPolygon)) return nullptr;
  return std::unique_ptr<PolygonObject>(new PolygonObject);
}
std::unique_ptr<TextureTag> NodeFactory::MakeTextureTag() {
  if (IsCreationRefused(type::kTextureTag)) return nullptr;
  return std::unique_ptr<TextureTag>(new TextureTag);
}
std::unique_ptr<UvwTag> NodeFactory::MakeUvwTag() {
  if (IsCreationRefused(type::kUvwTag)) return nullptr;
  return std::unique_ptr<UvwTag>(new UvwTag);
}
std::unique_ptr<SelectionTag> NodeFactory::MakeSelectionTag() {
  if (IsCreationRefused(type::kSelectionTag)) return nullptr;
  return std::unique_ptr<SelectionTag>(new SelectionTag);
}

template <typename T>
std::unique_ptr<T> NodeFactory::MakeUnknown(int32_t type) {
  std::unique_ptr<T> node(new T(type));
  node->plugin_ = std::make_unique<MissingPlugin>();
  return node;
}
std::unique_ptr<Object> NodeFactory::MakeUnknownObject(int32_t type) {
  return MakeUnknown<Object>(type);
}
std::unique_ptr<Shader> NodeFactory::MakeUnknownShader(int32_t type) {
  return MakeUnknown<Shader>(type);
}
std::unique_ptr<VideoPost> NodeFactory::MakeUnknownVideoPost(int32_t type) {
  return MakeUnknown<VideoPost>(type);
}
std::unique_ptr<SceneHook> NodeFactory::MakeUnknownHook(int32_t type) {
  return MakeUnknown<SceneHook>(type);
}

std::unique_ptr<Object> NewObject(int32_t type) {
  return NodeFactory::MakeObject(type);
}
std::unique_ptr<Tag> NewTag(int32_t type) {
  return NodeFactory::MakeTag(type);
}
std::unique_ptr<Material> NewMaterial(int32_t type) {
  return NodeFactory::MakeMaterial(type);
}
std::unique_ptr<Shader> NewShader(int32_t type) {
  return NodeFactory::MakeShader(type);
}
std::unique_ptr<VideoPost> NewVideoPost(int32_t type) {
  return NodeFactory::MakeVideoPost(type);
}

// Only makes room; filling in the coordinates and indices is left to the caller. A box with shared
// corners would ask for 8 points and 6 polygons.
std::unique_ptr<PolygonObject> NewPolygonObject(size_t points, size_t polygons) {
  auto object = NodeFactory::MakePolygonObject();
  if (!object) return nullptr;
  object->Points().resize(points);
  object->Polygons().resize(polygons);
  return object;
}

std::unique_ptr<TextureTag> NewTextureTag(const Material* material) {
  auto tag = NodeFactory::MakeTextureTag();
  if (tag) tag->SetMaterial(material);
  return tag;
}

// One entry of corners belongs to one polygon, so the count should be that of the object which
// carries the tag.
std::unique_ptr<UvwTag> NewUvwTag(size_t polygons) {
  auto tag = NodeFactory::MakeUvwTag();
  if (tag) tag->Corners().resize(polygons);
  return tag;
}

std::unique_ptr<SelectionTag> NewSelectionTag(std::string name) {
  auto tag = NodeFactory::MakeSelectionTag();
  if (tag) tag->SetName(std::move(name));
  return tag;
}

}  // namespace host
