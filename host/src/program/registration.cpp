/*
 * Keeps the process-wide table of what plug-ins have registered, guarded by one mutex. The public
 * Register functions pack their arguments into a Registration and hand it to one common function,
 * which checks the id and stores it. Lookups give out pointers into the table that hold until
 * ForgetRegistrations empties it. Refusal objects add ids and types to two sets for as long as
 * they live; the first blocks registrations, the second is only asked through IsCreationRefused.
 */
#include "host/registration.h"
#include "headless/program.h"
#include "headless/refusals.h"

#include <algorithm>
#include <list>
#include <mutex>
#include <set>

#include "host/application.h"
#include "host/bitmap.h"
#include "host/border.h"
#include "host/custom_gui.h"
#include "refused_types.h"

namespace host {
namespace {

// Never destroyed: threads of the module may outlive the program's statics.
struct Registry {
  std::mutex mutex;
  std::list<Registration> registrations;  // a list: callers keep pointers into it
  std::set<std::pair<PluginKind, int32_t>> refused_ids;
  std::set<int32_t> refused_types;
};

Registry& TheRegistry() {
  static Registry& registry = *new Registry;
  return registry;
}

// The caller must hold the mutex. Kind and id form the key together, so a shader and a tool may
// share an id.
const Registration* Find(const Registry& registry, PluginKind kind, int32_t id) {
  const auto found = std::find_if(registry.registrations.begin(), registry.registrations.end(),
                                  [&](const Registration& r) { return r.kind == kind && r.info.id == id; });
  return found == registry.registrations.end() ? nullptr : &*found;
}

// Refuses id 0, a refused id and a kind and id already present, so the first registration wins. On
// false the content passed in is destroyed with the parameter.
bool Register(Registration registration) {
  Registry& registry = TheRegistry();
  const std::lock_guard lock(registry.mutex);
  const int32_t id = registration.info.id;
  if (id == 0 || registry.refused_ids.contains({registration.kind, id}) ||
      Find(registry, registration.kind, id)) {
    return false;
  }
  // The caller's bitmap is copied, as it need not outlive this call. Shared ownership lets an icon
  // given out by IconOf survive its registration.
  if (registration.info.icon) registration.icon = std::make_shared<const Bitmap>(*registration.info.icon);
  registration.info.icon = nullptr;  // the caller's
  registry.registrations.push_back(std::move(registration));
  return true;
}

// The member pointer where says which field takes the content. Content is deduced from it alone,
// as type_identity_t keeps the last argument out of deduction. An empty factory or null pointer is
// refused before the table is touched.
template <typename Content>
bool Register(PluginKind kind, const PluginInfo& info, Content Registration::*where,
              std::type_identity_t<Content> content) {
  if (!content) return false;
  Registration registration{.kind = kind, .info = info};
  registration.*where = std::move(content);
  return Register(std::move(registration));
}

}  // namespace

bool RegisterGenerator(const PluginInfo& info, Factory<GeneratorPlugin> create) {
  return Register(PluginKind::kGenerator, info, &Registration::create, std::move(create));
}
bool RegisterSceneHook(const PluginInfo& info, Factory<SceneHookPlugin> create) {
  return Register(PluginKind::kSceneHook, info, &Registration::create, std::move(create));
}
bool RegisterShader(const PluginInfo& info, Factory<ShaderPlugin> create) {
  return Register(PluginKind::kShader, info, &Registration::create, std::move(create));
}
bool RegisterVideoPost(const PluginInfo& info, Factory<VideoPostPlugin> create) {
  return Register(PluginKind::kVideoPost, info, &Registration::create, std::move(create));
}
bool RegisterPreferencesPage(const PluginInfo& info, Factory<PreferencesPlugin> create) {
  return Register(PluginKind::kPreferencesPage, info, &Registration::create, std::move(create));
}
bool RegisterTool(const PluginInfo& info, std::unique_ptr<ToolPlugin> tool) {
  return Register(PluginKind::kTool, info, &Registration::tool, std::move(tool));
}
bool RegisterCommand(const PluginInfo& info, std::unique_ptr<CommandPlugin> command) {
  return Register(PluginKind::kCommand, info, &Registration::command, std::move(command));
}
bool RegisterDataType(const PluginInfo& info, Factory<CustomData> create) {
  return Register(PluginKind::kDataType, info, &Registration::create_data, std::move(create));
}
bool RegisterGui(const PluginInfo& info, Factory<CustomGui> create) {
  return Register(PluginKind::kGui, info, &Registration::create_gui, std::move(create));
}
// There is no factory or object to check here, so this goes straight to the common function. The
// resource name travels in info.description.
bool RegisterDescription(int32_t id, const std::string& resource) {
  return Register({.kind = PluginKind::kDescription, .info = {.id = id, .description = resource}});
}
// The version is kept in info.level.
bool RegisterGuiLibrary(int32_t id, int32_t version) {
  return Register({.kind = PluginKind::kGuiLibrary, .info = {.id = id, .level = version}});
}

// The pointer may be used after the lock is gone, because adding to a list doesn't move its other
// elements.
const Registration* FindRegistration(PluginKind kind, int32_t id) {
  Registry& registry = TheRegistry();
  const std::lock_guard lock(registry.mutex);
  return Find(registry, kind, id);
}

// Registrations takes and frees the mutex itself, so this must not lock it as well. If two share a
// symbol, the earlier registration is found.
const Registration* FindRegistration(PluginKind kind, std::string_view symbol) {
  for (const Registration* registration : Registrations(kind)) {
    if (registration->info.symbol == symbol) return registration;
  }
  return nullptr;
}

// Returns a snapshot in order of registration. Callers walk it without the lock and may therefore
// call plug-ins that look up or register others; such newcomers are not in it.
std::vector<const Registration*> Registrations(PluginKind kind) {
  Registry& registry = TheRegistry();
  const std::lock_guard lock(registry.mutex);
  std::vector<const Registration*> found;
  for (const Registration& registration : registry.registrations) {
    if (registration.kind == kind) found.push_back(&registration);
  }
  return found;
}

// Goes by id alone, whatever the kind. A registration without an icon is passed over, so another
// kind with the same id can still supply one.
std::shared_ptr<const Bitmap> IconOf(int32_t id) {
  Registry& registry = TheRegistry();
  const std::lock_guard lock(registry.mutex);
  for (const Registration& registration : registry.registrations) {
    if (registration.info.id == id && registration.icon) return registration.icon;
  }
  return nullptr;
}

// The lookup has freed the mutex before Execute runs, so a command may itself use this table. An
// unknown id gives false.
bool RunCommand(int32_t id) {
  const Registration* command = FindRegistration(PluginKind::kCommand, id);
  return command && CallModule(id, "command", [&] { return command->command->Execute(ActiveDocument()); });
}

// Pointers handed out earlier dangle after this. The refusals stay in force.
void ForgetRegistrations() {
  Registry& registry = TheRegistry();
  std::list<Registration> dropped;  // destroyed without the lock: plug-ins may ask for others
  // Must stay below dropped: locals are destroyed in reverse order, so the mutex is free again
  // before the registrations go.
  const std::lock_guard lock(registry.mutex);
  dropped.swap(registry.registrations);
}

// Stops registrations attempted during its lifetime. One that is already in the table stays there
// and can still be found.
RegistrationRefusal::RegistrationRefusal(PluginKind kind, int32_t id) : refused_(kind, id) {
  const std::lock_guard lock(TheRegistry().mutex);
  TheRegistry().refused_ids.insert(refused_);
}
RegistrationRefusal::~RegistrationRefusal() {
  const std::lock_guard lock(TheRegistry().mutex);
  TheRegistry().refused_ids.erase(refused_);
}

// Leaves the registration of the type alone; the type is only reported as refused by
// IsCreationRefused.
CreationRefusal::CreationRefusal(int32_t type) : type_(type) {
  const std::lock_guard lock(TheRegistry().mutex);
  TheRegistry().refused_types.insert(type);
}
CreationRefusal::~CreationRefusal() {
  const std::lock_guard lock(TheRegistry().mutex);
  TheRegistry().refused_types.erase(type_);
}

bool IsCreationRefused(int32_t type) {
  const std::lock_guard lock(TheRegistry().mutex);
  return TheRegistry().refused_types.contains(type);
}

}  // namespace host
