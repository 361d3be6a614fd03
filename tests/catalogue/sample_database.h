// The sample database, and what brings it into each of its forms.
#pragma once

#include <openssl/evp.h>
#include <zlib.h>

#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <string>

#include "files.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/file/database_key.h"
#include "projectordatabase/file/sqlite.h"

namespace quern {

using test::ReadBytes;
using test::ReadText;
using test::TemporaryFolder;
using test::WriteFile;

inline const std::filesystem::path kSampleDatabase = DefaultProjectorDatabasePath();

// As a writer would leave it that ran the statements.
inline Bytes SampleDatabaseAfter(const std::string& sql) {
  // The statements run on a copy, so the sample itself stays as it is for other tests.
  const TemporaryFolder folder;
  std::filesystem::copy_file(kSampleDatabase, folder / "changed.db");
  sqlite3* handle = nullptr;
  sqlite3_open((folder / "changed.db").c_str(), &handle);
  // Foreign keys are off so that the statements may leave rows that point at nothing.
  sqlite3_exec(handle, ("PRAGMA foreign_keys=OFF;" + sql).c_str(), nullptr, nullptr, nullptr);
  sqlite3_close(handle);
  return ReadBytes(folder / "changed.db");
}

// Opens and loads, but the pages of one table are gone.
inline Bytes DamagedSampleDatabase() {
  constexpr std::size_t kPage = 4096;
  const DatabaseConnection database = OpenPlainDatabase(kSampleDatabase);
  const DatabaseStatement query =
      PrepareStatement(database.get(), "SELECT rootpage FROM sqlite_master WHERE name = 'Relations'");
  sqlite3_step(query.get());
  Bytes bytes = ReadBytes(kSampleDatabase);
  // Pages are numbered from 1, so root page 3 would start at byte 8192. The root of the table is
  // overwritten while the schema stays readable; kPage has to match the page size of the sample.
  std::fill_n(bytes.begin() + (sqlite3_column_int(query.get(), 0) - 1) * kPage, kPage, 0xFF);
  return bytes;
}

inline const Bytes kTestKey(kDatabaseKeyBytes, 0x5A);
inline const Bytes kTestIv(kDatabaseIvBytes, 0xC3);

inline Bytes Encrypted(const Bytes& plain, const Bytes& key = kTestKey) {
  // CBC padding adds 1 to 16 bytes, so 4096 bytes become 4112 and 32 spare bytes are enough. The
  // true length is set at the end.
  Bytes result(plain.size() + 32);
  int count = 0, rest = 0;
  EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
  EVP_EncryptInit_ex(context, EVP_aes_256_cbc(), nullptr, key.data(), kTestIv.data());
  EVP_EncryptUpdate(context, result.data(), &count, plain.data(), static_cast<int>(plain.size()));
  EVP_EncryptFinal_ex(context, result.data() + count, &rest);
  EVP_CIPHER_CTX_free(context);
  result.resize(static_cast<std::size_t>(count + rest));
  return result;
}

// The layout is a header of 16 bytes followed by the zlib data. The magic fills bytes 0 to 4, and
// bytes 5 to 7 stay zero.
inline Bytes Packed(const Bytes& plain) {
  Bytes result(16 + compressBound(plain.size()));
  uLongf size = result.size() - 16;
  compress(result.data() + 16, &size, plain.data(), plain.size());
  result.resize(16 + size);
  const std::string magic("HVPZ\x01", 5);
  std::copy(magic.begin(), magic.end(), result.begin());
  // The unpacked size goes into bytes 8 to 15, lowest byte first: 4096 gives 0x00, 0x10 and then
  // zeros.
  for (int i = 0; i < 8; ++i)
    result[8 + static_cast<std::size_t>(i)] = static_cast<std::uint8_t>(plain.size() >> 8 * i);
  return result;
}

}  // namespace quern
