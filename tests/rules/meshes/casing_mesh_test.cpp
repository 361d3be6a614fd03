/*
 * Checks how the six faces of a casing are laid out in one texture and that the box uses that
 * layout. Sizes go in as metres, the atlas is in centimetres, and the mesh's texture coordinates
 * are fractions of the atlas.
 */
#include "rules/meshes/casing_mesh.h"

#include <gtest/gtest.h>

#include <limits>

namespace halvo {
namespace {

TEST(CasingAtlas, LaysTheFacesOutTwoCentimetresApart) {
  const CasingAtlas atlas({0.8, 0.4, 1.1});
  // The width is 2 + 80 + 2 + 110 + 2 = 196, front and side next to each other; the height is 2 +
  // 40 + 2 + 40 + 2 + 110 + 2 = 198.
  EXPECT_DOUBLE_EQ(atlas.width, 196);
  EXPECT_DOUBLE_EQ(atlas.height, 198);
  EXPECT_DOUBLE_EQ(atlas.front.x1, 82);
  EXPECT_DOUBLE_EQ(atlas.front.y1, 42);
  EXPECT_DOUBLE_EQ(atlas.right.x1, atlas.width - 2);
  EXPECT_DOUBLE_EQ(atlas.bottom.x0, 84);
  EXPECT_DOUBLE_EQ(atlas.bottom.y0, 86);
  EXPECT_DOUBLE_EQ(atlas.bottom.y1, atlas.height - 2);

  const CasingAtlas wide({1.2, 0.4, 1.1});
  // Two faces of 120 side by side need 2 + 120 + 2 + 120 + 2 = 246, more than the 236 of front and
  // side, and the wider row decides.
  EXPECT_DOUBLE_EQ(wide.width, 246);
  EXPECT_DOUBLE_EQ(wide.bottom.x1, wide.width - 2);
}

TEST(BuildCasingMesh, EveryFaceLooksOutwardsAndShowsItsPartUpright) {
  const MeshData box = BuildCasingMesh({0.8, 0.4, 1.1});
  ASSERT_EQ(box.vertices.size(), 24u);
  ASSERT_EQ(box.uvs.size(), 24u);
  ASSERT_EQ(box.faces.size(), 6u);

  const Vector3D normals[] = {{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}};
  for (int face = 0; face < 6; ++face) {
    SCOPED_TRACE(face);
    const int first = 4 * face;
    EXPECT_EQ(box.faces[face], (quern::ModelFace{first, first + 1, first + 2, first + 3}));
    // Each face has four points of its own: top left, bottom left, bottom right, top right. Down
    // times across therefore points outwards.
    const Vector3D top_left = ToVector(box.vertices[first]);
    const Vector3D down = ToVector(box.vertices[first + 1]) - top_left;
    const Vector3D across = ToVector(box.vertices[first + 3]) - top_left;
    EXPECT_EQ(Cross(down, across).Normalized(), normals[face]);
    // The texture isn't stretched: a centimetre is a unit of the atlas.
    EXPECT_NEAR((box.uvs[first + 3][0] - box.uvs[first][0]) * 196, across.Length() * 100, 1e-10);
    EXPECT_NEAR((box.uvs[first + 1][1] - box.uvs[first][1]) * 198, down.Length() * 100, 1e-10);
    // Top and bottom have no height to go by; their pictures begin at the back edge, z = -1.1.
    const bool upright = face < 4 ? down.y < 0 : top_left.z == -1.1;
    EXPECT_TRUE(upright);
  }
}

TEST(BuildCasingMesh, UnusableSizesGiveNothing) {
  for (const double size :
       {0.0, -1.0, std::numeric_limits<double>::infinity(), std::numeric_limits<double>::quiet_NaN()}) {
    EXPECT_TRUE(BuildCasingMesh({0.8, size, 1.1}).vertices.empty());
  }
}

}  // namespace
}  // namespace halvo
