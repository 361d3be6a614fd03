// Values that are expensive to make and shared by whoever uses them, the latest used first. Bounded by bytes.
#pragma once

#include <cstddef>
#include <list>
#include <memory>
#include <mutex>
#include <string>
#include <utility>

namespace halvo {

template <class Value>
class SharedCache {
 public:
  explicit SharedCache(std::size_t byte_limit) : byte_limit_(byte_limit) {}

  // `make` runs without the lock, so two threads may make the same value. `bytes_of` tells what it weighs. A
  // value beyond the whole limit stays as the only one.
  template <class Make, class BytesOf>
  std::shared_ptr<const Value> FindOrMake(const std::string& key, const Make& make, const BytesOf& bytes_of) {
    if (auto found = Find(key)) return found;
    auto value = std::make_shared<const Value>(make());
    const std::size_t bytes = bytes_of(*value) + key.size();
    const std::lock_guard lock(mutex_);
    entries_.push_front({key, value, bytes});
    bytes_ += bytes;
    while (bytes_ > byte_limit_ && entries_.size() > 1) {
      bytes_ -= entries_.back().bytes;
      entries_.pop_back();
    }
    return value;
  }

 private:
  struct Entry {
    std::string key;
    std::shared_ptr<const Value> value;
    std::size_t bytes = 0;
  };

  std::shared_ptr<const Value> Find(const std::string& key) {
    const std::lock_guard lock(mutex_);
    for (auto entry = entries_.begin(); entry != entries_.end(); ++entry) {
      if (entry->key != key) continue;
      entries_.splice(entries_.begin(), entries_, entry);
      return entry->value;
    }
    return nullptr;
  }

  const std::size_t byte_limit_;
  std::mutex mutex_;
  std::list<Entry> entries_;
  std::size_t bytes_ = 0;
};

}  // namespace halvo
