#pragma once

#include <variant>

#include "host/bitmap.h"
#include "host/location.h"

namespace halvo {

// The textures that the module renders for its projection lights. They must exist as files that the host
// can load, and must not litter the user's disk: they live on one RAM disk, made when first needed.

// Where a texture of that name is, or would be.
std::variant<host::Location, host::Error> TextureRamDiskUrl(const host::Location& name);

// Tells the texture's location in `written`. The console hears of the first failure only.
bool WriteRamDiskTexture(const host::Bitmap* bitmap, const host::Location& name, host::ImageFormat format,
                         host::Location& written);
bool RamDiskTextureExists(const host::Location& name);
void DeleteRamDiskTexture(const host::Location& name);

// Earlier versions kept them in a folder on the user's disk.
void DeleteFormerTextures(const host::Location& folder);

// Drops every texture. The next use starts anew.
void ReleaseTextureRamDisk();

}  // namespace halvo
