// The manifest beside a database file, and the version of a database's schema.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace quern {

// The one major version of the schema that this build reads. Minor versions only add to it.
inline constexpr std::int32_t kSchemaMajor = 1;

struct SchemaVersion {
  std::int32_t major = 1;
  std::int32_t minor = 0;

  friend bool operator==(const SchemaVersion&, const SchemaVersion&) = default;
};

struct DatabaseManifest {
  std::string version;
  std::string sha256;  // of the plain file, lower case
  std::uint64_t size_bytes = 0;
  bool encrypted = false;
  SchemaVersion schema;
  std::string payload_hash;  // of the encrypted download; empty when there is none
  std::uint64_t payload_bytes = 0;
};

// "1.10" is the tenth minor version. Anything but two numbers, a major below 1 or a minor below 0 read
// as 1.0.
SchemaVersion ParseSchemaVersion(std::string_view text);
std::string FormatSchemaVersion(SchemaVersion version);

// The version for an SQLite user version: 1010 is 1.10; 0, which a file has that says nothing, is 1.0.
SchemaVersion SchemaVersionOf(std::int32_t user_version);

// Of a plain file; it fails for an encrypted one.
bool ReadDatabaseUserVersion(const std::filesystem::path& database, SchemaVersion* version = nullptr,
                             std::string* message = nullptr);

// The first "key=" counts, wherever it stands in the text.
std::optional<std::string> ManifestValue(std::string_view manifest, std::string_view key);

// Keeps the payload fields of the record when the file doesn't name them.
bool ReadManifest(const std::filesystem::path& path, DatabaseManifest& manifest,
                  std::string* message = nullptr);

// Describes the database file as it is now.
bool WriteLocalManifest(const std::filesystem::path& database, const std::filesystem::path& manifest,
                        const std::string& version, bool encrypted, std::string* message = nullptr);

// Lower case; empty when the file cannot be read to its end.
std::string FileSha256Hex(const std::filesystem::path& path);

// Whether the file is the one that the manifest describes, in its plain or in its encrypted form.
bool IsFileOfManifest(const std::filesystem::path& database, const DatabaseManifest& manifest);

// Whether size and digest of the plain file are those of the manifest.
bool VerifyDatabaseFile(const std::filesystem::path& manifest, const std::filesystem::path& database,
                        std::string* message = nullptr);

}  // namespace quern
