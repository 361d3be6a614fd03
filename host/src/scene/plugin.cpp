/*
 * Supplies the answers that hold when a plug-in doesn't override a method. Starting, saving,
 * loading and copying succeed without doing anything, getting and setting parameters report false,
 * and execution and handles are empty. Describe alone does real work: it looks up the
 * registrations for the node's type and loads their descriptions.
 */
#include "host/plugin.h"

#include "host/description.h"
#include "host/registration.h"

namespace host {

// Has to be true: NodeFactory::Initialised destroys a node whose Init returns false.
bool NodePlugin::Init(Node&, bool) {
  return true;
}
bool NodePlugin::Write(SequentialFile&) const {
  return true;
}
// Reading nothing counts as success. With false, SceneFile::ReadPlugin would report damaged values
// and the whole scene would be turned down.
bool NodePlugin::Read(SequentialFile&, int) {
  return true;
}
bool NodePlugin::CopyTo(NodePlugin&) const {
  return true;
}
bool NodePlugin::OnMessage(Node&, int32_t, const MessageData&) {
  return true;
}
// The value stays as the caller passed it.
bool NodePlugin::GetParameter(Node&, const ParameterId&, Value&) {
  return false;
}
bool NodePlugin::SetParameter(Node&, const ParameterId&, const Value&) {
  return false;
}
bool NodePlugin::IsParameterEnabled(Node&, const ParameterId&) {
  return true;
}

// A node knows its type but not its plug-in kind, so the kinds are tried in turn. If one number is
// registered under several of them, each description is loaded, in the order of this list. An
// empty description is skipped.
void NodePlugin::Describe(Node& node, Description& description) {
  for (PluginKind kind : {PluginKind::kGenerator, PluginKind::kShader, PluginKind::kVideoPost,
                          PluginKind::kSceneHook, PluginKind::kPreferencesPage}) {
    const Registration* registration = FindRegistration(kind, node.Type());
    if (registration && !registration->info.description.empty()) {
      description.Load(registration->info.description);
    }
  }
}

// The default result carries no roots.
BuildResult GeneratorPlugin::Build(Object&, const BuildHelp*) {
  return {};
}
void GeneratorPlugin::AddToExecution(Object&, ExecutionList&) {}
void GeneratorPlugin::Execute(Object&, Document&, const StopTest*, int, int) {}
void GeneratorPlugin::CheckMoved(Object&, Document&) {}
int GeneratorPlugin::HandleCount(Object&) {
  return 0;
}
void GeneratorPlugin::GetHandle(Object&, int, Handle&) {}
void GeneratorPlugin::SetHandle(Object&, int, const Vector&, const Handle&) {}

void SceneHookPlugin::AddToExecution(Node&, ExecutionList&) {}
void SceneHookPlugin::Execute(Node&, Document&, const StopTest*, int, int) {}
bool SceneHookPlugin::Draw(Node&, Document&, View&, int) {
  return true;
}
bool SceneHookPlugin::MouseInput(Node&, Document&, View&, const InputEvent&) {
  return false;
}
// An empty optional can be told apart from any real cursor.
std::optional<Cursor> SceneHookPlugin::CursorAt(Node&, Document&, View&, int, int) {
  return std::nullopt;
}

int ShaderPlugin::InitRender(Node&, const ShaderSetup&) {
  return kOk;
}
void ShaderPlugin::ReleaseRender(Node&) {}
Vector ShaderPlugin::Sample(Node&, const ShaderSample&) {
  return {};
}
int ShaderPlugin::RenderInfo(Node&) {
  return 0;
}
bool ShaderPlugin::BakeViewTexture(Node&, Document*, const StopTest*, Bitmap&, bool) {
  return false;
}
bool ShaderPlugin::ViewTextureSize(Node&, Document*, int, bool, int&, int&) {
  return false;
}

int CommandPlugin::State(Document*) {
  return kEnabled;
}
bool CommandPlugin::RestoreLayout(int32_t, void*) {
  return false;
}

void ToolPlugin::InitSettings(Document&, Container&) {}
// The default is true here, but false in SceneHookPlugin::MouseInput.
bool ToolPlugin::MouseInput(Document&, Container&, View&, const InputEvent&) {
  return true;
}
std::optional<Cursor> ToolPlugin::CursorAt(Document&, Container&, View&, int, int) {
  return std::nullopt;
}
void ToolPlugin::Draw(Document&, Container&, View&, int) {}

int VideoPostPlugin::RenderInfo(Node&) {
  return 0;
}
int VideoPostPlugin::Execute(Node&, RenderCall&) {
  return 0;
}
bool VideoPostPlugin::AcceptsEngine(Node&, int32_t) {
  return true;
}

bool PreferencesPlugin::InitValue(Node&, int32_t) {
  return true;
}

}  // namespace host
