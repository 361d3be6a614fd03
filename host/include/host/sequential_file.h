#pragma once

#include <vector>

#include "host/value.h"

namespace host {

// Values written one after another and read back in the same order. What plug-ins keep outside their
// containers travels in one of these.
//
// Reading past the end or a value of another type gives that type's zero and sets an error that stays: a
// plug-in may ignore it, whoever loads the file checks it at the end.
class SequentialFile {
 public:
  SequentialFile() = default;
  explicit SequentialFile(std::vector<Value> values) : values_(std::move(values)) {}

  template <typename T>
  void Write(const T& value) {
    values_.emplace_back(value);
  }

  template <typename T>
  T Read() {
    if (next_ < values_.size()) {
      if (const T* value = std::get_if<T>(&values_[next_])) {
        ++next_;
        return *value;
      }
    }
    failed_ = true;
    return T();
  }
  // For a count that is about to be read through: never more than what is left.
  size_t ReadCount();

  // For a reader that finds a value which makes no sense.
  void Fail() { failed_ = true; }
  bool HasFailed() const { return failed_; }
  const std::vector<Value>& Values() const { return values_; }

 private:
  std::vector<Value> values_;
  size_t next_ = 0;
  bool failed_ = false;
};

}  // namespace host
