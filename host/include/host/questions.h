// What stops the user until it is answered. A user who isn't there cancels.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/bitmap.h"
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
// Nothing when the user cancels, here and below.
std::optional<Location> AskForFile(const FileQuestion& question);

struct MenuItem {
  int32_t id = 0;
  std::string text = {};  // none: a line between items
  bool enabled = true;
  bool checked = false;
  std::vector<MenuItem> items = {};  // of a submenu
};
// Opens at the pointer.
std::optional<int32_t> ChooseFromMenu(const std::vector<MenuItem>& menu);

std::optional<std::string> AskForText(std::string_view title, std::string_view preset);
std::optional<Rgb8> AskForColour(Rgb8 preset);

void ShowStatus(std::string_view text);

}  // namespace host
