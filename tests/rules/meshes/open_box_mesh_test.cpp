/*
 * Checks the mesh of an open box around a slide, and of the collar that joins the slide straight
 * to the beam when cone corners are given. The result holds the mesh, the index of the face that
 * carries the picture, or -1, and whether a collar was built. The tests address vertices and faces
 * by index, so a change in the order of building breaks them even if the shape stays the same.
 */
#include "rules/meshes/open_box_mesh.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

OpenBoxParams Slide(double depth) {
  return {.width = 100, .height = 100, .depth = depth};
}

// A beam that opens wider than the slide.
OpenBoxParams Funnel() {
  OpenBoxParams params = Slide(100);
  params.collar = true;
  // The corners lie 10 ahead and 8 to the side, so at the slide's depth of 100 the beam reaches
  // 80, while the slide reaches 50.
  params.cone_corners = {{{10, -8, -8}, {10, 8, -8}, {10, 8, 8}, {10, -8, 8}}};
  return params;
}

TEST(BuildOpenBoxMesh, AShallowBoxOpensOnTheSlide) {
  const OpenBoxMeshResult box = BuildOpenBoxMesh(Slide(100));
  EXPECT_EQ(box.mesh.vertices.size(), 16u);
  EXPECT_EQ(box.mesh.faces.size(), 10u);
  // The slide is the last face, so leaving it out does not renumber the others.
  EXPECT_EQ(box.slide_face, 9);
  EXPECT_FALSE(box.collar);
  // The host sees z negated: the slide lies at its -100, with the picture's left at its +x.
  EXPECT_EQ(box.mesh.vertices[12], (quern::ModelPoint{50, -50, 100}));
  // Picture coordinates run downwards: the corner at y = -50 has v = 1, and the opposite corner
  // has (1, 0).
  EXPECT_EQ(box.mesh.uvs[12], (quern::ModelUv{0, 1}));
  EXPECT_EQ(box.mesh.uvs[14], (quern::ModelUv{1, 0}));
}

TEST(BuildOpenBoxMesh, ADeepBoxHasATunnelAlongTheBeam) {
  const OpenBoxMeshResult box = BuildOpenBoxMesh(Slide(400));
  EXPECT_EQ(box.mesh.vertices.size(), 20u);
  EXPECT_EQ(box.mesh.faces.size(), 14u);
  // The tunnel adds four vertices and four faces. It starts at depth 100, where the beam to a
  // slide at 400 is a quarter as wide: 50 * 100 / 400 = 12.5.
  EXPECT_EQ(box.mesh.vertices[8], (quern::ModelPoint{12.5, -12.5, 100}));
  EXPECT_EQ(box.mesh.vertices[12], (quern::ModelPoint{50, -50, 400}));
}

TEST(BuildOpenBoxMesh, TheBoxWidensForAShiftedSlide) {
  OpenBoxParams params = Slide(100);
  params.offset_right = 50;
  const OpenBoxMeshResult box = BuildOpenBoxMesh(params);
  // The slide's right edge is at 50 + 50 = 100, which the host sees at -100. The outer wall stands
  // 30 beyond it.
  EXPECT_EQ(box.mesh.vertices[1][0], -130);
  EXPECT_EQ(box.mesh.vertices[9][0], -100);
}

TEST(BuildOpenBoxMesh, WithoutASlideThereIsNothingToMapAPictureOn) {
  OpenBoxParams params = Slide(100);
  params.show_slide = false;
  const OpenBoxMeshResult box = BuildOpenBoxMesh(params);
  EXPECT_EQ(box.mesh.faces.size(), 9u);
  EXPECT_EQ(box.slide_face, -1);
  EXPECT_TRUE(box.mesh.uvs.empty());
}

TEST(BuildOpenBoxMesh, UnusableSizesGiveNothing) {
  EXPECT_TRUE(BuildOpenBoxMesh(Slide(0)).mesh.faces.empty());
  EXPECT_EQ(BuildOpenBoxMesh(Slide(-1)).slide_face, -1);
}

TEST(BuildOpenBoxMesh, ACollarJoinsTheSlideToTheBeamWithoutGaps) {
  const OpenBoxMeshResult collar = BuildOpenBoxMesh(Funnel());
  EXPECT_TRUE(collar.collar);
  EXPECT_EQ(collar.mesh.vertices.size(), 12u);
  ASSERT_EQ(collar.mesh.faces.size(), 9u);
  EXPECT_EQ(collar.slide_face, 8);

  // Each corner pair of one end is joined by exactly one triangle.
  int edges_of_end[2] = {};
  for (int i = 0; i < 8; ++i) {
    const quern::ModelFace& face = collar.mesh.faces[i];
    EXPECT_EQ(face[3], -1);
    // The first four vertices belong to the slide. A triangle with two corners there lies along an
    // edge of the slide, and one with a single corner there lies along an edge of the beam's end.
    const int at_slide = (face[0] < 4) + (face[1] < 4) + (face[2] < 4);
    ASSERT_TRUE(at_slide == 1 || at_slide == 2);
    ++edges_of_end[at_slide - 1];

    const Vector3D a = ToVector(collar.mesh.vertices[face[0]]);
    const Vector3D b = ToVector(collar.mesh.vertices[face[1]]);
    const Vector3D c = ToVector(collar.mesh.vertices[face[2]]);
    // With the lens at the origin, this product is positive when the normal points away from it;
    // swapping two corners of a face would turn the sign.
    EXPECT_GT(Dot(a, Cross(b - a, c - a)), 0);  // it faces away from the lens
  }
  EXPECT_EQ(edges_of_end[0], 4);
  EXPECT_EQ(edges_of_end[1], 4);
}

TEST(BuildOpenBoxMesh, AnImpossibleBeamStillGivesACollar) {
  OpenBoxParams backwards = Funnel();
  // A corner behind the lens cannot be joined to the slide, yet the result still counts as a
  // collar, with four faces before the slide.
  backwards.cone_corners[0] = {-10, -8, -8};
  const OpenBoxMeshResult collar = BuildOpenBoxMesh(backwards);
  EXPECT_TRUE(collar.collar);
  EXPECT_EQ(collar.mesh.faces.size(), 5u);
  EXPECT_EQ(collar.slide_face, 4);

  OpenBoxParams incomplete = Funnel();
  // A corner left at zero counts as not given, so the ordinary box with its 10 faces is built
  // instead.
  incomplete.cone_corners[3] = {};
  EXPECT_FALSE(BuildOpenBoxMesh(incomplete).collar);
  EXPECT_EQ(BuildOpenBoxMesh(incomplete).mesh.faces.size(), 10u);
}

TEST(BuildOpenBoxMesh, TheScaleOfTheCollarStaysAboveZero) {
  OpenBoxParams params = Funnel();
  params.collar_scale = 0;
  // A scale of 0 is raised to 0.001, which takes the slide's corner (50, -50, 100) to these
  // values.
  EXPECT_EQ(BuildOpenBoxMesh(params).mesh.vertices[0], (quern::ModelPoint{0.05, -0.05, 0.1}));
}

}  // namespace
}  // namespace halvo
