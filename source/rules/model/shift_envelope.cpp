/*
 * Turns a projector's image circle into a closed outline with its edges; fewer than three points
 * give an empty envelope with scale 0.
 */
#include "rules/model/shift_envelope.h"

namespace halvo {

ShiftEnvelope ShiftEnvelopeOf(const ProjectorParameters& p, const ProjectorSpec* spec) {
  ImageCircle circle = ImageCircleOfNode(p, spec);
  ShiftEnvelope envelope;
  if (circle.polygon.size() < 3) return envelope;
  envelope.outline = std::move(circle.polygon);
  envelope.scale = 1;
  envelope.aspect = circle.aspect;
  const auto count = static_cast<std::int32_t>(envelope.outline.size());
  // The modulo closes the outline: four points give 0-1, 1-2, 2-3 and 3-0.
  for (std::int32_t i = 0; i < count; ++i) envelope.edges.emplace_back(i, (i + 1) % count);
  return envelope;
}

}  // namespace halvo
