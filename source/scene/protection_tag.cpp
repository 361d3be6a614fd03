/*
 * Sees to it that the protection tag of a projector leaves its rotation free.
 */
#include "scene/protection_tag.h"

namespace halvo {

void EnsureTagSwitchesOfObject(host::Object& projector) {
  // A tag that is already there keeps its switches for position and scale; just the rotation is
  // reset.
  if (projector.FindTag(host::type::kProtectionTag)) return ResetTagSwitch(projector);
  host::Tag* tag = projector.MakeTag(host::type::kProtectionTag);
  if (!tag) return;
  tag->SetParameter(host::param::kProtectPosition, 0);
  tag->SetParameter(host::param::kProtectRotation, 0);
  tag->SetParameter(host::param::kProtectScale, 1);
}

void ResetTagSwitch(host::Object& object) {
  host::Tag* tag = object.FindTag(host::type::kProtectionTag);
  if (tag && tag->Data().GetInt(host::param::kProtectRotation) != 0) {
    tag->SetParameter(host::param::kProtectRotation, 0);
  }
}

}  // namespace halvo
