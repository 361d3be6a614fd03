// A database image that was compressed before it was encrypted: a header of 16 bytes and a zlib stream.
#pragma once

#include <string>

#include "projectordatabase/file/database_key.h"

namespace quern {

bool IsPackedDatabase(const Bytes& image);

// On failure the output stays as it was.
bool UnpackDatabaseContainer(const Bytes& container, Bytes* output, std::string* message = nullptr);

}  // namespace quern
