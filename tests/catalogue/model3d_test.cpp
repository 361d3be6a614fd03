/*
 * Checks the parser that turns the JSON text of a 3D model into points, faces, materials and named
 * nodes. All meshes of a text are merged into one list of vertices, so much here is about shifting
 * indices and keeping the parallel lists of materials and uvs in step. Broken parts are dropped or
 * filled up one by one; only a text without anything usable gives no model.
 */
#include "projectordatabase/models/model3d_json.h"

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "projectordatabase/models/json_values.h"

namespace quern {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

ParsedModel3D Parse(const std::string& text) {
  const auto model = ParseModel3DText(text);
  EXPECT_NE(model, nullptr) << text;
  // On a failure the test goes on with an empty model instead of following a null pointer.
  return model ? *model : ParsedModel3D{};
}

TEST(JsonToDouble, TakesNumbersInAnyGuise) {
  const auto read = [](const char* text) {
    const auto value = nlohmann::json::parse(text);
    return JsonToDouble(&value, 5);
  };
  EXPECT_EQ(JsonToDouble(nullptr, 5), 5);
  // The fallback of 5 is used only for a missing value and for null. A text gives the number it
  // begins with, so "1,5" stops at the comma and "a" gives 0; lists and objects give 0 as well.
  const struct {
    const char* text;
    double value;
  } cases[] = {
      {"null", 5},        {"-3", -3},   {"1.5", 1.5},   {"18446744073709551615", 18446744073709551615.0},
      {"\" 12abc\"", 12}, {"\"a\"", 0}, {"\"1,5\"", 1}, {"true", 1},
      {"[7]", 0},         {"{}", 0}};
  for (const auto& c : cases) EXPECT_EQ(read(c.text), c.value) << c.text;
}

TEST(Model3DText, NothingUsableGivesNoModel) {
  // The last text names the procedural format but no kind of preset, and its mesh is not used
  // instead.
  for (const char* text : {"", "{", "[]", "{}", "3", R"({"meshes":[{"vertices":[]}]})",
                           R"({"format":"halvo.procedural3d","meshes":[{"vertices":[[0,0,0]]}]})"}) {
    EXPECT_EQ(ParseModel3DText(text), nullptr) << text;
  }
}

TEST(Model3DText, APresetIsAModelWithoutMesh) {
  const auto model = Parse(
      R"({"format":"halvo.procedural3d","kind":"lens","lens":{"l1":0.3},"meshes":[{"vertices":[[1]]}]})");
  EXPECT_TRUE(model.procedural);
  EXPECT_EQ(model.preset.lens.l1, 0.3);
  EXPECT_THAT(model.vertices, IsEmpty());
}

TEST(Model3DText, MeshesAreScaledAndPlaced) {
  // The sign of the scale is dropped, and the position (1, 2, 3) shifts by (-3, 2, 1). So [1,1,1]
  // becomes 2 - 3, 1 + 2 and 1 + 1, that is (-1, 3, 2). Missing coordinates are 0, and the 7,
  // which is no list, becomes a point at the mesh's position.
  const auto model = Parse(R"({"meshes":[
    {"transform":{"scale":{"x":-2},"position":{"x":1,"y":2,"z":3}},"vertices":[[1,1,1],[5],7]},
    {"vertices":[["1.5",true,null]]}]})");
  EXPECT_THAT(model.vertices, ElementsAre(ModelPoint{-1, 3, 2}, ModelPoint{7, 2, 1}, ModelPoint{-3, 2, 1},
                                          ModelPoint{1.5, 1, 0}));
}

