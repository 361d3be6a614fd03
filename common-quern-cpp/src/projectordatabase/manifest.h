// The manifest beside a database file, and the version of a database's schema.
#pragma once

#include <cstdint>
#include <string>

namespace quern {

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

}  // namespace quern
