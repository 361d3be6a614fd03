#pragma once

#include <concepts>
#include <utility>
#include <vector>

#include "host/value.h"

namespace host {

// A typed map from a number to a value. An absent entry has a meaning of its own, so nothing ever fills one
// in. Writing is silent: no plug-in is asked, no change is counted. Several threads may read one at once.
class Container {
 public:
  // The id matters only for containers that travel as messages.
  explicit Container(int32_t id = -1) : id_(id) {}
  int32_t Id() const { return id_; }

  bool Has(int32_t id) const { return Find(id) != nullptr; }
  const Value* Find(int32_t id) const;
  // No value when absent.
  const Value& Get(int32_t id) const;

  // The fallback is for an absent entry and for one of another type (see value.h for what stands in for
  // what).
  bool GetBool(int32_t id, bool fallback = false) const { return AsBool(Get(id), fallback); }
  int32_t GetInt(int32_t id, int32_t fallback = 0) const { return AsInt(Get(id), fallback); }
  int64_t GetInt64(int32_t id, int64_t fallback = 0) const { return AsInt64(Get(id), fallback); }
  double GetReal(int32_t id, double fallback = 0) const { return AsReal(Get(id), fallback); }
  Vector GetVector(int32_t id, const Vector& fallback = {}) const { return AsVector(Get(id), fallback); }
  std::string GetText(int32_t id, const std::string& fallback = {}) const {
    return AsText(Get(id), fallback);
  }
  std::string GetFileName(int32_t id, const std::string& fallback = {}) const {
    return AsFileName(Get(id), fallback);
  }
  Link GetLink(int32_t id) const { return AsLink(Get(id)); }
  // A copy, empty when absent: edit it and set it again.
  Container GetContainer(int32_t id) const;
  template <typename T>
  std::shared_ptr<const T> GetCustom(int32_t id) const {
    return AsCustom<T>(Get(id));
  }

  // Setting "no value" removes the entry. The type written is the type kept: write 1.0, not 1, for a real.
  void Set(int32_t id, Value value);
  void Set(int32_t id, Container value) { Set(id, MakeValue(std::move(value))); }
  template <std::derived_from<CustomData> T>
  void Set(int32_t id, T value) {
    Set(id, MakeValue(std::move(value)));
  }
  void Remove(int32_t id);
  void Clear() { entries_.clear(); }
  // Takes over every entry of the source, replacing what was there.
  void Merge(const Container& source);

  // By ascending number.
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }
  size_t Size() const { return entries_.size(); }
  bool IsEmpty() const { return entries_.empty(); }

  friend bool operator==(const Container& a, const Container& b) { return a.entries_ == b.entries_; }

 private:
  int32_t id_;
  std::vector<std::pair<int32_t, Value>> entries_;
};

}  // namespace host
