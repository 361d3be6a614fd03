// Base classes of everything a module adds to the host. Every operation has a default.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "host/input.h"
#include "host/node.h"
#include "host/object.h"

namespace host {

class Bitmap;
class StopTest;
class View;

// What a plug-in keeps for one node. The host creates it with the node and destroys it with it.
class NodePlugin {
 public:
  virtual ~NodePlugin() = default;

  // Fills the node's container with its start values. False: the node is not created. For a copy the host
  // has filled the container, or will, and CopyTo follows: write nothing.
  virtual bool Init(Node& node, bool is_copy);

  // Values kept outside the container, for scene files and for copies (undo makes and restores copies too).
  virtual bool Write(SequentialFile& file) const;
  virtual bool Read(SequentialFile& file, int level);
  virtual bool CopyTo(NodePlugin& target) const;

  // True when handled. Overrides end with the default.
  virtual bool OnMessage(Node& node, int32_t message, const MessageData& data);

  virtual void Describe(Node& node, Description& description);

  // True: handled, and the host leaves the parameter alone.
  virtual bool GetParameter(Node& node, const ParameterId& id, Value& value);
  virtual bool SetParameter(Node& node, const ParameterId& id, const Value& value);
  virtual bool IsParameterEnabled(Node& node, const ParameterId& id);
};

// When the host runs a node during an evaluation, lowest first.
inline constexpr int kGeneratorsPriority = 5000;

class ExecutionList {
 public:
  struct Entry {
    Node* node;
    int priority;
    int flags;
  };
  void Add(Node& node, int priority, int flags = 0) { entries_.push_back({&node, priority, flags}); }
  const std::vector<Entry>& Entries() const { return entries_; }

 private:
  std::vector<Entry> entries_;
};

// For a build: what it is for. None: the editor.
struct BuildHelp {
  static constexpr uint32_t kInternalRender = 2;
  static constexpr uint32_t kExternalRender = 4;
  uint32_t flags = 0;
  bool IsRendering() const { return (flags & (kInternalRender | kExternalRender)) != 0; }
};

// What a build answers: new objects (usually one), nothing, or that the cache stands.
class BuildResult {
 public:
  BuildResult() = default;
  template <std::derived_from<Object> T>
  BuildResult(std::unique_ptr<T> root) {
    if (root) roots.push_back(std::move(root));
  }
  static BuildResult KeepCache() {
    BuildResult result;
    result.keep_cache = true;
    return result;
  }

  std::vector<std::unique_ptr<Object>> roots;
  bool keep_cache = false;
};

// A point that the user can drag in the viewport, in the object's space.
struct Handle {
  enum Kind { kInvalid = -1, kLinear = 0, kFree = 2, kRadial = 3 };
  Vector position;
  Vector direction;
  Vector centre;
  double radius = 100;
  Kind kind = kLinear;
};

// Beside the qualifiers of input.h, in handle detection only: the button went down. Clear while the mouse
// hovers.
inline constexpr int kClickQualifier = 1024;

// Where a handle goes when the mouse is at a pixel of the view, in the object's space: along its line, around
// its ring, or parallel to the screen.
Vector SolveHandle(const Object& object, const Handle& handle, const Vector& mouse, const View& view);

enum class DrawPass { kObject = 0, kHandles = 2 };
enum class DrawResult { kDrawn = 1, kSkipped = 2 };

// What a viewport passes along with a request to draw.
struct DrawContext {
  Document* document = nullptr;
  bool highlighted = false;
};

class GeneratorPlugin : public NodePlugin {
 public:
  // May run on any thread. The old cache can still be read, and objects may be taken out of it.
  virtual BuildResult Build(Object& object, const BuildHelp* help);

  // Asked at each evaluation when registered with plugin_flag::kExecutes.
  virtual void AddToExecution(Object& object, ExecutionList& list);
  virtual void Execute(Object& object, Document& document, const StopTest* stop, int priority, int flags);
  // Asked at each evaluation before anything is built.
  virtual void CheckMoved(Object& object, Document& document);

  // The default adds nothing: the view shows what was built by itself.
  virtual DrawResult Draw(Object& object, DrawPass pass, View& view, const DrawContext& context);

