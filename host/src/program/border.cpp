/*
 * Numbers the operations that run on a thread, and writes a console line when a plugin's action
 * was stopped.
 */
#include "host/border.h"

#include <mutex>
#include <string>

#include "host/console.h"
#include "host/registration.h"

namespace host {
namespace {

std::string NameOf(std::int32_t plugin) {
  for (const auto kind :
       {PluginKind::kGenerator, PluginKind::kSceneHook, PluginKind::kShader, PluginKind::kVideoPost,
        PluginKind::kTool, PluginKind::kCommand, PluginKind::kPreferencesPage}) {
    if (const Registration* found = FindRegistration(kind, plugin)) return found->info.name;
  }
  return "The module";
}

// Never destroyed: threads of the module may still run while the program ends.
struct LastLine {
  std::mutex mutex;
  std::string text;
};
LastLine& TheLastLine() {
  static auto& last = *new LastLine;
  return last;
}

// The numbers count per thread, and 0 means no operation. Inside operation 1 a nested one gets 2;
// when it ends the current number is 1 again, and the next one gets 3.
thread_local std::uint64_t current_operation = 0;
thread_local std::uint64_t last_operation = 0;

}  // namespace

Operation::Operation() : outer_(current_operation) {
  current_operation = ++last_operation;
}
Operation::~Operation() {
  current_operation = outer_;
}
std::uint64_t Operation::Current() {
  return current_operation;
}

void ReportStopped(std::int32_t plugin, std::string_view action, const char* error) noexcept try {
  const std::string line = NameOf(plugin) + " was stopped at \"" + std::string(action) + "\": " + error;
  {
    LastLine& last = TheLastLine();
    const std::lock_guard lock(last.mutex);
    // Only a direct repeat is dropped: A, A, B, A prints A, B, A.
    if (last.text == line) return;
    last.text = line;
  }
  // The line goes in as an argument, so an '@' within it is not taken for a placeholder.
  WriteConsole("host", "@", {line});
} catch (...) {
  // No memory for the line either.
}

}  // namespace host
