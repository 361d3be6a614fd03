/*
 * Follows a request for a projector, lens and frame through an in-memory catalogue into one flat
 * record. The fixture holds the catalogue, the request and an initially new record, and tests
 * alter one of them before resolving. A full resolution also converts meshes, while a refresh
 * fills in the optics and merely notes which meshes exist.
 */
#include "rules/model/spec_resolution.h"

#include <gtest/gtest.h>

#include <memory>

#include "engine/lens/accessory_choice.h"
#include "projectordatabase/catalogue/models.h"

namespace halvo {
namespace {

// Corners are numbered with x running fastest, then y, then z, so a corner's index is x + 2y + 4z.
// The first face therefore walks round the low z side as 0, 1, 3, 2, and the second is a triangle,
// with -1 for its missing corner.
quern::ParsedModel3D Box(quern::ModelPoint low, quern::ModelPoint high) {
  quern::ParsedModel3D model;
  for (const double z : {low[2], high[2]}) {
    for (const double y : {low[1], high[1]}) {
      for (const double x : {low[0], high[0]}) model.vertices.push_back({x, y, z});
    }
  }
  model.faces = {{0, 1, 3, 2}, {4, 5, 7, -1}};
  return model;
}

// One projector with two lenses, the second one its default, a frame that the first lens collides with, and a
// cap.
class SpecResolution : public testing::Test {
 protected:
  SpecResolution() {
    quern::ProjectorRow projector;
    projector.IdProjector = 1;
    projector.MatrixH = 4096;
    projector.MatrixV = 2160;
    // Ratios are rounded to whole numbers: 1.5 is expected as 2 and 0.4 as 0.
    projector.ImageRatioH = 1.5;
    projector.ImageRatioV = 0.4;
    // A zero here makes the record fall back on the ANSI value.
    projector.LumensNormalISO = 0;
    projector.LumensNormalANSI = 3000;
    projector.Model3DName = "body";
    catalogue.Projectors = {projector};
    quern::LensRow zoom;
    zoom.IdLens = 10;
    zoom.Model3DName = "zoom";
    quern::LensRow wide;
    wide.IdLens = 11;
    catalogue.Lenses = {zoom, wide};

    quern::LensRelation to_zoom;
    to_zoom.IdProjector = 1;
    to_zoom.IdLens = 10;
    // The ends are reversed on purpose, and the record must hold them as 1.2 to 2.0.
    to_zoom.CommercialRatioMin = 2.0;
    to_zoom.CommercialRatioMax = 1.2;
    to_zoom.FormulaRatioLWL = "L/2";
    to_zoom.ImageCirclePoints = {{-1, -1}, {1, -1}, {0, 1}};
    // This relation has no commercial ratios, so its record shows the lowest ratio of 0.01
    // instead.
    quern::LensRelation to_wide;
    to_wide.IdProjector = 1;
    to_wide.IdLens = 11;
    to_wide.IsDefault = true;
    to_wide.LuminosityLossW = 5;
    catalogue.Relations = {to_zoom, to_wide};

    catalogue.AccessoryType = {{1, 0, "Frame"}, {2, 0, "Cap"}};
    quern::AccessoryRow frame;
    frame.IdAccessory = 20;
    frame.Label = "Tower";
    frame.IdAccessoryType = 1;
    frame.Model3DName = "frame";
    quern::AccessoryRow cap;
    cap.IdAccessory = 21;
    cap.Ref = "CAP-1";
    cap.IdAccessoryType = 2;
    cap.Model3DName = "frame";
    catalogue.Accessories = {frame, cap};
    catalogue.ProjectorAccessories = {{1, 20}, {1, 21}};
    catalogue.AccessoryFrame = {{20, 1, 4, 3, 0.6}};
    // The conflict names lens 10, so it disappears once the default lens takes over.
    catalogue.RelationAccessoryConflict = {{1, 10, 20, 2}};
    quern::IndexCatalogueRows(catalogue);

    // Models are in metres and point along negative z. The record uses centimetres with z
    // reversed, so the corner at -0.6 lands at 60 and the centre at 30.
    AddModel("body", Box({-0.25, -0.1, -0.6}, {0.25, 0.1, 0}));
    AddModel("zoom", Box({-0.05, -0.05, 0}, {0.05, 0.05, 0.2}));
    AddModel("frame", Box({-0.3, -0.2, -0.7}, {0.3, 0.2, 0.1}));
    request.projector_id = 1;
    request.lens_id = 10;
    request.frame_choice = EncodeAccessoryChoice(20);
  }

  void AddModel(const std::string& name, quern::ParsedModel3D model) {
    catalogue.model_cache->models[name] = std::make_unique<const quern::ParsedModel3D>(std::move(model));
  }

