#pragma once

#include <string>
#include <string_view>

namespace host {

std::string ClipboardText();
void SetClipboardText(std::string_view text);

}  // namespace host
