#pragma once

#include <cstddef>
#include <memory>
#include <string>

#include "host/bitmap.h"

namespace halvo {

// The icons of a projector's handles.
namespace handle_icon {
constexpr std::size_t kScreenWidth = 0;
constexpr std::size_t kScreenPoint = 1;
constexpr std::size_t kBanking = 2;
constexpr std::size_t kProjector = 3;
constexpr std::size_t kHalfway = 4;
}  // namespace handle_icon

// Null for any other index, and for an icon that is missing.
std::shared_ptr<const host::Bitmap> ProjectorUiIcon(std::size_t index);

// From the module's folder of icons, or from the one where earlier installations have them.
std::unique_ptr<host::Bitmap> LoadUiIcon(const std::string& file_name);

}  // namespace halvo
