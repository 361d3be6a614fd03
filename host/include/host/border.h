// The border between host and module. Whatever the host calls of the module, it calls through here: an error
// in the module costs that one call, never the host with its user's documents.
#pragma once

#include <concepts>
#include <cstdint>
#include <exception>
#include <optional>
#include <string_view>
#include <type_traits>

namespace host {

// One thing that the host does: an evaluation, a drawing, a message. What lies outside of the scene, such as
// a file, the module may take as unchanged for as long. One may begin inside another, which then goes on with
// its own number.
class Operation {
 public:
  Operation();
  ~Operation();
  Operation(const Operation&) = delete;
  Operation& operator=(const Operation&) = delete;

  // Of the innermost on this thread; 0 for none. No two of a thread have the same.
  static std::uint64_t Current();

 private:
  const std::uint64_t outer_;
};

// Says on the console what was stopped; once for an error that comes again and again, as with each drawing.
// The plug-in is 0 for what belongs to none.
void ReportStopped(std::int32_t plugin, std::string_view action, const char* error) noexcept;

// What the call answers, or `otherwise` when it throws.
template <std::invocable Call, typename Result = std::invoke_result_t<Call>>
requires(!std::is_void_v<Result>) Result CallModule(std::int32_t plugin, std::string_view action, Call&& call,
                                                    std::type_identity_t<Result> otherwise = {}) {
  std::optional<Operation> operation;
  if (Operation::Current() == 0) operation.emplace();
  try {
    return call();
  } catch (const std::exception& error) {
    ReportStopped(plugin, action, error.what());
  } catch (...) {
    ReportStopped(plugin, action, "unknown error");
  }
  return otherwise;
}

template <std::invocable Call>
requires std::is_void_v<std::invoke_result_t<Call>>
void CallModule(std::int32_t plugin, std::string_view action, Call&& call) {
  CallModule(plugin, action, [&] {
    call();
    return true;
  });
}

}  // namespace host
