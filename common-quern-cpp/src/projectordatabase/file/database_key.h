// The key of encrypted database files, for the whole process. Any thread may call.
#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

namespace quern {

using Bytes = std::vector<std::uint8_t>;

inline constexpr std::size_t kDatabaseKeyBytes = 32;  // AES-256
inline constexpr std::size_t kDatabaseIvBytes = 16;

// Whether the lengths are right.
inline bool IsDatabaseKeyUsable(const Bytes& key, const Bytes& iv) {
  return key.size() == kDatabaseKeyBytes && iv.size() == kDatabaseIvBytes;
}
inline constexpr const char* kWrongKeyLength = "invalid AES-256-CBC key or IV length";

// The store takes whatever it is given; lengths are checked where the key is used.
void SetDatabaseKey(Bytes key, Bytes iv);
void ClearDatabaseKey();

// Takes the key from a text file of 64 and 32 hexadecimal digits. False, with the key at hand left alone,
// when it is no such file.
bool LoadDatabaseKeyFile(const std::filesystem::path& file);

bool HasDatabaseKey();
Bytes CopyDatabaseKey();
Bytes CopyDatabaseIv();

// Moves with every set and clear, so that a file that couldn't be decrypted can be tried again.
std::uint64_t DatabaseKeyGeneration();

}  // namespace quern
