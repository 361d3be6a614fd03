/*
 * Keeps the function that opens the configuration panel, and brings a projector in line once the
 * panel has written its parameters. Until an opener is set through SetConfigurationPanel, opening
 * answers false. After an apply the lens is taken first and the custom frame fitted next; optics,
 * name and slides then follow from both.
 */
#include "projector/generator/configuration.h"

#include "host/main_loop.h"
#include "projector/slides/projector_materials.h"
#include "projector/slides/slide_update.h"
#include "projector/state/projector_update.h"
#include "rules/model/projector_limits.h"
#include "scene/projector_name.h"
#include "scene/protection_tag.h"

namespace halvo {
namespace {

PanelOpener open_panel = nullptr;

}  // namespace

void SetConfigurationPanel(PanelOpener open) {
  open_panel = open;
}

bool OpenConfigurationPanel(host::Object* projector) {
  return open_panel && open_panel(projector);
}

void OnConfigurationApplied(Projector projector, const host::Container* before) {
  host::Container& data = projector->Data();
  // Without a container from before, the present value stands for the old one, so neither model
  // nor frame counts as changed.
  const auto had = [&](param::Id id, std::int32_t now) { return before ? before->GetInt(id) : now; };
  // The panel has chosen the frame and the accessory for the new model already.
  const std::int32_t projector_id = data.GetInt(param::kProjectorId);
  if (projector_id != had(param::kProjectorId, projector_id)) TakeLensOfModel(projector, false);

  // Resolved after the lens was taken, so that the spec is the one for the new model.
  const ResolvedModel model = projector.Model();
  ApplyRule(data, [&](ProjectorParameters& p) {
    if (IsCustom(p)) return;
    const std::int32_t frame = FrameChoiceOf(p);
    if (frame == kCustomFrameChoice && had(param::kFrameChoice, frame) != frame) {
      FitCustomFrameToBody(p, model.spec.get());
    }
  });
  SettleProjector(projector);
  ApplyAutoName(*projector, false);
  ApplySlideData(projector);
  if (data.GetInt(param::kSource) == 1) ScheduleViewUpdate(projector);
  projector->Send(host::message::kUpdate);
}

void OnEditAsked(Projector projector) {
  EnsureTagSwitchesOfObject(*projector);
  ApplySlideData(projector);
  if (projector->Data().GetInt(param::kSource) == 1) {
    // Passes none rather than this projector, which could be gone when the job runs; the active
    // one is used then.
    host::PostJob([] { OpenConfigurationPanel(nullptr); });
  }
}

}  // namespace halvo
