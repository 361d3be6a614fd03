/*
 * Checks the objects, tags and materials made for the scene against the geometry rules behind
 * them. Meshes, bodies and lenses are judged by where they end up, which means measuring them and
 * applying their local matrix. The casing tests follow a body's sizes through clean-up, naming,
 * material, stored record and texture. Lengths are in centimetres here, while the lens mesh is
 * built in metres, hence the factors of 100.
 */
#include "scene/scene_objects.h"

#include <gtest/gtest.h>

#include "host/bitmap.h"
#include "host/location.h"
#include "host/material.h"
#include "rules/meshes/lens_mesh.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/convert.h"
#include "scene/materials/casing_material.h"
#include "scene/materials/module_materials.h"
#include "small_objects.h"

namespace halvo {
namespace {

using host::Vector;

SpecMesh Triangle() {
  // Polygons have four corners, so a triangle repeats its last index. There is one UV for each of
  // the three points.
  return {{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 1, 2, 2}}, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}};
}

TEST(SceneObjects, MeshesBecomePolygonObjects) {
  SpecMesh mesh = Triangle();
  const auto textured = PolygonObjectFromMesh(mesh);
  EXPECT_EQ(textured->Bounds().half_size, Vector(0.5, 0.5, 0));
  const auto* uvw = dynamic_cast<host::UvwTag*>(textured->FindTag(host::type::kUvwTag));
  ASSERT_TRUE(uvw);
  // The fourth corner repeats the third and so has the UV of point 2.
  EXPECT_EQ(uvw->Corners().at(0)[3], Vector(0, 1, 0));

  // With fewer UVs than points the object comes without a tag, and without polygons there is no
  // object.
  mesh.uvs.pop_back();
  EXPECT_FALSE(PolygonObjectFromMesh(mesh)->FirstTag());
  mesh.polygons.clear();
  EXPECT_FALSE(PolygonObjectFromMesh(mesh));
}

// A body's front is at its position, and the body lies behind it along +z.
TEST(SceneObjects, CasingAndCubeFillTheSameSpace) {
  for (const auto& body :
       {MakeCasingObject({80, 40, 110}, {1, 2, 3}), MakeBodyCube({80, 40, 110}, {1, 2, 3})}) {
    // These bodies are in no document that would evaluate them, so their caches are built by hand
    // before measuring.
    body->BuildCaches(nullptr);
    const host::BoundingBox box = body->Bounds();
    // The centre lies half the depth behind the front: 3 + 110 / 2 = 58.
    EXPECT_LT((body->Local() * box.centre - Vector(1, 2, 58)).Length(), 1e-9);
    EXPECT_LT((box.half_size - Vector(40, 20, 55)).Length(), 1e-9);
  }
  EXPECT_FALSE(MakeCasingObject({0, 40, 110}, {}));
}

// What the generator builds has to leave the light where the placement says.
TEST(SceneObjects, ALensLeavesTheFrontOfItsBody) {
  EXPECT_FALSE(MakeLensObject({}, {}, {}));  // its generator isn't there
  // Keeps the generators registered until the test ends, so the check above has to come before it.
  const SmallObjects registered;
  for (std::int32_t type : {lens_type::kStraight, lens_type::kBent90, lens_type::kBent180}) {
    const CasingPresetCm shape{.lens_offset_x = 7, .type = type, .rotation_deg = 30};
    const CasingLensPlacement placement = LensPlacementCm(shape);
    const Vector3D position{1, 2, 3};
    const auto lens = MakeLensObject(shape, placement, position);

    const host::Container& data = lens->Data();
    // Rebuilds the mesh from what the object has stored, so a length written in the wrong unit or
    // under the wrong id would move the exit.
    const LensMeshResult built = BuildLensMesh({.type = data.GetInt(lens_param::kType),
                                                .diameter = data.GetReal(lens_param::kDiameter) / 100,
                                                .l1 = data.GetReal(lens_param::kL1) / 100,
                                                .l2 = data.GetReal(lens_param::kL2) / 100,
                                                .l3 = data.GetReal(lens_param::kL3) / 100},
                                               8, 1);
    // The mesh's z axis runs against the scene's, so z changes its sign.
    const auto in_scene = [](const Vector3D& v) { return Vector(v.x, v.y, -v.z); };
    const Vector exit = lens->Local() * in_scene(built.lens_exit * 100);
    EXPECT_LT((exit - ToHost(position + placement.lens_exit)).Length(), 1e-9) << type;
    // A direction is only turned; applying the whole matrix would add the lens's position to it.
    EXPECT_LT((lens->Local().Turn(in_scene(built.proj_dir)) - ToHost(placement.lens_dir)).Length(), 1e-9)
        << type;
  }
}

