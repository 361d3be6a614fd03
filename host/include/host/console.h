#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace host {

struct ConsoleLine {
  std::string source;  // the part of the module that wrote it; may be empty
  std::string text;
};

// Writes a line to the host's console. Each "@" of the format takes the next argument; one without an
// argument stays as it is, and an "@" within an argument is text.
void WriteConsole(std::string_view source, std::string_view format,
                  std::initializer_list<std::string_view> arguments = {});

}  // namespace host
