/*
 * Keeps the projector manager's groups in the container of a scene hook, as one numbered
 * sub-container per group with its name and collapsed state. Reading reconciles this list with the
 * group names that the projectors carry; writing replaces the whole list. RecordManagerGroups has
 * to run before WriteManagerGroups, or undo can't bring the old list back.
 */
#include "scene/manager_groups.h"

#include <vector>

#include "rules/projector/parameters.h"
#include "scene/projector_registry.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

constexpr std::int32_t kGroups = 9200;
constexpr std::int32_t kGroupName = 1;
constexpr std::int32_t kGroupCollapsed = 2;
constexpr std::int32_t kDocumentTouched = 1018;

}  // namespace

ManagerGroups ReadManagerGroups(host::Document& document) {
  ManagerGroups stored;
  if (const host::SceneHook* hook = document.FindSceneHook(kInteractionHook)) {
    const host::Container list = hook->Data().GetContainer(kGroups);
    // The entries are numbered from 0 without gaps: the first missing number ends the list.
    for (std::int32_t i = 0; list.Has(i); ++i) {
      const host::Container item = list.GetContainer(i);
      stored.push_back({item.GetText(kGroupName), item.GetBool(kGroupCollapsed)});
    }
  }
  std::vector<std::string> names;
  for (const host::Object* projector : CollectProjectorsUnder(document.FirstObject())) {
    names.push_back(projector->Data().GetText(param::kGroupName));
  }
  return ReconcileGroups(stored, names);
}

void RecordManagerGroups(host::Document& document) {
  if (host::SceneHook* hook = document.FindSceneHook(kInteractionHook)) {
    document.AddUndo(host::UndoType::kParameters, *hook);
  }
}

void WriteManagerGroups(host::Document& document, const ManagerGroups& groups) {
  host::SceneHook* hook = document.FindSceneHook(kInteractionHook);
  // Without the hook there is nowhere to store the groups, and the document is not touched either.
  if (!hook) return;
  host::Container list;
  std::int32_t count = 0;
  for (const ManagerGroup& group : groups) {
    // A group without a name is not kept. count moves on only for stored groups, so of "A", "" and
    // "B" the named ones get 0 and 1 and the reader finds both.
    if (group.name.empty()) continue;
    host::Container item;
    item.Set(kGroupName, group.name);
    item.Set(kGroupCollapsed, group.collapsed);
    list.Set(count++, std::move(item));
  }
  hook->Data().Set(kGroups, std::move(list));
  document.SetParameter(kDocumentTouched, std::int32_t{1});
}

}  // namespace halvo
