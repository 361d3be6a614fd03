/*
 * Checks the errors and numeric limits of vectors and 4x4 matrices: division by zero, lengths too
 * small to normalize, inversion near singularity, and the treatment of the last row when points
 * are transformed.
 */
#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "engine/geometry/matrix4x4.h"

namespace halvo {
namespace {

template <class Call>
std::string ErrorOf(Call call) {
  try {
    call();
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}

// The other entries stay those of the identity, so the determinant equals a.
Matrix4x4 Diagonal(double a) {
  Matrix4x4 matrix;
  matrix.m[0][0] = a;
  return matrix;
}

TEST(Vector3D, RefusesZeroDivisorsAndZeroLengths) {
  EXPECT_EQ((Vector3D{1, 2, 3}.Divide(4)), (Vector3D{0.25, 0.5, 0.75}));
  EXPECT_EQ((Vector3D{3, 0, 4}.Normalized()), (Vector3D{0.6, 0, 0.8}));
  EXPECT_EQ(ErrorOf([] { Vector3D{1, 2, 3}.Divide(-0.0); }), "Vector3D: division by zero");
  // The component is not zero, but its square is too small for a double, and the vector must be
  // refused like a zero one.
  EXPECT_EQ(ErrorOf([] { Vector3D{1e-200, 0, 0}.Normalized(); }), "Vector3D: cannot normalize zero vector");
}

TEST(Matrix4x4, InverseUndoesAFrame) {
  const auto frame = Matrix4x4::FromFrame({1, 2, 3}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0});
  const Matrix4x4 inverse = frame.Inverse();
  EXPECT_EQ(inverse.TransformPoint(frame.TransformPoint({5, 7, 11})), (Vector3D{5, 7, 11}));
  // The origin (1, 2, 3) is measured along the three axes as 2, 3 and 1, then negated.
  EXPECT_EQ(inverse.Translation(), (Vector3D{-2, -3, -1}));
}

TEST(Matrix4x4, SingularityIsJudgedByAnAbsoluteThreshold) {
  const std::string singular = "Matrix4x4: singular matrix, cannot invert";
  EXPECT_EQ(ErrorOf([] { Diagonal(0).Inverse(); }), singular);
  // The limit lies between 5e-13 and 2e-12, whatever the scale of the other entries.
  EXPECT_EQ(ErrorOf([] { Diagonal(5e-13).Inverse(); }), singular);
  EXPECT_DOUBLE_EQ(Diagonal(2e-12).Inverse().m[0][0], 5e11);
}

TEST(Matrix4x4, PointsIgnoreTheLastRow) {
  Matrix4x4 matrix;
  // With this row the fourth coordinate would be 11, and the point must not be divided by it.
  matrix.m[3] = {1, 1, 1, 5};
  EXPECT_EQ(matrix.TransformPoint({1, 2, 3}), (Vector3D{1, 2, 3}));
}

}  // namespace
}  // namespace halvo
