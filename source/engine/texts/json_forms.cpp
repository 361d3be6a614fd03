/*
 * Reads and writes numbers, vectors, poses and 4 by 4 matrices as JSON. The readers check the form
 * at each level before they index, and all end in JsonToNumber, so an error shows the smallest
 * wrong part.
 */
#include "engine/texts/json_forms.h"

#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>

namespace halvo {
namespace {

[[noreturn]] void Refuse(const char* expected, const nlohmann::json& json) {
  throw std::runtime_error(std::string(expected) + " expected, got " + json.dump());
}

bool IsArrayOf(std::size_t size, const nlohmann::json& json) {
  return json.is_array() && json.size() == size;
}

}  // namespace

double JsonToNumber(const nlohmann::json& json) {
  // Integers pass as well as fractions; booleans and numbers in quotes do not.
  if (!json.is_number()) Refuse("number", json);
  return json.get<double>();
}

Vector3D JsonToVector(const nlohmann::json& json) {
  if (!IsArrayOf(3, json)) Refuse("[x, y, z]", json);
  // Braces evaluate from left to right, so the first wrong coordinate is the one reported.
  return {JsonToNumber(json[0]), JsonToNumber(json[1]), JsonToNumber(json[2])};
}

Pose JsonToMatrix(const nlohmann::json& json) {
  if (!json.is_object()) Refuse("{off, v1, v2, v3}", json);
  return {JsonToVector(json.at("off")), JsonToVector(json.at("v1")), JsonToVector(json.at("v2")),
          JsonToVector(json.at("v3"))};
}

Matrix4x4 JsonToMatrix4x4(const nlohmann::json& json) {
  constexpr const char* kForm = "4 rows of 4";
  if (!IsArrayOf(4, json)) Refuse(kForm, json);
  Matrix4x4 matrix;
  for (std::size_t r = 0; r < 4; ++r) {
    // Indexing a constant array past its end is undefined, so each row is measured first.
    if (!IsArrayOf(4, json[r])) Refuse(kForm, json);
    for (std::size_t c = 0; c < 4; ++c) matrix.m[r][c] = JsonToNumber(json[r][c]);
  }
  return matrix;
}

nlohmann::json VectorToJson(const Vector3D& vector) {
  return {vector.x, vector.y, vector.z};
}

nlohmann::json MatrixToJson(const Pose& matrix) {
  // The library makes an object of a list of pairs that begin with strings; a plain list of
  // numbers becomes an array.
  return {{"off", VectorToJson(matrix.off)},
          {"v1", VectorToJson(matrix.v1)},
          {"v2", VectorToJson(matrix.v2)},
          {"v3", VectorToJson(matrix.v3)}};
}

nlohmann::json Matrix4x4ToJson(const Matrix4x4& matrix) {
  return matrix.m;
}

}  // namespace halvo