TEST(Model3DText, FacesCountFromTheirMesh) {
  // Two meshes have vertices, six in all, and the last one's faces are shifted by 3. The limit is
  // the total: corner 4 in the first mesh is kept, 7 drops the face. A bad fourth corner only
  // turns the face into a triangle with -1. A mesh without vertices adds no faces, and -1 in the
  // last mesh becomes 2.
  const auto model = Parse(R"({"meshes":[
    {"vertices":[[0],[1],[2]],"faces":[[0,1,2],[0,1,7],[0,1,4],[0,1,2,null],[0,1,2,99],[0,1,2,5]]},
    {"faces":[[0,1,2]]},
    {"vertices":[[3],[4],[5]],"faces":[[0,1,2],[-1,0,1],[2147483647,1,2],[0,1,2,2147483647],["x",1e99,2]]}]})");
  EXPECT_THAT(model.faces, ElementsAre(ModelFace{0, 1, 2, -1}, ModelFace{0, 1, 4, -1}, ModelFace{0, 1, 2, -1},
                                       ModelFace{0, 1, 2, -1}, ModelFace{0, 1, 2, 5}, ModelFace{3, 4, 5, -1},
                                       ModelFace{2, 3, 4, -1}, ModelFace{3, 4, 5, -1}));
  // Without any materials the list stays empty instead of holding -1 for each face.
  EXPECT_THAT(model.face_materials, IsEmpty());
}

TEST(Model3DText, EveryFaceHasAMaterialOrNone) {
  // The dropped face keeps its place in the list of materials.
  const auto model = Parse(R"({"meshes":[
    {"vertices":[[0],[1],[2]],"faces":[[0,1,2]]},
    {"vertices":[[0],[1],[2]],"faces":[[0,1,9],[0,1,2],[0,1,2]],"face_materials":[4,5]},
    {"vertices":[[0],[1],[2]],"faces":[[0,1,2]]}]})");
  // The third face of the middle mesh has no entry left and gets -1, as do the faces of the meshes
  // without a list.
  EXPECT_THAT(model.face_materials, ElementsAre(-1, 5, -1, -1));
}

TEST(Model3DText, UvsMustMatchTheVertices) {
  // Three uvs meet two vertices, so the surplus one is cut off. Below, one uv for two vertices is
  // too few, and all are discarded.
  EXPECT_THAT(Parse(R"({"meshes":[{"uvs":[[0,1]]},{"vertices":[[0],[1]],"uvs":[[2],[3,4]]}]})").uvs,
              ElementsAre(ModelUv{0, 1}, ModelUv{2, 0}));
  const auto model = ParseModel3DText(R"({"meshes":[{"vertices":[[0]],"uvs":[[2,1]]},{"vertices":[[0]]}]})");
  ASSERT_NE(model, nullptr);
  EXPECT_THAT(model->uvs, IsEmpty());
  EXPECT_EQ(model->uvs.capacity(), 0u);  // models stay in memory as long as the catalogue
}

TEST(Model3DText, MaterialsAreNamedByIndex) {
  // A later name for the same index replaces the earlier one, and the unused index 0 is an empty
  // name. The other entries are skipped without lengthening the list.
  const auto model = Parse(R"({"meshes":[{"vertices":[[0]]}],"materials":[
    {"index":1,"name":"Body"},{"index":2,"name":"LensOn"},{"index":1,"name":"LensOff"},
    {"index":4096,"name":"x"},{"index":-1,"name":"x"},{"name":"x"},{"index":3,"name":4},"x"]})");
  EXPECT_THAT(model.material_names, ElementsAre("", "LensOff", "LensOn"));
}

TEST(Model3DText, TheFirstNodeOfARoleCounts) {
  // Both direction names fill the same point, so the second is ignored. The first BoxOrigin wins
  // too, although it has no position and counts as lying at the origin. Unlike a mesh's position,
  // a node's keeps its axes.
  const auto model = Parse(R"({"nodes":[{"name":"BoxOrigin"},7,
    {"name":"Direction_Projection","transform":{"position":{"x":1,"z":3}}},
    {"name":"Dir","transform":{"position":{"x":9}}},{"name":"BoxOrigin","transform":{"position":{"x":9}}}]})");
  EXPECT_TRUE(model.box_origin.found);
  EXPECT_EQ(model.box_origin.position, ModelPoint{});
  EXPECT_TRUE(model.direction_point.found);
  EXPECT_EQ(model.direction_point.position, (ModelPoint{1, 0, 3}));
}

}  // namespace
}  // namespace quern
