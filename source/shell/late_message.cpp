#include "shell/late_message.h"

#include <utility>

#include "host/input.h"
#include "host/main_loop.h"
#include "host/questions.h"

namespace halvo {
namespace {

constexpr double kPollSeconds = 0.12;

struct WaitingMessage {
  std::string text;
  host::Timer poll;
};

WaitingMessage& Waiting() {
  static WaitingMessage waiting;
  return waiting;
}

void Poll() {
  Waiting().poll = host::StartTimer(kPollSeconds, kPollSeconds / 10, [] {
    const auto pointer = host::ReadPointer();
    if (pointer && pointer->pressed) return Poll();
    Waiting().poll = nullptr;
    host::ShowMessage(std::exchange(Waiting().text, {}));
  });
}

}  // namespace

void ShowMessageAfterMouseUp(std::string text) {
  if (!host::IsMainThread()) return;
  Waiting().text = std::move(text);
  if (!Waiting().poll) Poll();
}

}  // namespace halvo
