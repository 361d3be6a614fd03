/*
 * Keeps one key and IV behind a mutex for the whole process, with a counter that moves on each
 * set. Readers get copies, so nothing they hold points into the store after the lock is gone.
 * Clearing is a set with empty bytes, and a key file goes through the same setter once both its
 * parts have passed.
 */
#include "projectordatabase/file/database_key.h"

#include <atomic>
#include <fstream>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "text/hex.h"

namespace quern {
namespace {

struct DatabaseKeyStore {
  std::mutex mutex;
  Bytes key;
  Bytes iv;
  std::atomic<std::uint64_t> generation = 0;
};

// Never destroyed: detached threads may still open a database while the process ends.
DatabaseKeyStore& Store() {
  static DatabaseKeyStore& store = *new DatabaseKeyStore;
  return store;
}

}  // namespace

void SetDatabaseKey(Bytes key, Bytes iv) {
  DatabaseKeyStore& store = Store();
  const std::scoped_lock lock(store.mutex);
  store.key = std::move(key);
  store.iv = std::move(iv);
  ++store.generation;
}

void ClearDatabaseKey() {
  SetDatabaseKey({}, {});
}

bool LoadDatabaseKeyFile(const std::filesystem::path& path) {
  std::ifstream file(path);
  std::string key_digits, iv_digits;
  file >> key_digits >> iv_digits;
  std::optional<Bytes> key = ParseHex(key_digits);
  std::optional<Bytes> iv = ParseHex(iv_digits);
  // Checked before the store is touched: 64 digits make 32 bytes and 32 digits make 16, while
  // other lengths leave key and generation alone.
  if (!key || !iv || !IsDatabaseKeyUsable(*key, *iv)) return false;
  SetDatabaseKey(std::move(*key), std::move(*iv));
  return true;
}

bool HasDatabaseKey() {
  DatabaseKeyStore& store = Store();
  const std::scoped_lock lock(store.mutex);
  return !store.key.empty() && !store.iv.empty();
}

Bytes CopyDatabaseKey() {
  DatabaseKeyStore& store = Store();
  const std::scoped_lock lock(store.mutex);
  return store.key;
}

Bytes CopyDatabaseIv() {
  DatabaseKeyStore& store = Store();
  const std::scoped_lock lock(store.mutex);
  return store.iv;
}

std::uint64_t DatabaseKeyGeneration() {
  return Store().generation;
}

}  // namespace quern
