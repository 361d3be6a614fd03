/*
 * Reads a count of items, failing when it is negative or exceeds the values left.
 */
#include "host/sequential_file.h"

namespace host {

size_t SequentialFile::ReadCount() {
  const auto count = Read<int64_t>();
  if (count >= 0 && static_cast<size_t>(count) <= values_.size() - next_) return static_cast<size_t>(count);
  failed_ = true;
  return 0;
}

}  // namespace host