  virtual int HandleCount(Object& object);
  virtual void GetHandle(Object& object, int id, Handle& handle);
  virtual void SetHandle(Object& object, int id, const Vector& position, const Handle& handle);
  // The handle at a point of the view, -1 for none. The default takes the first one within 10 pixels.
  virtual int DetectHandle(Object& object, View& view, int x, int y, int qualifiers);
  // One step of a drag. The default solves the handle's constraint and calls SetHandle.
  virtual bool MoveHandle(Object& object, Object* undo, const Vector& mouse, int id, int qualifiers,
                          View& view);
};

// One per document, created with it. The node's container is saved with the scene.
class SceneHookPlugin : public NodePlugin {
 public:
  virtual void AddToExecution(Node& hook, ExecutionList& list);
  virtual void Execute(Node& hook, Document& document, const StopTest* stop, int priority, int flags);
  // Flag bit 0: the pass that draws over the scene.
  virtual bool Draw(Node& hook, Document& document, View& view, int flags);
  // True when the hook took the event. A drag runs inside the call.
  virtual bool MouseInput(Node& hook, Document& document, View& view, const InputEvent& event);
  // Asked as the mouse moves. Nothing: whoever comes next decides.
  virtual std::optional<Cursor> CursorAt(Node& hook, Document& document, View& view, int x, int y);
};

struct ShaderSetup {
  Document* document = nullptr;
  bool linear_workflow = false;
};

// Where in a render a sample lies. The polygon and the lights are only there for a ray that goes from a
// surface to a light, through the polygon. All in the world.
struct VolumeData {
  Vector ray_origin;
  Vector hit_point;
  std::optional<std::array<Vector, 4>> hit_polygon = {};
  std::span<const Vector> light_positions = {};
  Matrix world_to_camera;
  double pixel_scale = 0;  // pixels that a length of 1 covers at a distance of 1
  bool parallel_camera = false;
};

struct ShaderSample {
  double u = 0, v = 0;
  double du = 0, dv = 0;               // the size of a pixel there; 0 where nothing says so
  const VolumeData* volume = nullptr;  // none outside a render
};

class ShaderPlugin : public NodePlugin {
 public:
  static constexpr int kOk = 0;
  static constexpr int kFailed = -102;

  // Once before any sample, while other shaders are prepared too; samples then run on many threads at once;
  // ReleaseRender ends it.
  virtual int InitRender(Node& node, const ShaderSetup& setup);
  virtual void ReleaseRender(Node& node);
  virtual Vector Sample(Node& node, const ShaderSample& sample);
  virtual int RenderInfo(Node& node);

  // Paints the texture that the viewport shows. False when it was not drawn.
  virtual bool BakeViewTexture(Node& node, Document* document, const StopTest* stop, Bitmap& bitmap,
                               bool linear_workflow);
  // The host proposes a longest edge of 2^exponent; `keep_size` asks for no scaling at all.
  virtual bool ViewTextureSize(Node& node, Document* document, int exponent, bool keep_size, int& width,
                               int& height);
};

class CommandPlugin {
 public:
  static constexpr int kEnabled = 0x40000000;
  static constexpr int kChecked = 1;

  virtual ~CommandPlugin() = default;
  virtual bool Execute(Document* document) = 0;
  virtual int State(Document* document);
  // Reopens a window that the user's layout remembers.
  virtual bool RestoreLayout(int32_t sub_id, void* token);
};

// Gets what the scene hooks left, while it is the active tool. Its settings are kept by the host.
class ToolPlugin {
 public:
  virtual ~ToolPlugin() = default;
  virtual void InitSettings(Document& document, Container& settings);
  // The default takes every event, so that nothing else happens while the tool is active.
  virtual bool MouseInput(Document& document, Container& settings, View& view, const InputEvent& event);
  virtual std::optional<Cursor> CursorAt(Document& document, Container& settings, View& view, int x, int y);
  // Flags 0: over the scene.
  virtual void Draw(Document& document, Container& settings, View& view, int flags);
};

class RenderCall;

class VideoPostPlugin : public NodePlugin {
 public:
  static constexpr int kKeepFragments = 1;
  static constexpr int kHideThrownTextures = 2;  // as View::HideThrownTextures

  // What it wants of the render, before that begins.
  virtual int RenderInfo(Node& node);
  // A result of the host: 0, or what the render ends with.
  virtual int Execute(Node& node, RenderCall& call);
  virtual bool AcceptsEngine(Node& node, int32_t engine);
};

// The module's page in the preferences window. Its node has a container, but is in no document.
class PreferencesPlugin : public NodePlugin {
 public:
  // Writes a start value for one parameter into the page's container.
  virtual bool InitValue(Node& node, int32_t id);
};

}  // namespace host
