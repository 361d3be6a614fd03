#include "projectordatabase/install/manifest.h"

#include <charconv>
#include <fstream>
#include <sstream>
#include <system_error>

#include "projectordatabase/file/fail.h"
#include "projectordatabase/file/file_chunks.h"
#include "projectordatabase/file/sha256.h"
#include "projectordatabase/file/sqlite.h"
#include "text/numbers.h"
#include "text/utf8.h"

namespace quern {
namespace {

std::uint64_t ParseByteCount(const std::string& text) {
  std::uint64_t count = 0;
  const char* const end = text.data() + text.size();
  const auto read = std::from_chars(text.data(), end, count);
  return read.ec == std::errc() && read.ptr == end ? count : 0;
}

bool IsTrue(const std::string& value) {
  return value == "1" || AsciiLower(value) == "true";
}

}  // namespace

SchemaVersion ParseSchemaVersion(std::string_view text) {
  const auto major = TakeInteger(text);
  if (!major || !text.starts_with('.')) return {};
  text.remove_prefix(1);
  const auto minor = TakeInteger(text);
  if (!minor || *major < 1 || *minor < 0) return {};
  return {*major, *minor};
}

std::string FormatSchemaVersion(SchemaVersion version) {
  return std::to_string(version.major) + "." + std::to_string(version.minor);
}

SchemaVersion SchemaVersionOf(std::int32_t user_version) {
  if (user_version <= 0) return {};
  return {user_version / 1000, user_version % 1000};
}

bool ReadDatabaseUserVersion(const std::filesystem::path& path, SchemaVersion* version,
                             std::string* message) {
  const DatabaseConnection database = OpenPlainDatabase(path);
  if (!database) return Fail(message, "unable to open database file");
  const auto user_version = ReadUserVersion(database.get());
  if (!user_version) return Fail(message, "unable to read PRAGMA user_version");
  if (version) *version = SchemaVersionOf(*user_version);
  return true;
}

std::optional<std::string> ManifestValue(std::string_view manifest, std::string_view key) {
  const std::string entry = std::string(key) + "=";
  const std::size_t found = manifest.find(entry);
  if (found == std::string_view::npos) return std::nullopt;
  const std::string_view rest = manifest.substr(found + entry.size());
  return std::string(Trimmed(rest.substr(0, rest.find('\n'))));
}

bool ReadManifest(const std::filesystem::path& path, DatabaseManifest& manifest, std::string* message) {
  std::ifstream file(path, std::ios::binary);
  if (!file) return Fail(message, "unable to open manifest file");
  std::ostringstream content;
  content << file.rdbuf();
  const std::string text = content.str();

  const auto version = ManifestValue(text, "version");
  const auto sha256 = ManifestValue(text, "sha256");
  const auto size_bytes = ManifestValue(text, "size_bytes");
  const auto encrypted = ManifestValue(text, "encrypted");
  if (!version || !sha256 || !size_bytes || !encrypted) {
    return Fail(message, "manifest is missing required keys");
  }
  manifest.version = *version;
  manifest.sha256 = AsciiLower(*sha256);
  manifest.size_bytes = ParseByteCount(*size_bytes);
  manifest.encrypted = IsTrue(*encrypted);
  manifest.schema = ParseSchemaVersion(ManifestValue(text, "schema").value_or(""));
  if (const auto hash = ManifestValue(text, "payload_hash")) manifest.payload_hash = AsciiLower(*hash);
  if (const auto bytes = ManifestValue(text, "payload_bytes"))
    manifest.payload_bytes = ParseByteCount(*bytes);
  return true;
}

bool WriteLocalManifest(const std::filesystem::path& database, const std::filesystem::path& manifest,
                        const std::string& version, bool encrypted, std::string* message) {
  std::error_code error;
  if (!std::filesystem::exists(database, error)) return Fail(message, "database file does not exist");
  const std::uintmax_t size = std::filesystem::file_size(database, error);
  if (error) return Fail(message, "unable to read database file size");
  const std::string digest = FileSha256Hex(database);
  if (digest.empty()) return Fail(message, "unable to compute database sha256");

  std::ofstream file(manifest, std::ios::binary | std::ios::trunc);
  if (!file) return Fail(message, "unable to create manifest file");
  SchemaVersion schema;
  ReadDatabaseUserVersion(database, &schema);
  file << "version=" << version << "\nsha256=" << digest << "\nsize_bytes=" << std::to_string(size)
       << "\nencrypted=" << (encrypted ? '1' : '0') << "\nschema=" << FormatSchemaVersion(schema) << '\n';
  file.close();
  return file || Fail(message, "unable to write manifest file");
}

std::string FileSha256Hex(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) return {};
  Sha256 digest;
  const bool read =
      ReadInChunks(file, [&](std::span<const std::uint8_t> chunk) { return digest.Add(chunk); });
  return read ? digest.FinishedHex() : std::string();
}

bool IsFileOfManifest(const std::filesystem::path& database, const DatabaseManifest& manifest) {
  std::error_code error;
  const std::uintmax_t size = std::filesystem::file_size(database, error);
  if (error || (size != manifest.payload_bytes && size != manifest.size_bytes)) return false;
  const std::string digest = FileSha256Hex(database);
  return !digest.empty() && (digest == manifest.payload_hash || digest == manifest.sha256);
}

bool VerifyDatabaseFile(const std::filesystem::path& manifest_path, const std::filesystem::path& database,
                        std::string* message) {
  DatabaseManifest manifest;
  if (!ReadManifest(manifest_path, manifest, message)) return false;
  std::error_code error;
  const std::uintmax_t size = std::filesystem::file_size(database, error);
  if (error) return Fail(message, "unable to read database file size");
  if (size != manifest.size_bytes) return Fail(message, "database size mismatch");
  const std::string digest = FileSha256Hex(database);
  if (digest.empty() || digest != manifest.sha256) return Fail(message, "database hash mismatch");
  return true;
}

}  // namespace quern
