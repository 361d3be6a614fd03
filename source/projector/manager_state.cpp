/*
 * Reads a projector's switches straight from its data on each call and keeps nothing between
 * calls. Whether it emits is decided from three of them together: active, lamp and muted.
 */
#include "projector/manager_state.h"

#include "projector/rules/parameters.h"
#include "ui/rules/manager/switches.h"

namespace halvo {

ProjectorManagerState ReadProjectorManagerState(const host::Object& projector) {
  const host::Container& data = projector.Data();
  // A default-constructed state supplies the fallbacks, so a switch missing from the data reads as
  // it would in a fresh ProjectorManagerState.
  const ProjectorManagerState absent;
  return {.active = data.GetBool(param::kActive, absent.active),
          .lamp = data.GetBool(param::kLamp, absent.lamp),
          .projectsSlide = data.GetBool(param::kShowsSlide, absent.projectsSlide),
          .locked = data.GetBool(param::kLocked),
          .solo = data.GetBool(param::kSolo),
          .muted = data.GetBool(param::kMuted),
          .flatColour = data.GetVector(param::kFlatColour, absent.flatColour),
          .groupName = data.GetText(param::kGroupName),
          .screenWidth = data.GetReal(param::kScreenWidth),
          .banking = data.GetReal(param::kBanking),
          .followsTarget = data.GetBool(param::kFreeFromTarget)};
}

bool ProjectorActive(const host::Object& projector) {
  return projector.Data().GetBool(param::kActive, true);
}

// Active and lamp count as on while they are absent, so a projector whose data holds neither can
// still emit.
bool ProjectorEmits(const host::Object& projector) {
  const host::Container& data = projector.Data();
  return EmitsFromFlags(ProjectorActive(projector), data.GetBool(param::kLamp, true),
                        data.GetBool(param::kMuted));
}

}  // namespace halvo
