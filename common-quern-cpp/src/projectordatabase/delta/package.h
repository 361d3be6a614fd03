// A delta package: the archive in which row changes travel, encrypted and signed.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

#include "projectordatabase/file/database_key.h"

namespace quern {

inline constexpr std::uint64_t kLargestDeltaPackage = 64 << 20;

// The archive's name on the server.
std::string DeltaPackageName(const std::string& from_version, const std::string& to_version);

// Nothing in the archive is used, not even decrypted, before its signature has proved who made it.
bool ReadDeltaPackage(const std::filesystem::path& archive, const std::filesystem::path& public_key,
                      const Bytes& database_key, std::string* document, std::string* message = nullptr);

bool WriteDeltaPackage(const std::filesystem::path& archive, const std::filesystem::path& private_key,
                       const Bytes& database_key, const std::string& document,
                       std::string* message = nullptr);

}  // namespace quern
