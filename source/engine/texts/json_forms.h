// How vectors and matrices travel in JSON documents, without any conversion of units or axes.
// A value of another form raises std::runtime_error with the value in its text; a missing key raises the
// error of the JSON library.
#pragma once

#include <array>
#include <nlohmann/json_fwd.hpp>

#include "engine/geometry/matrix4x4.h"
#include "engine/geometry/pose.h"

namespace halvo {

double JsonToNumber(const nlohmann::json& json);
Vector3D JsonToVector(const nlohmann::json& json);      // [x, y, z]
Pose JsonToMatrix(const nlohmann::json& json);          // {"off": ..., "v1": ..., "v2": ..., "v3": ...}
Matrix4x4 JsonToMatrix4x4(const nlohmann::json& json);  // four rows of four

nlohmann::json VectorToJson(const Vector3D& vector);
nlohmann::json MatrixToJson(const Pose& matrix);
nlohmann::json Matrix4x4ToJson(const Matrix4x4& matrix);

// The values of several keys, read one after the other, so that an error names the first key that is wrong.
// Values read in the arguments of a call are read in any order.
template <class Read, class... Keys>
auto InOrder(const Read& read, const nlohmann::json& input, Keys... keys) {
  return std::array{read(input, keys)...};
}

}  // namespace halvo
