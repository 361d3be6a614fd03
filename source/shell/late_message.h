#pragma once

#include <string>

namespace halvo {

// Tells the user something once the mouse button is up, so that no drag is interrupted. Of several messages
// during one drag only the last is shown. Does nothing outside the main thread.
void ShowMessageAfterMouseUp(std::string text);

}  // namespace halvo
