/*
 * Keeps the latest console lines behind one mutex and passes each new one to a listener, if one is
 * set.
 */
#include "host/console.h"
#include "headless/program.h"

#include <deque>
#include <mutex>
#include <utility>

namespace host {
namespace {

constexpr std::size_t kKeptLines = 10000;

struct Console {
  std::mutex mutex;
  std::deque<ConsoleLine> lines;
  std::function<void(const ConsoleLine&)> listener;
};

// Never destroyed: threads of the module may still write while the program ends.
Console& TheConsole() {
  static auto& console = *new Console;
  return console;
}

std::string Fill(std::string_view format, std::initializer_list<std::string_view> arguments) {
  std::string text;
  auto argument = arguments.begin();
  for (const char c : format) {
    // Each '@' takes the next argument; once they run out it stays as it is: "@ of @" with only
    // "3" gives "3 of @".
    if (c == '@' && argument != arguments.end()) {
      text += *argument++;
    } else {
      text += c;
    }
  }
  return text;
}

}  // namespace

void WriteConsole(std::string_view source, std::string_view format,
                  std::initializer_list<std::string_view> arguments) {
  ConsoleLine line{std::string(source), Fill(format, arguments)};
  Console& console = TheConsole();
  std::lock_guard lock(console.mutex);
  // Runs under the mutex, so the listener must not call back into the console, which would lock it
  // twice. It comes before the move below, which takes the line's text away.
  if (console.listener) console.listener(line);
  console.lines.push_back(std::move(line));
  // One line comes in per call, so dropping one is enough.
  if (console.lines.size() > kKeptLines) console.lines.pop_front();
}

std::vector<ConsoleLine> ConsoleLines() {
  Console& console = TheConsole();
  std::lock_guard lock(console.mutex);
  // A copy, so that the caller can go through it without the mutex.
  return {console.lines.begin(), console.lines.end()};
}

void ClearConsole() {
  Console& console = TheConsole();
  std::lock_guard lock(console.mutex);
  console.lines.clear();
}

void SetConsoleListener(std::function<void(const ConsoleLine&)> listener) {
  Console& console = TheConsole();
  std::lock_guard lock(console.mutex);
  console.listener = std::move(listener);
}

}  // namespace host
