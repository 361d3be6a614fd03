/*
 * Translates between the loosely typed container of a projector and ProjectorParameters.
 * ForEachParameter pairs a field with its id, and the overloads of Read and ToValue convert by the
 * field's type. Rules work on a copy of what was read, and StoreChanges writes back the fields in
 * which the two differ.
 */
#include "scene/projector_values.h"

#include <utility>

#include "rules/model/projector_limits.h"
#include "scene/convert.h"

namespace halvo {
namespace {

// Each reader gives an absent value, or one of another type, the field's initial value.
void Read(const host::Value& value, bool& field) {
  field = host::AsBool(value, field);
}
void Read(const host::Value& value, std::int32_t& field) {
  field = host::AsInt(value, field);
}
void Read(const host::Value& value, double& field) {
  field = host::AsReal(value, field);
}
void Read(const host::Value& value, std::string& field) {
  field = host::AsText(value, field);
}
void Read(const host::Value& value, Vector3D& field) {
  field = FromHost(host::AsVector(value, ToHost(field)));
}
template <class T>
void Read(const host::Value& value, std::optional<T>& field) {
  // An absent value leaves the optional as it is. One of another type still fills it: text in
  // place of a number gives 0, not an empty optional.
  if (!std::holds_alternative<std::monostate>(value)) Read(value, field.emplace());
}

template <class T>
host::Value ToValue(const T& field) {
  return field;
}
host::Value ToValue(const Vector3D& field) {
  return ToHost(field);
}
template <class T>
host::Value ToValue(const std::optional<T>& field) {
  // An empty optional becomes an empty value, which Read takes for absent again.
  return field ? ToValue(*field) : host::Value();
}

}  // namespace

ProjectorParameters ReadParameters(const host::Container& projector) {
  ProjectorParameters p;
  ForEachParameter(p, [&](param::Id id, auto& field) { Read(projector.Get(id), field); });
  LimitStackCounts(p);
  return p;
}

void LimitStoredStack(host::Container& projector) {
  const ProjectorParameters p = ReadParameters(projector);
  for (const auto& [id, count] :
       {std::pair{param::kStackUnits, p.stack_units}, {param::kStackUnitsCross, p.stack_units_cross}}) {
    // Only lowers: with 12 stored and 8 read, 8 is written, while a count that isn't above the
    // limited one stays untouched.
    if (projector.GetInt(id) > count) projector.Set(id, count);
  }
}

bool StoreChanges(host::Container& projector, const ProjectorParameters& before,
                  const ProjectorParameters& after) {
  bool changed = false;
  ForEachChange(before, after, [&](param::Id id, const auto& field) {
    projector.Set(id, ToValue(field));
    changed = true;
  });
  return changed;
}

Vector3D ColourOf(const host::Container& projector) {
  return FromHost(projector.GetVector(param::kColour, host::Vector(1)));
}

}  // namespace halvo
