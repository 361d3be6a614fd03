/*
 * Checks the conversions between angles and rotation matrices, and the inverse of a matrix. Angles
 * are in radians, in the order heading, pitch, bank, and v1, v2 and v3 are the images of the X, Y
 * and Z axes.
 */
#include "host/math.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

namespace host {
namespace {

constexpr double kPi = std::numbers::pi;

// Compares with a tolerance because the sine and cosine of multiples of kPi miss 0 by about 1e-16.
void ExpectNear(const Vector& actual, const Vector& expected) {
  EXPECT_NEAR(actual.x, expected.x, 1e-12);
  EXPECT_NEAR(actual.y, expected.y, 1e-12);
  EXPECT_NEAR(actual.z, expected.z, 1e-12);
}

TEST(Rotation, TurnsTheWayTheHostDoes) {
  struct Case {
    const char* what;
    Vector hpb, v1, v2, v3;
  };
  const Case cases[] = {
      {"heading turns towards -X", {kPi / 2, 0, 0}, {0, 0, 1}, {0, 1, 0}, {-1, 0, 0}},
      {"pitch looks up", {0, kPi / 2, 0}, {1, 0, 0}, {0, 0, -1}, {0, 1, 0}},
      {"bank lowers the X axis", {0, 0, kPi / 2}, {0, -1, 0}, {1, 0, 0}, {0, 0, 1}},
      {"half a turn of pitch", {0, kPi, 0}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    const Matrix matrix = RotationFromHpb(c.hpb);
    ExpectNear(matrix.v1, c.v1);
    ExpectNear(matrix.v2, c.v2);
    ExpectNear(matrix.v3, c.v3);
  }
}

TEST(Rotation, AnglesOfAMatrixMakeTheSameMatrix) {
  for (double heading = -3; heading <= 3; heading += 0.75) {
    // At a pitch of ±kPi / 2 heading and bank turn about the same axis, so many pairs of angles
    // give one matrix. That is why the matrices are compared and not the angles.
    for (double pitch : {-kPi / 2, -1.2, 0.0, 0.7, kPi / 2}) {
      for (double bank = -3; bank <= 3; bank += 1.5) {
        const Matrix matrix = RotationFromHpb({heading, pitch, bank});
        const Matrix again = RotationFromHpb(HpbFromRotation(matrix));
        ExpectNear(again.v1, matrix.v1);
        ExpectNear(again.v2, matrix.v2);
        ExpectNear(again.v3, matrix.v3);
      }
    }
  }
}

TEST(Rotation, NoTurnHasNoNegativeZero) {
  const Vector hpb = HpbFromRotation({});
  // -0.0 == 0.0 holds, so only the sign bit can show the difference.
  for (double angle : {hpb.x, hpb.y, hpb.z}) EXPECT_FALSE(std::signbit(angle));
}

TEST(Matrix, InverseLeadsBack) {
  Matrix matrix = RotationFromHpb({0.3, -0.8, 1.1});
  matrix.off = {12, -7, 300};
  // The stretched axis makes the transpose differ from the inverse, so transposing wouldn't pass.
  matrix.v2 = matrix.v2 * 3;
  ExpectNear(matrix.Inverse() * (matrix * Vector(1, 2, 3)), {1, 2, 3});
  // With v1 equal to v2 the determinant is 0 and no inverse exists; the answer is then a default
  // matrix.
  EXPECT_EQ((Matrix{{}, {1, 0, 0}, {1, 0, 0}, {0, 0, 1}}.Inverse()), Matrix());
}

}  // namespace
}  // namespace host
