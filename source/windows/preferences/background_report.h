#pragma once

#include <functional>
#include <string>

namespace halvo {

// Puts a line into the host's status line, from any thread.
using ShowProgress = std::function<void(const std::string& line)>;

// Does something that may take minutes, while the host stays usable, and then shows the user the text that it
// returns. False when no thread is to be had.
bool ReportFromBackground(std::function<std::string(const ShowProgress&)> work);

}  // namespace halvo
