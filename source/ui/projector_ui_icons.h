#pragma once

#include <memory>
#include <string>

#include "host/bitmap.h"

namespace halvo {

// The pictures of the projector's handles, by number: screen width, lens shift, banking, projector, axis
// centre. Loaded at the first call and kept. For the main thread. Null for another number and for a missing
// picture.
const host::Bitmap* ProjectorUiIcon(int index);

// Null when the module has no such picture.
std::unique_ptr<host::Bitmap> LoadUiIcon(const std::string& file_name);

}  // namespace halvo
