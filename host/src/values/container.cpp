/*
 * Keeps values under integer ids and turns them into the type a caller wants. The entries stay
 * sorted by id, which the binary searches in Find, Set and Remove depend on; Get and GetContainer
 * build on Find. The As functions convert numbers and flags into one another, while texts,
 * vectors, file names and links have to match exactly or give the fallback.
 */
#include "host/container.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace host {
namespace {

template <typename Int>
Int CutToInteger(double value, Int fallback) {
  // Casting a NaN to an integer is undefined, and so is casting a value out of range, hence the
  // checks before the cast. As int32_t, 3e9 gives 2147483647 and -7.9 gives -7.
  if (std::isnan(value)) return fallback;
  // Both limits are exact as doubles; the upper one is the first value out of range.
  constexpr double kLow = static_cast<double>(std::numeric_limits<Int>::min());
  if (value <= kLow) return std::numeric_limits<Int>::min();
  if (value >= -kLow) return std::numeric_limits<Int>::max();
  return static_cast<Int>(value);
}

template <typename Int>
Int AsInteger(const Value& value, Int fallback) {
  if (const auto* flag = std::get_if<bool>(&value)) return *flag ? 1 : 0;
  if (const auto* small = std::get_if<int32_t>(&value)) return *small;
  // A large number is clamped rather than wrapped: 5000000000 read as int32_t gives 2147483647.
  if (const auto* large = std::get_if<int64_t>(&value)) {
    return static_cast<Int>(
        std::clamp<int64_t>(*large, std::numeric_limits<Int>::min(), std::numeric_limits<Int>::max()));
  }
  if (const auto* real = std::get_if<double>(&value)) return CutToInteger(*real, fallback);
  return fallback;
}

template <typename T>
T AsSame(const Value& value, const T& fallback) {
  const T* same = std::get_if<T>(&value);
  return same ? *same : fallback;
}

constexpr auto kById = [](const std::pair<int32_t, Value>& entry, int32_t id) { return entry.first < id; };

}  // namespace

bool operator==(const Shared<Container>& a, const Shared<Container>& b) {
  return a.Pointer() == b.Pointer() || *a == *b;
}

// Compare casts its argument to its own type, so the type ids have to be found equal first.
bool operator==(const Shared<CustomData>& a, const Shared<CustomData>& b) {
  return a.Pointer() == b.Pointer() || (a->TypeId() == b->TypeId() && a->Compare(*b) == 0);
}

Value MakeValue(Container container) {
  return Shared<Container>(std::make_shared<const Container>(std::move(container)));
}

// Reals are tested before the integer path, which would cut 0.5 to 0 and read it as false.
bool AsBool(const Value& value, bool fallback) {
  if (const auto* real = std::get_if<double>(&value)) return *real != 0;
  return AsInteger<int64_t>(value, fallback ? 1 : 0) != 0;
}
int32_t AsInt(const Value& value, int32_t fallback) {
  return AsInteger<int32_t>(value, fallback);
}
int64_t AsInt64(const Value& value, int64_t fallback) {
  return AsInteger<int64_t>(value, fallback);
}

double AsReal(const Value& value, double fallback) {
  if (const auto* real = std::get_if<double>(&value)) return *real;
  if (const auto* flag = std::get_if<bool>(&value)) return *flag ? 1 : 0;
  if (const auto* small = std::get_if<int32_t>(&value)) return *small;
  if (const auto* large = std::get_if<int64_t>(&value)) return static_cast<double>(*large);
  return fallback;
}

Vector AsVector(const Value& value, const Vector& fallback) {
  return AsSame(value, fallback);
}
std::string AsText(const Value& value, const std::string& fallback) {
  return AsSame(value, fallback);
}
// A plain text doesn't count as a file name and gives the fallback.
std::string AsFileName(const Value& value, const std::string& fallback) {
  const auto* name = std::get_if<FileName>(&value);
  return name ? name->path : fallback;
}
Link AsLink(const Value& value) {
  return AsSame(value, Link());
}

// The result points into entries_, so a later Set or Remove may leave it dangling.
const Value* Container::Find(int32_t id) const {
  const auto at = std::lower_bound(entries_.begin(), entries_.end(), id, kById);
  return at != entries_.end() && at->first == id ? &at->second : nullptr;
}

// An absent id gives a reference to one shared empty value, so callers needn't check for null.
const Value& Container::Get(int32_t id) const {
  static const Value absent;
  const Value* found = Find(id);
  return found ? *found : absent;
}

// Returns a copy, empty when the id is absent or holds something else. Changes to it reach this
// container only through Set.
Container Container::GetContainer(int32_t id) const {
  const auto* found = std::get_if<Shared<Container>>(&Get(id));
  return found ? **found : Container();
}

// Setting none removes the entry, so that an id without a value and an absent id are the same.
void Container::Set(int32_t id, Value value) {
  if (std::holds_alternative<std::monostate>(value)) return Remove(id);
  const auto at = std::lower_bound(entries_.begin(), entries_.end(), id, kById);
  if (at != entries_.end() && at->first == id) {
    at->second = std::move(value);
  } else {
    // Inserting at the lower bound keeps the order: 5 goes between 3 and 7.
    entries_.emplace(at, id, std::move(value));
  }
}

void Container::Remove(int32_t id) {
  const auto at = std::lower_bound(entries_.begin(), entries_.end(), id, kById);
  if (at != entries_.end() && at->first == id) entries_.erase(at);
}

// Where both have an id, the value of the source wins; ids found only here stay.
void Container::Merge(const Container& source) {
  for (const auto& [id, value] : source) Set(id, value);
}

}  // namespace host
