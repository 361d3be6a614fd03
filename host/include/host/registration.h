// How a module makes its plug-ins known, and how the host finds them.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "host/plugin.h"

namespace host {

class CustomGui;

enum class PluginKind {
  kGenerator,
  kSceneHook,
  kShader,
  kVideoPost,
  kTool,
  kCommand,
  kPreferencesPage,
  kDescription,
  kDataType,
  kGuiLibrary,
  kGui,
};

struct PluginInfo {
  int32_t id = 0;
  std::string name = {};
  int32_t flags = 0;             // plugin_flag::*
  std::string description = {};  // the name of the description resource
  std::string help = {};
  const Bitmap* icon = nullptr;  // the host keeps a copy
  int32_t level = 0;             // written to files with the plug-in's own values, and passed to its Read
  int priority = 0;              // scene hooks, video posts
  std::string symbol = {};       // what descriptions call a data type or a GUI
};

template <typename T>
using Factory = std::function<std::unique_ptr<T>()>;

// False when the host refuses it: the id is taken, or there is nothing to create.
bool RegisterGenerator(const PluginInfo& info, Factory<GeneratorPlugin> create);
bool RegisterSceneHook(const PluginInfo& info, Factory<SceneHookPlugin> create);
bool RegisterShader(const PluginInfo& info, Factory<ShaderPlugin> create);
bool RegisterVideoPost(const PluginInfo& info, Factory<VideoPostPlugin> create);
bool RegisterPreferencesPage(const PluginInfo& info, Factory<PreferencesPlugin> create);
bool RegisterTool(const PluginInfo& info, std::unique_ptr<ToolPlugin> tool);
bool RegisterCommand(const PluginInfo& info, std::unique_ptr<CommandPlugin> command);
bool RegisterDescription(int32_t id, const std::string& resource);
bool RegisterDataType(const PluginInfo& info, Factory<CustomData> create);
bool RegisterGuiLibrary(int32_t id, int32_t version);
bool RegisterGui(const PluginInfo& info, Factory<CustomGui> create);

struct Registration {
  PluginKind kind;
  PluginInfo info = {};
  std::shared_ptr<const Bitmap> icon = {};
  Factory<NodePlugin> create = {};  // the kinds that belong to a node
  Factory<CustomData> create_data = {};
  Factory<CustomGui> create_gui = {};
  std::shared_ptr<ToolPlugin> tool = {};
  std::shared_ptr<CommandPlugin> command = {};
};

// None when there is no such plug-in.
const Registration* FindRegistration(PluginKind kind, int32_t id);
// By the symbol that descriptions use.
const Registration* FindRegistration(PluginKind kind, std::string_view symbol);
}  // namespace host
