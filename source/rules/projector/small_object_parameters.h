// Parameters of the module's small generators. Lengths are in centimetres.
#pragma once

#include <cstdint>

namespace halvo {

namespace lens_param {
constexpr std::int32_t kType = 1000;  // lens_type::*
constexpr std::int32_t kDiameter = 1001;
constexpr std::int32_t kL1 = 1002;
constexpr std::int32_t kL2 = 1003;
constexpr std::int32_t kL3 = 1004;
constexpr std::int32_t kSegments = 1005;
constexpr std::int32_t kBendSegments = 1006;
}  // namespace lens_param

namespace frame_param {
constexpr std::int32_t kWidth = 2000;
constexpr std::int32_t kHeight = 2001;
constexpr std::int32_t kDepth = 2002;
constexpr std::int32_t kTube = 2003;
}  // namespace frame_param

namespace box_param {
constexpr std::int32_t kWidth = 2000;  // of the slide
constexpr std::int32_t kHeight = 2001;
constexpr std::int32_t kDepth = 2002;
constexpr std::int32_t kOffsetH = 2003;  // to the right
constexpr std::int32_t kOffsetV = 2004;  // upwards
constexpr std::int32_t kShowSlide = 2005;
// Four vectors in the axes of the box (see open_box_mesh.h). Absent in a box without a collar.
constexpr std::int32_t kFirstCorner = 2010;
constexpr std::int32_t kCollarScale = 2014;
}  // namespace box_param

// "Projector Builder".
namespace builder_param {
constexpr std::int32_t kProjectorName = 3001;
constexpr std::int32_t kWidth = 3002;
constexpr std::int32_t kHeight = 3003;
constexpr std::int32_t kDepth = 3004;
constexpr std::int32_t kLensOffsetX = 3005;
constexpr std::int32_t kLensOffsetY = 3006;
constexpr std::int32_t kSaveProjector = 3007;  // button
constexpr std::int32_t kProjectorSaved = 3008;
constexpr std::int32_t kLensName = 3101;
constexpr std::int32_t kLensType = 3102;
constexpr std::int32_t kDiameter = 3103;
constexpr std::int32_t kL1 = 3104;
constexpr std::int32_t kL2 = 3105;
constexpr std::int32_t kL3 = 3106;
constexpr std::int32_t kRotation = 3107;  // radians
constexpr std::int32_t kSaveLens = 3108;  // button
constexpr std::int32_t kLensSaved = 3109;
constexpr std::int32_t kSaveFolder = 3210;
}  // namespace builder_param

}  // namespace halvo
