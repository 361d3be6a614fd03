// The pixels of a projector's picture, without quad pixel drive.
#pragma once

#include <algorithm>

#include "rules/projector/optics_input.h"

namespace halvo {

struct PictureMatrix {
  std::int32_t h = 1920;
  std::int32_t v = 1080;

  double Aspect() const { return static_cast<double>(v) / h; }
};

// 1920 x 1080 while the record of a catalogue model is missing.
inline PictureMatrix PictureMatrixOf(const ProjectorParameters& p, const ProjectorSpec* spec) {
  if (IsCustom(p)) return {std::max(p.matrix_h, 1), std::max(p.matrix_v, 1)};
  const ProjectorSpec* found = FoundSpec(p, spec);
  return found ? PictureMatrix{std::max(found->matrix_h, 1), std::max(found->matrix_v, 1)} : PictureMatrix();
}

}  // namespace halvo
