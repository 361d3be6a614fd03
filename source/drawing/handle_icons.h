#pragma once

#include <cstddef>
#include <memory>
#include <string>

#include "host/bitmap.h"

namespace halvo {

// The icons of a projector's handles, in this order: screen width, lens shift, banking, projector, axis.
// Null for any other index, and for an icon that is missing.
std::shared_ptr<const host::Bitmap> ProjectorUiIcon(std::size_t index);

// From the module's folder of icons, or from the one where earlier installations have them.
std::unique_ptr<host::Bitmap> LoadUiIcon(const std::string& file_name);

}  // namespace halvo
