/*
 * Gives a database projector a name made from its model and lens. The container remembers the last
 * automatic name and a key of the two ids. While a name is remembered, an unchanged key ends the
 * work early; otherwise DecideAutoRename weighs the current name against the remembered one and
 * the new parts.
 */
#include "scene/projector_name.h"

#include "host/registration.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/projector/parameters.h"

namespace halvo {
namespace {

// Nobody has named it yet: hosts call a new object by its type.
bool IsUnnamed(const host::Object& object) {
  const std::string name = object.Name();
  const host::Registration* type = host::FindRegistration(host::PluginKind::kGenerator, object.Type());
  return name.empty() || (type && name == type->info.name);
}

}  // namespace

AutoNameParts AutoNamePartsOfNode(const host::Container& projector) {
  const std::int32_t model = projector.GetInt(param::kProjectorId);
  const quern::CatalogueHandle catalogue = model > 0 ? quern::CurrentProjectorDatabase() : nullptr;
  return catalogue ? ComposeAutoName(*catalogue, model, projector.GetInt(param::kLensId)) : AutoNameParts();
}

AutoNameParts AutoNamePartsOfObject(const host::Object& projector) {
  return projector.Data().GetInt(param::kSource) == 0 ? AutoNamePartsOfNode(projector.Data())
                                                      : AutoNameParts();
}

void ApplyAutoName(host::Object& projector, bool only_when_remembered) {
  host::Container& data = projector.Data();
  if (data.GetInt(param::kSource) != 0) return;
  const host::Value& last = data.Get(param::kAutoName);
  const auto* text = std::get_if<std::string>(&last);
  const bool has_last = text && !text->empty();
  if (!has_last && (only_when_remembered || !IsUnnamed(projector))) return;
  const auto key = static_cast<std::int64_t>(
      quern::PairKey(data.GetInt(param::kProjectorId), data.GetInt(param::kLensId)));
  // This pair has been handled before, so a name that the user has changed since stays as it is.
  if (has_last && data.GetInt64(param::kAutoNameKey) == key) return;

  // A copy, since text points into the container entry that is replaced below.
  const std::string remembered = has_last ? *text : std::string();
  const auto decision = DecideAutoRename(projector.Name(), remembered, AutoNamePartsOfNode(data));
  // Neither name nor key is stored here, so a later call may decide anew.
  if (!decision) return;
  if (decision->name != projector.Name()) projector.SetName(decision->name);
  data.Set(param::kAutoName, decision->remember);
  data.Set(param::kAutoNameKey, key);
}

}  // namespace halvo
