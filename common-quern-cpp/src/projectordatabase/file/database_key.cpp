#include "projectordatabase/file/database_key.h"

#include <atomic>
#include <mutex>
#include <utility>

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
