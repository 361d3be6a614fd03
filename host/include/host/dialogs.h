#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "host/location.h"

namespace host {

inline constexpr int kWarningWithOk = 48;

void ShowMessage(std::string_view text, int style = kWarningWithOk);
bool AskYesNo(std::string_view question);

struct FileQuestion {
  bool save = false;
  std::string title = {};
  std::string extension = {};  // of a file to save, without the dot
  std::string default_name = {};
};

// Nothing when the user cancels.
std::optional<Location> AskForFile(const FileQuestion& question);

void ShowStatus(std::string_view text);

}  // namespace host
