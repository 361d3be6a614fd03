#pragma once

#include <vector>

#include "host/ids.h"
#include "host/value.h"

namespace host {

// Objects that something applies to, or doesn't: those a light passes by.
class IncludeList final : public CustomData {
 public:
  struct Entry {
    Link object;
    int32_t flags = 0;
    friend bool operator==(const Entry&, const Entry&) = default;
  };
  static constexpr int32_t kWithChildren = 15;  // in every respect, with all below it

  std::vector<Entry> entries;

  int TypeId() const override { return type::kIncludeList; }
  int Compare(const CustomData& other) const override;
  bool Write(SequentialFile& file) const override;
  bool Read(SequentialFile& file, int level) override;
};

}  // namespace host
