#include "scene/projector_name.h"

#include "rules/parameters/parameters.h"
#include "projectordatabase/catalogue/service.h"

namespace halvo {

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
  const std::string remembered = data.GetText(param::kAutoName);
  if (only_when_remembered && remembered.empty()) return;
  const auto key = static_cast<std::int64_t>(
      quern::PairKey(data.GetInt(param::kProjectorId), data.GetInt(param::kLensId)));
  if (!remembered.empty() && data.GetInt64(param::kAutoNameKey) == key) return;

  const auto decision = DecideAutoRename(projector.Name(), remembered, AutoNamePartsOfNode(data));
  if (!decision) return;
  if (decision->name != projector.Name()) projector.SetName(decision->name);
  data.Set(param::kAutoName, decision->remember);
  data.Set(param::kAutoNameKey, key);
}

}  // namespace halvo