TEST(Casing, AcceptedLengthsComeBackBitForBit) {
  CasingPresetCm shape{.width = 80.1, .height = 40.7, .depth = 33.3, .diameter = 10.1, .l1 = 5.7};
  const CasingPresetCm given = shape;
  SanitizeLensParamsCm(shape);
  // Exact equality is meant: a detour through metres and back could change the last bits of 80.1
  // or 5.7.
  EXPECT_EQ(shape, given);
  shape.diameter = 500;
  shape.l3 = -1;
  SanitizeLensParamsCm(shape);
  // The diameter is cut to the body's height of 40.7, and the negative length is raised to 0.1.
  EXPECT_DOUBLE_EQ(shape.diameter, 40.7);
  EXPECT_DOUBLE_EQ(shape.l3, 0.1);
}

TEST(Casing, NamesTellWhatTheTextureShows) {
  CasingTextureParams params{.width = 80.04, .lens_x = -1.25, .colour = {1, 0.5, 0}};
  // Sizes are rounded to one decimal, so 80.04 becomes 80.0. The channel 0.5 * 255 = 127.5 rounds
  // to 128, which is 80 in hex.
  EXPECT_EQ(CustomCasingName(params), "Custom Casing 80.0x40.0x110.0 lens 10.0 at -1.2,0.0 #FF8000");
  params.branded = false;
  // 0.9995 * 255 is about 254.9 and rounds to 255, so this counts as white and the name gets no
  // colour code.
  params.colour = {0.9995, 1, 1};
  EXPECT_EQ(CustomCasingName(params), "Custom Casing 80.0x40.0x110.0 lens 10.0 at -1.2,0.0 unbranded");
  // Channels are limited to 0..1 first, so -3 gives 00 and 7 gives FF.
  EXPECT_EQ(ColourHexSuffix("Steel", {0, -3, 7}), "Steel #0000FF");
}

TEST(Casing, EqualCasingsShareAMaterial) {
  host::Document document;
  const CasingTextureParams params;
  host::Material* material = MakeCasingMaterial(&document, params);
  ASSERT_TRUE(material);
  EXPECT_EQ(material->Data().GetInt(kMaterialMark), material_mark::kBody);
  // The second call finds the first material in the document and returns it, so the count stays at
  // one.
  EXPECT_EQ(MakeCasingMaterial(&document, params), material);
  EXPECT_EQ(document.MaterialCount(), 1u);
  EXPECT_FALSE(MakeCasingMaterial(nullptr, params));

  auto body = host::NewObject(host::type::kCube);
  const host::TextureTag* first = AddMaterialTag(*body, *material);
  const host::TextureTag* glass = AddMaterialTag(*body, *material, "Glass", first);
  EXPECT_EQ(first->Next(), glass);
  // Moving the owner leaves the tags where they are in memory, so both tag pointers stay valid.
  document.InsertObject(std::move(body));
  EXPECT_EQ(glass->GetMaterial(), material);
}

TEST(Casing, ItsStoredRecordNeedsASize) {
  host::Container projector;
  const CasingTextureParams record{.lens_x = 4, .colour = {0.5, 0, 1}};
  StoreBodyRecord(projector, record);
  EXPECT_EQ(ReadStoredBodyRecord(projector), record);
  // A single side of zero makes the whole record unreadable, even with the other entries in place.
  projector.Set(param::kCasingBody, Vector(80, 0, 110));
  EXPECT_FALSE(ReadStoredBodyRecord(projector));
}

TEST(Casing, TheTextureIsWrittenAsAPicture) {
  // A disk in memory keeps the picture off the real file system.
  const auto disk = std::get<0>(host::RamDisk::Create(std::nullopt));
  const host::Location file = disk->Root() / "casing.png";
  const CasingPresetCm shape;
  ASSERT_TRUE(MakeCasingTextureBitmap(file, shape, LensPlacementCm(shape)));
  const auto picture = host::Bitmap::Load(file);
  // The longer side is fixed at 2048, whatever the body's proportions.
  EXPECT_EQ(std::max(picture->Width(), picture->Height()), 2048);
  EXPECT_FALSE(MakeCasingTextureBitmap(file, {.width = 0}, {}));
}

}  // namespace
}  // namespace halvo
