// Opens a projector database file, whichever of its forms it has: plain SQLite, encrypted, or packed and
// encrypted.
#pragma once

#include <filesystem>
#include <string>

#include "projectordatabase/file/database_key.h"
#include "projectordatabase/file/sqlite.h"

namespace quern {

// A connection for reading, or null when there is no readable database: the file is missing or damaged, or
// the right key isn't there. An encrypted file is decrypted into memory once, and again only when it has
// changed; any thread may call, each with a connection of its own.
DatabaseConnection OpenDatabaseInMemory(const std::filesystem::path& path);

// By the first bytes alone.
bool IsPlainSqliteFile(const std::filesystem::path& path);

// Whether the key at hand is that of an encrypted database, by its first bytes: the rest may be damaged.
bool HasKeyOfDatabase(const std::filesystem::path& path);

// The same database as a plain file of its own, whichever form the first has.
bool CopyAsPlainDatabase(const std::filesystem::path& database, const std::filesystem::path& copy,
                         std::string* message = nullptr);

// On failure the output file is left as it is, possibly half written.
bool DecryptFileAes256Cbc(const std::filesystem::path& input, const std::filesystem::path& output,
                          const Bytes& key, const Bytes& iv, std::string* message = nullptr);

bool EncryptFileAes256Cbc(const std::filesystem::path& input, const std::filesystem::path& output,
                          const Bytes& key, const Bytes& iv, std::string* message = nullptr);

// On failure the output is empty.
bool DecryptFileToMemory(const std::filesystem::path& input, const Bytes& key, const Bytes& iv, Bytes* output,
                         std::string* message = nullptr);

}  // namespace quern
