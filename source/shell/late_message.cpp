/*
 * Keeps one pending text in a shared slot and shows it once the mouse-release timer fires.
 */
#include "shell/late_message.h"

#include <utility>

#include "host/questions.h"
#include "shell/mouse_release.h"

namespace halvo {
namespace {

struct WaitingMessage {
  std::string text;
  host::Timer timer;
};

WaitingMessage& Waiting() {
  static WaitingMessage waiting;
  return waiting;
}

}  // namespace

void ShowMessageAfterMouseUp(std::string text) {
  if (!host::IsMainThread()) return;
  Waiting().text = std::move(text);
  // A call during the wait starts no second timer, but the job reads the slot only when it runs,
  // so it shows the newest text.
  OnMouseRelease(Waiting().timer, 0.12, [] { host::ShowMessage(std::exchange(Waiting().text, {})); });
}

}  // namespace halvo
