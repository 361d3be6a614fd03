/*
 * Checks how vectors, poses and 4x4 matrices are read from JSON and written back. Bad input must
 * raise an error that quotes the smallest value at fault, and good input must survive the round
 * trip unchanged.
 */
#include "engine/texts/json_forms.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <string>

namespace halvo {
namespace {

using nlohmann::json;

// Returns the message of the exception, or an empty string if reading succeeds.
template <class Read>
std::string ErrorOf(Read read, const char* text) {
  try {
    read(json::parse(text));
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}

TEST(JsonForms, ErrorsShowTheValueThatIsWrong) {
  EXPECT_EQ(ErrorOf(JsonToVector, "[1, 2]"), "[x, y, z] expected, got [1,2]");
  EXPECT_EQ(ErrorOf(JsonToVector, R"({"x": 1})"), R"([x, y, z] expected, got {"x":1})");
  // The error quotes the element, not the whole array, and leaves the accented letter unescaped.
  EXPECT_EQ(ErrorOf(JsonToVector, R"([1, "é", 3])"), R"(number expected, got "é")");
  EXPECT_EQ(ErrorOf(JsonToVector, "[true, 0, 0]"), "number expected, got true");
  EXPECT_EQ(ErrorOf(JsonToMatrix, "[1]"), "{off, v1, v2, v3} expected, got [1]");
  EXPECT_EQ(ErrorOf(JsonToMatrix4x4, "[[1,0,0,0],[0,1,0,0],[0,0,1,0],[0,0,1]]"),
            "4 rows of 4 expected, got [[1,0,0,0],[0,1,0,0],[0,0,1,0],[0,0,1]]");
  // A missing key is reported by the JSON library itself, so the check looks for its error number
  // and the key instead of the full wording.
  const std::string missing = ErrorOf(JsonToMatrix, R"({"off": [0,0,0], "v1": [1,0,0], "v2": [0,1,0]})");
  EXPECT_NE(missing.find("403"), std::string::npos) << missing;
  EXPECT_NE(missing.find("v3"), std::string::npos) << missing;
}

TEST(JsonForms, EveryKindOfNumberReads) {
  // The last number is 2^64 - 1, too large for a signed integer; as a double it rounds to 2^64.
  EXPECT_EQ(JsonToVector(json::parse("[-1, 2.5, 18446744073709551615]")), (Vector3D{-1, 2.5, 0x1p64}));
}

TEST(JsonForms, ValuesComeBackAsTheyWere) {
  const Pose pose{{1, 2, 3}, {0, 0.1, 0}, {4, 5, 6}, {7, 8, 9}};
  EXPECT_EQ(MatrixToJson(pose).dump(),
            R"({"off":[1.0,2.0,3.0],"v1":[0.0,0.1,0.0],"v2":[4.0,5.0,6.0],"v3":[7.0,8.0,9.0]})");
  EXPECT_EQ(JsonToMatrix(MatrixToJson(pose)), pose);

  // A new matrix is the identity. The two unequal entries off the diagonal would reveal swapped
  // rows and columns.
  Matrix4x4 matrix;
  matrix.m[0][3] = 2;
  matrix.m[3][0] = 5;
  EXPECT_EQ(Matrix4x4ToJson(matrix).dump(),
            "[[1.0,0.0,0.0,2.0],[0.0,1.0,0.0,0.0],[0.0,0.0,1.0,0.0],[5.0,0.0,0.0,1.0]]");
  EXPECT_EQ(JsonToMatrix4x4(Matrix4x4ToJson(matrix)), matrix);
}

}  // namespace
}  // namespace halvo
