/*
 * Finds how far the lens shift may go and fits a dragged shift into it, before the projector's
 * general limits are applied to the result.
 */
#include "projector/state/lens_shift_drag.h"

#include "projector/state/projector_update.h"
#include "rules/model/lens_shift.h"

namespace halvo {

ShiftDragContext ShiftReachOf(ConstProjector projector) {
  const ProjectorParameters p = ReadParameters(projector->Data());
  // Must outlive the use of spec, which points into it.
  const ResolvedModel model = projector.Model();
  const ProjectorSpec* spec = FoundSpec(p, model.spec.get());
  ShiftEnvelope envelope = ShiftEnvelopeOf(p, spec);
  return {{std::move(envelope.outline), envelope.scale, envelope.aspect},
          StackCellOffsets(StackLayoutOf(p, spec), PositiveWidth(p))};
}

void DragLensShift(Projector projector, const Point2& start, const Point2& wanted) {
  const ShiftDragContext reach = ShiftReachOf(projector);
  // Fitted from the shift at the press, not from the last step, so earlier steps leave no trace.
  const Point2 shift = FitShiftTowardTarget(reach.circle, reach.rig_probes, true, wanted, start);
  projector->Data().Set(param::kShiftH, shift.x);
  projector->Data().Set(param::kShiftV, shift.y);
  EnforceProjectorLimits(projector);
}

}  // namespace halvo
