#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>

#include "host/bitmap.h"

namespace halvo {

// The icons that registrations ask for, each in the file of its own name.
enum class CommandIconId {
  ic_catalog,
  ic_search,
  ic_db_update,
  ic_configure,
  ic_manager,
  ic_viewport_setup,
  ic_report,
  ic_generator,
  ic_stack,
  ic_sonde,
  ic_lux_meter,
  ic_test_pattern,
  ic_db_texture,
};

// From its file or, where that is missing or damaged, as a built-in drawing. Null when an icon has neither.
std::unique_ptr<host::Bitmap> LoadCommandIcon(CommandIconId icon);

// The module's sign, for dark or for light windows, in the nearest of its five sizes. Each picture is looked
// for once; the cache keeps it. For the main thread. Null when it is missing.
const host::Bitmap* LoadThemedIcon(bool dark, std::uint32_t size);

}  // namespace halvo