  quern::ProjectorDatabase catalogue{"none.db"};
  SpecRequest request;
  ProjectorSpec spec;
};

TEST_F(SpecResolution, FillsTheWholeRecord) {
  ASSERT_TRUE(ResolveSpec(spec, &catalogue, request));
  EXPECT_TRUE(spec.relation_found);
  EXPECT_EQ(spec.lens_id, 10);
  EXPECT_EQ(spec.lumens, 3000);
  EXPECT_EQ(spec.image_ratio_h, 2);
  EXPECT_EQ(spec.image_ratio_v, 0);
  EXPECT_EQ(spec.tr_min, 1.2);
  EXPECT_EQ(spec.tr_max, 2.0);
  EXPECT_EQ(spec.formula_lwl, "L/2");
  EXPECT_EQ(spec.image_circle.size(), 3u);
  EXPECT_EQ(spec.aspect_vh, 2160.0 / 4096);

  EXPECT_EQ(spec.body_size, (Vector3D{50, 20, 60}));
  EXPECT_EQ(spec.body_center, (Vector3D{0, 0, 30}));
  // The pivot lies at the middle of the underside: y is -10, half the height of 20 below the
  // centre.
  EXPECT_EQ(spec.base_pivot, (Vector3D{0, -10, 30}));
  ASSERT_TRUE(spec.body_mesh && spec.lens_mesh);
  EXPECT_EQ(spec.body_mesh->points.front(), (Vector3D{-25, -10, 60}));
  EXPECT_EQ(spec.lens_protrusion, 20);
  EXPECT_FALSE(spec.fallback_lens);

  EXPECT_EQ(spec.db_frame_label, "Tower");
  EXPECT_EQ(spec.db_frame_pitch, 0.6);
  EXPECT_NEAR(spec.db_frame_size.x, 60, 1e-12);
  EXPECT_TRUE(spec.db_frame_mesh);
  // The frame must not be counted among the caps, and the next lines need this one entry to exist.
  ASSERT_EQ(spec.caps.size(), 1u);
  // The cap has no label, so its reference takes that place.
  EXPECT_EQ(spec.caps[0].label, "CAP-1");
  EXPECT_TRUE(spec.caps[0].mesh);
  EXPECT_EQ(spec.clashes, (std::vector<AccessoryClash>{{20, true, "Tower"}}));
}

TEST_F(SpecResolution, ARefreshConvertsNoMesh) {
  RefreshSpecOptics(spec, &catalogue, request);
  EXPECT_TRUE(spec.projector_found);
  EXPECT_EQ(spec.tr_max, 2.0);
  EXPECT_TRUE(spec.db_frame_has_mesh);
  EXPECT_TRUE(spec.caps.at(0).has_mesh);
  EXPECT_FALSE(spec.db_frame_mesh || spec.caps[0].mesh || spec.body_mesh);
  // The record was never resolved, so this flag and the pixel count below still have the values of
  // a new record, although the ratios have been filled in.
  EXPECT_FALSE(spec.relation_found);
  EXPECT_EQ(spec.matrix_h, 1920);
}

TEST_F(SpecResolution, ALensThatDoesNotFitGivesWayToTheDefault) {
  request.lens_id = 99;
  ASSERT_TRUE(ResolveSpec(spec, &catalogue, request));
  EXPECT_EQ(spec.lens_id, 11);
  EXPECT_EQ(spec.loss_w, 5);
  EXPECT_EQ(spec.tr_min, 0.01) << "not published";
  EXPECT_TRUE(spec.clashes.empty());
  EXPECT_TRUE(spec.fallback_lens) << "no model";

  // A refresh has to pick the same default lens by itself, since the request still asks for lens
  // 99.
  ProjectorSpec refreshed;
  RefreshSpecOptics(refreshed, &catalogue, request);
  EXPECT_EQ(refreshed.loss_w, 5);
}

TEST_F(SpecResolution, AModelWithoutItsPixelsIsSixteenToNine) {
  catalogue.Projectors[0].MatrixH = 0;
  ASSERT_TRUE(ResolveSpec(spec, &catalogue, request));
  // A missing pixel count becomes 1, not 0, and the aspect falls back to 9/16 instead of being
  // computed from the counts.
  EXPECT_EQ(spec.matrix_h, 1);
  EXPECT_EQ(spec.aspect_vh, 0.5625);
}

TEST_F(SpecResolution, WithoutAProjectorTheRecordStaysNew) {
  EXPECT_FALSE(ResolveSpec(spec, nullptr, request));
  request.projector_id = 2;
  EXPECT_FALSE(ResolveSpec(spec, &catalogue, request));
  // A failed lookup must leave a new record untouched here too, down to its default of 5000
  // lumens.
  RefreshSpecOptics(spec, &catalogue, request);
  EXPECT_FALSE(spec.projector_found);
  EXPECT_EQ(spec.projector_id, 0);
  EXPECT_EQ(spec.lumens, 5000);
}

}  // namespace
}  // namespace halvo
