// What a program does with the host around a module.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <vector>

#include "host/console.h"
#include "host/registration.h"

namespace host {

// Runs the jobs queued so far and the timers that are due, on the calling (main) thread.
void RunPending();

// Runs jobs and timers until none is left.
void RunUntilIdle();

// The last lines written, oldest first.
std::vector<ConsoleLine> ConsoleLines();
void ClearConsole();

// Receives every line as it is written, on the thread that writes it, one at a time.
void SetConsoleListener(std::function<void(const ConsoleLine&)> listener);

// Where description resources lie, one file NAME.txt each.
void SetDescriptionFolder(const std::filesystem::path& folder);

// In the order in which they were made.
std::vector<const Registration*> Registrations(PluginKind kind);
std::shared_ptr<const Bitmap> IconOf(int32_t id);
// Runs a command as its menu entry does. False when there is none or it declined.
bool RunCommand(int32_t id);

// Forgets everything that was registered, before the module that owns it is unloaded. No document may be
// open.
void ForgetRegistrations();

}  // namespace host
