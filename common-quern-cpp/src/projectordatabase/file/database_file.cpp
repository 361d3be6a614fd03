/*
 * Opens a projector database, plain or encrypted, and converts files between the two forms. A file
 * that begins with SQLite's header goes to SQLite directly; another one is decrypted, unpacked if
 * need be, checked for that header and opened as an image in memory. The latest such image is
 * cached for the process under a mutex, and connections share it, each holding on to it through
 * its deleter. The functions for files and for memory all use RunCipher and differ in where they
 * put its output.
 */
#include "projectordatabase/file/database_file.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <fstream>
#include <memory>
#include <mutex>
#include <sstream>
#include <string_view>
#include <system_error>
#include <utility>

#include "projectordatabase/file/cipher.h"
#include "projectordatabase/file/fail.h"
#include "projectordatabase/file/packed_database.h"

namespace quern {
namespace {

using namespace std::string_view_literals;

// The literal's suffix keeps the closing zero, which is part of the 16 bytes that a file begins
// with. Made from a plain C string, the view would end after 15.
constexpr std::string_view kSqliteHeader = "SQLite format 3\0"sv;

DatabaseConnection OpenImage(std::shared_ptr<const Bytes> image) {
  sqlite3* handle = nullptr;
  int opened = sqlite3_open(":memory:", &handle);
  // Wrapped before the result is looked at, since SQLite usually gives a handle to close even when
  // opening fails. The deleter carries the image because SQLite reads from this very buffer,
  // without a copy, for as long as the connection is open.
  DatabaseConnection database(handle, CloseDatabase{image});
  if (opened == SQLITE_OK) {
    // SQLite takes a writable buffer for every use, and leaves this one alone.
    const auto size = static_cast<sqlite3_int64>(image->size());
    // The size is given twice, for the database and for the buffer; they can be equal because a
    // read-only image doesn't grow.
    opened = sqlite3_deserialize(handle, "main", const_cast<std::uint8_t*>(image->data()), size, size,
                                 SQLITE_DESERIALIZE_READONLY);
  }
  return opened == SQLITE_OK ? std::move(database) : nullptr;
}

// SQLite refuses an image whose header asks for a write-ahead log, for which memory has no place.
void TurnOffWriteAheadLog(Bytes& image) {
  constexpr std::size_t kWriteVersion = 18;
  constexpr std::size_t kReadVersion = 19;
  // In these two bytes 2 stands for a write-ahead log and 1 for a rollback journal. IsSqliteImage
  // must have passed before, as it makes sure that the image reaches this far.
  for (const std::size_t offset : {kWriteVersion, kReadVersion}) {
    if (image[offset] == 2) image[offset] = 1;
  }
}

bool IsSqliteImage(const Bytes& image) {
  constexpr std::size_t kHeaderBytes = 100;
  return image.size() >= kHeaderBytes &&
         std::equal(kSqliteHeader.begin(), kSqliteHeader.end(), image.begin());
}

// Null unless the key gives a database. A wrong key passes the padding check once in some 256 files, so
// the first bytes decide.
std::shared_ptr<const Bytes> DecryptImage(const std::filesystem::path& path) {
  if (!HasDatabaseKey()) return nullptr;
  auto image = std::make_shared<Bytes>();
  if (!DecryptFileToMemory(path, CopyDatabaseKey(), CopyDatabaseIv(), image.get())) return nullptr;
  // Unpacking comes before the test for SQLite's header, which a packed database shows only once
  // unpacked. The image is altered only here; after the return it is shared as const.
  if (IsPackedDatabase(*image) && !UnpackDatabaseContainer(*image, image.get())) return nullptr;
  if (!IsSqliteImage(*image)) return nullptr;
  TurnOffWriteAheadLog(*image);
  return image;
}

// Describes the last file that was decrypted with success. Replacing the image drops only the
// cache's share, so connections on the old one go on reading it.
struct DecryptedImageCache {
  std::mutex mutex;
  std::filesystem::path path;
  std::uintmax_t file_size = 0;
  std::filesystem::file_time_type file_time;
  std::shared_ptr<const Bytes> image;
};

std::shared_ptr<const Bytes> CachedImage(const std::filesystem::path& path) {
  // Never destroyed: detached threads may still open a database while the process ends.
  static DecryptedImageCache& cache = *new DecryptedImageCache;

  std::error_code error;
  // Size and time are taken before decrypting. If the file is replaced in between, the cache keeps
  // the older facts, and the next call sees the difference and decrypts again.
  const std::uintmax_t size = std::filesystem::file_size(path, error);
  if (error) return nullptr;
  const auto time = std::filesystem::last_write_time(path, error);

  // Held while decrypting, so that a second thread waits and finds the image.
  const std::scoped_lock lock(cache.mutex);
  if (cache.image && cache.path.native() == path.native() && cache.file_size == size &&
      cache.file_time == time) {
    return cache.image;
  }
  std::shared_ptr<const Bytes> image = DecryptImage(path);
  // A failure isn't remembered: the earlier entry stays, and the next call for this file tries
  // again.
  if (image) {
    cache.path = path;
    cache.file_size = size;
    cache.file_time = time;
    cache.image = image;
  }
  return image;
}

bool RunCipherOnFile(CipherDirection direction, const std::filesystem::path& input_path,
                     const std::filesystem::path& output_path, const Bytes& key, const Bytes& iv,
                     std::string* message) {
  // RunCipher checks this too, but by then opening the output would have emptied a file already
  // there. For the same reason the input is opened first.
  if (!IsDatabaseKeyUsable(key, iv)) return Fail(message, kWrongKeyLength);
  std::ifstream input(input_path, std::ios::binary);
  if (!input) return Fail(message, "unable to open input file");
  std::ofstream output(output_path, std::ios::binary | std::ios::trunc);
  if (!output) return Fail(message, "unable to open output file");

  const auto write = [&](std::span<const std::uint8_t> bytes) {
    return !output
                .write(reinterpret_cast<const char*>(bytes.data()),
                       static_cast<std::streamsize>(bytes.size()))
                .fail();
  };
  const bool done = RunCipher(direction, input, key, iv, write, message);
  // Closing writes out what is still buffered, so a full disk may show only now, after the cipher
  // has succeeded. The output file isn't removed on failure and may hold a part, so it counts only
  // when this returns true.
  output.close();
  if (output) return done;
  const std::string reason = std::generic_category().message(errno);
  return Fail(message, direction == CipherDirection::kDecrypt ? CipherFailure(direction)
                                                              : "unable to write the output file: " + reason);
}

}  // namespace

bool IsPlainSqliteFile(const std::filesystem::path& path) {
  std::array<char, kSqliteHeader.size()> header{};
  std::ifstream file(path, std::ios::binary);
  // The read fails for a file shorter than the header, which therefore isn't plain.
  return file.read(header.data(), header.size()) &&
         std::string_view(header.data(), header.size()) == kSqliteHeader;
}

bool HasKeyOfDatabase(const std::filesystem::path& path) {
  // 128 bytes are 8 AES blocks. OpenSSL holds back the last one until the end, so 112 bytes come
  // out, enough for the 100 that IsSqliteImage asks for.
  std::string beginning(128, '\0');
  std::ifstream file(path, std::ios::binary);
  file.read(beginning.data(), static_cast<std::streamsize>(beginning.size()));
  beginning.resize(static_cast<std::size_t>(file.gcount()));
  std::istringstream input(beginning);
  Bytes image;
  // Fails for want of the end, and has handed over by then what the first bytes say.
  RunCipher(CipherDirection::kDecrypt, input, CopyDatabaseKey(), CopyDatabaseIv(),
            [&](std::span<const std::uint8_t> bytes) {
              image.insert(image.end(), bytes.begin(), bytes.end());
              return true;
            });
  return IsPackedDatabase(image) || IsSqliteImage(image);
}

bool DecryptFileAes256Cbc(const std::filesystem::path& input, const std::filesystem::path& output,
                          const Bytes& key, const Bytes& iv, std::string* message) {
  return RunCipherOnFile(CipherDirection::kDecrypt, input, output, key, iv, message);
}

bool EncryptFileAes256Cbc(const std::filesystem::path& input, const std::filesystem::path& output,
                          const Bytes& key, const Bytes& iv, std::string* message) {
  return RunCipherOnFile(CipherDirection::kEncrypt, input, output, key, iv, message);
}

bool DecryptFileToMemory(const std::filesystem::path& input, const Bytes& key, const Bytes& iv, Bytes* output,
                         std::string* message) {
  if (!output) return Fail(message, "output must not be null");
  // Emptied before the checks, so that a failure of whatever kind leaves no bytes behind; what a
  // broken decryption had delivered is dropped below.
  output->clear();
  if (!IsDatabaseKeyUsable(key, iv)) return Fail(message, kWrongKeyLength);
  std::ifstream encrypted(input, std::ios::binary);
  if (!encrypted) return Fail(message, "unable to open input file");

  std::error_code error;
  // Padding makes the encrypted file larger than its text, so this much room spares the buffer
  // from growing. Without a size the work goes on all the same.
  if (const std::uintmax_t size = std::filesystem::file_size(input, error); !error) output->reserve(size);
  const auto append = [&](std::span<const std::uint8_t> bytes) {
    output->insert(output->end(), bytes.begin(), bytes.end());
    return true;
  };
  if (RunCipher(CipherDirection::kDecrypt, encrypted, key, iv, append, message)) return true;
  output->clear();
  return false;
}

bool CopyAsPlainDatabase(const std::filesystem::path& database, const std::filesystem::path& copy,
                         std::string* message) {
  // Opening takes care of decrypting and unpacking, so the copy comes out plain whatever form the
  // source has.
  const DatabaseConnection source = OpenDatabaseInMemory(database);
  if (!source) return Fail(message, "unable to open " + database.string());
  sqlite3* handle = nullptr;
  const int opened = sqlite3_open(copy.string().c_str(), &handle);
  const DatabaseConnection target(handle);
  sqlite3_backup* const backup =
      opened == SQLITE_OK ? sqlite3_backup_init(handle, "main", source.get(), "main") : nullptr;
  // -1 asks for all pages in one step. The backup has to be finished in any case to free it.
  if (backup) sqlite3_backup_step(backup, -1);
  const bool copied = backup && sqlite3_backup_finish(backup) == SQLITE_OK;
  return copied || Fail(message, "unable to copy " + database.string() + ": " + sqlite3_errmsg(handle));
}

DatabaseConnection OpenDatabaseInMemory(const std::filesystem::path& path) {
  DatabaseConnection database;
  if (IsPlainSqliteFile(path)) {
    database = OpenPlainDatabase(path);
  } else if (std::shared_ptr<const Bytes> image = CachedImage(path)) {
    database = OpenImage(std::move(image));
  }
  // SQLite opens a file without reading it, so damage shows only at the first query. Reading the
  // version is that query, and a database that fails it is closed here.
  if (!database || !ReadUserVersion(database.get())) return nullptr;
  // A view can have rows without end, and no catalogue needs one.
  sqlite3_db_config(database.get(), SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);
  return database;
}

}  // namespace quern
