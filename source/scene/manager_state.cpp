/*
 * Reads and writes the projector manager's switches in each projector's own container. A missing
 * switch means the same to all readers: active, lamp and slide are on, the others off. Solo is
 * only stored; ApplySoloToProjectors turns it into the muted flag that ProjectorEmits reads, so it
 * has to run after a solo switch has changed.
 */
#include "scene/manager_state.h"

#include "rules/manager/switches.h"

namespace halvo {

ProjectorManagerState ReadProjectorManagerState(const host::Object& projector) {
  const host::Container& data = projector.Data();
  const ProjectorManagerState absent;
  return {.active = data.GetBool(param::kActive, absent.active),
          .lamp = data.GetBool(param::kLamp, absent.lamp),
          .projects_slide = data.GetBool(param::kShowsSlide, absent.projects_slide),
          .locked = data.GetBool(param::kLocked),
          .solo = data.GetBool(param::kSolo),
          .muted = data.GetBool(param::kMuted),
          .flat_colour = data.GetVector(param::kFlatColour, absent.flat_colour),
          .group_name = data.GetText(param::kGroupName),
          .screen_width = data.GetReal(param::kScreenWidth),
          .banking = data.GetReal(param::kBanking),
          .free_from_target = data.GetBool(param::kFreeFromTarget)};
}

bool ProjectorActive(const host::Object& projector) {
  return projector.Data().GetBool(param::kActive, true);
}

bool ProjectorEmits(const host::Object& projector) {
  const host::Container& data = projector.Data();
  return EmitsFromFlags(ProjectorActive(projector), data.GetBool(param::kLamp, true),
                        data.GetBool(param::kMuted));
}

void SetProjectorManagerFlag(host::Object& projector, param::Id id, bool value) {
  // Has to match the defaults in ProjectorManagerState. Switching the lamp on where the parameter
  // is missing then writes nothing, while switching it off stores false.
  const bool on_while_absent = id == param::kActive || id == param::kLamp || id == param::kShowsSlide;
  if (projector.Data().GetBool(id, on_while_absent) == value) return;
  projector.Data().Set(id, value);
  if (id != param::kLocked && id != param::kSolo) projector.MarkChanged(host::change::kData);
}

bool ApplySoloToProjectors(std::span<host::Object* const> projectors) {
  // All solo switches are gathered first, since the muting of one projector depends on the whole
  // list. solo[i] and muted[i] belong to projectors[i].
  std::vector<bool> solo;
  for (const host::Object* projector : projectors) solo.push_back(projector->Data().GetBool(param::kSolo));
  const std::vector<bool> muted = MutedFromSolo(solo);
  bool changed = false;
  for (std::size_t i = 0; i < projectors.size(); ++i) {
    host::Container& data = projectors[i]->Data();
    // Only a projector whose muting flips is written and marked as changed, so the others are not
    // built anew.
    if (data.GetBool(param::kMuted) == muted[i]) continue;
    data.Set(param::kMuted, bool{muted[i]});
    projectors[i]->MarkChanged(host::change::kData);
    changed = true;
  }
  return changed;
}

}  // namespace halvo
