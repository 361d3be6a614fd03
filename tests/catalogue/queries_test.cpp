/*
 * Checks the questions asked of a loaded catalogue: lists of choices, default lenses, throw
 * ratios, spec sheets, accessories and model extents. Most tests import a small JSON catalogue,
 * and the one for accessories fills the tables directly and indexes them. The rows are chosen to
 * be awkward, with reversed limits, missing lenses and absent values, so the expected results show
 * which fallback applies.
 */
#include "projectordatabase/catalogue/queries.h"

#include <gmock/gmock.h>

#include <cmath>
#include <limits>

#include "projectordatabase/catalogue/catalogue_json.h"

namespace quern {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// The expectation marks the test as failed but lets it go on with whatever was imported.
ProjectorDatabase Import(const char* text) {
  ProjectorDatabase catalogue("");
  EXPECT_TRUE(ImportCatalogueJson(catalogue, text));
  return catalogue;
}

// Capitals sort before small letters, hence "Zeta" before "b", and equal labels follow their ids,
// 1 before 5. A projector without a label shows its ref, and without either the word "Projector".
// Brand 0 asks for all brands.
TEST(Queries, ChoicesAreSortedByTheirBytes) {
  const ProjectorDatabase catalogue = Import(R"({"projectors":[
    {"id_projector":1,"id_brand":1,"label":"b"},{"id_projector":2,"id_brand":1,"label":"Zeta 1"},
    {"id_projector":3,"id_brand":2,"ref":"Zeta"},{"id_projector":4,"id_brand":1},
    {"id_projector":5,"id_brand":1,"label":"b"}]})");
  EXPECT_THAT(ProjectorChoices(catalogue, 0), ElementsAre(Pair(4, "Projector"), Pair(3, "Zeta"),
                                                          Pair(2, "Zeta 1"), Pair(1, "b"), Pair(5, "b")));
  EXPECT_THAT(ProjectorChoices(catalogue, 2), ElementsAre(Pair(3, "Zeta")));
}

// The ratio limits of lens 10 are reversed, lens 11 has none, lens 12 has no relation, and the
// relation marked as default points to lens 77, which has no row. The tests below rely on each of
// these.
constexpr const char* kOneProjector = R"({
  "brands":[{"id_brand":1,"label":"Aurivex"}],"chip_technologies":[{"id_chip_technology":2,"label":"DLP"}],
  "projectors":[{"id_projector":1,"id_brand":1,"ref":"R-1","matrix_h":1920,"matrix_v":1200,"chip_technology":2,
                 "has_quad_pixel_drive":true,"lumens_normal_iso":0,"lumens_normal_ansi":9000}],
  "lenses":[{"id_lens":10,"label":"Zoom"},{"id_lens":11,"ref":"L-11"},{"id_lens":12}],
  "relations":[{"id_projo":1,"id_lens":10,"commercial_ratio_min":2.0,"commercial_ratio_max":1.2,
                "luminosity_loss_w":3,"priority_lenses_range":5},
               {"id_projo":1,"id_lens":11,"priority_lenses_range":1},
               {"id_projo":1,"id_lens":77,"is_default":true}]})";

// Lens 77 is marked as default but doesn't exist, so the answer is lens 11, whose priority 1 comes
// before the 5 of lens 10. An unknown projector gives 0.
TEST(Queries, TheDefaultLensMustExist) {
  const ProjectorDatabase catalogue = Import(kOneProjector);
  EXPECT_EQ(DefaultLensIdOfProjector(catalogue, 1), 11);
  EXPECT_EQ(DefaultLensIdOfProjector(catalogue, 2), 0);
}

// The window of lens 10 is 1.2 to 2.0 despite the reversed limits: 3 is cut to 2.0, 0.1 is raised
// to 1.2, and 0 gives the lower end. Lens 11 has no limits, so 0.01 comes out whatever is asked.
TEST(Queries, AThrowRatioStaysInTheWindowOfItsLens) {
  const ProjectorDatabase catalogue = Import(kOneProjector);
  const struct {
    RowId lens;
    double wanted, ratio;
  } cases[] = {{10, 3, 2.0}, {10, 0, 1.2}, {10, 1.5, 1.5}, {10, 0.1, 1.2}, {11, 0, 0.01}, {11, 4, 0.01}};
  for (const auto& c : cases) {
    const ResolvedLensRatio resolved = ResolveLensThrowRatio(catalogue, 1, c.lens, c.wanted);
    EXPECT_TRUE(resolved.lens_found);
    EXPECT_EQ(resolved.throw_ratio, c.ratio) << c.lens << ", " << c.wanted;
  }
  // Lens 12 isn't related to the projector, so the relation marked as default decides. Unlike
  // DefaultLensIdOfProjector, this gives 77 although that lens has no row.
  EXPECT_EQ(ResolveLensThrowRatio(catalogue, 1, 12, 0).lens_id, 77);
  EXPECT_FALSE(ResolveLensThrowRatio(catalogue, 2, 10, 0).projector_found);
}

// The last argument asks for the quad pixel resolution, which doubles both sides: 1920 by 1200
// becomes 3840 by 2400. The ISO figure of 0 counts as unknown, so the ANSI figure of 9000 is
// published.
TEST(Queries, ASpecSheetShowsTheAskedLens) {
  const ProjectorDatabase catalogue = Import(kOneProjector);
  const ProjectorSpecSheet sheet = BuildProjectorSpecSheet(catalogue, 1, 10, true);
  EXPECT_EQ(sheet.brand_label, "Aurivex");
  EXPECT_EQ(sheet.chip_technology_label, "DLP");
  EXPECT_EQ(sheet.display_name, "R-1");
  EXPECT_EQ(sheet.published_lumens, 9000);
  EXPECT_EQ(sheet.shown_resolution_h, 3840);
  EXPECT_EQ(sheet.shown_resolution_v, 2400);
  EXPECT_EQ(sheet.commercial_ratio_low, 1.2);
  EXPECT_EQ(sheet.throw_window_max, 2.0);
  EXPECT_EQ(sheet.LuminosityLossW, 3);

  // Lens 12 exists without a relation, so it is kept and the values of the pair are -1. The
  // doubled resolution is still worked out, but not shown.
  const ProjectorSpecSheet plain = BuildProjectorSpecSheet(catalogue, 1, 12, false);
  EXPECT_EQ(plain.shown_resolution_h, 1920);
  EXPECT_EQ(plain.quad_pixel_resolution_h, 3840);
  EXPECT_TRUE(plain.lens_found);
  EXPECT_FALSE(plain.relation_found);
  EXPECT_EQ(plain.throw_window_max, 0.01);
  EXPECT_EQ(plain.CenterLensX, -1);
  EXPECT_EQ(plain.LuminosityLossT, -1);
  EXPECT_FALSE(BuildProjectorSpecSheet(catalogue, 5, 10, true).lens_found);
}

// Accessory 5 belongs to the projector and also to its pairing with lens 10, so it is listed once
// for each, told apart by the flag. The last number is the conflict recorded for that pair, 2 for
// accessory 6; without a lens it is 0. Accessory 8 belongs to the pairing with lens 11 and stays
// out.
TEST(Queries, AccessoriesOfTheProjectorAndOfThePair) {
  ProjectorDatabase catalogue("");
  catalogue.ProjectorAccessories = {{1, 5}, {1, 6}, {2, 7}};
  catalogue.RelationAccessories = {{1, 10, 5}, {1, 11, 8}};
  catalogue.RelationAccessoryConflict = {{1, 10, 6, 2}};
  for (const RowId id : {5, 6, 7}) catalogue.Accessories.emplace_back().IdAccessory = id;
  for (const RowId id : {5, 7, 8}) catalogue.AccessoryFrame.emplace_back().IdAccessory = id;
  IndexCatalogueRows(catalogue);
  using Candidate = AccessoryCandidate;
  EXPECT_THAT(AccessoryCandidates(catalogue, 1, 10),
              ElementsAre(Candidate{5, false, 0}, Candidate{6, false, 2}, Candidate{5, true, 0}));
  EXPECT_THAT(AccessoryCandidates(catalogue, 1, 0),
              ElementsAre(Candidate{5, false, 0}, Candidate{6, false, 0}));
  EXPECT_THAT(AccessoryCandidates(catalogue, 0, 10), IsEmpty());

  EXPECT_NE(FrameAccessoryOfProjector(catalogue, 1, 5).frame, nullptr);
  // 0 is no accessory, 6 has no frame, 7 belongs to projector 2, and 8 belongs to a pair rather
  // than to the projector itself.
  for (const RowId not_a_frame_of_it : {0, 6, 7, 8}) {
    const FrameAccessory none = FrameAccessoryOfProjector(catalogue, 1, not_a_frame_of_it);
    EXPECT_TRUE(!none.frame && !none.accessory) << not_a_frame_of_it;
  }
}

// A bad coordinate is skipped by itself, not with its whole point: the second point has no x but
// still supplies the largest y, 5, and the smallest z, -1. Without points there is no valid
// extent.
TEST(Queries, ExtentsIgnoreWhatIsNotANumber) {
  constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
  const ModelPoint points[] = {{1, 2, 3}, {kNaN, 5, -1}, {0, kNaN, 9}};
  const ModelExtents extents = ComputeModelExtents(points);
  EXPECT_TRUE(extents.valid);
  EXPECT_EQ(extents.min, (ModelPoint{0, 2, -1}));
  EXPECT_EQ(extents.max, (ModelPoint{1, 5, 9}));
  EXPECT_FALSE(ComputeModelExtents({}).valid);
}

// A negative value gives way to the fallback, and 0 does so only when the last argument says that
// it means unknown. NaN is passed on, not replaced.
TEST(Queries, ZeroIsUnknownOnlyWhereItCounts) {
  EXPECT_EQ(SpecValue(-1, 5, false), 5);
  EXPECT_EQ(SpecValue(0, 5, false), 0);
  EXPECT_EQ(SpecValue(0, 5, true), 5);
  EXPECT_TRUE(std::isnan(SpecValue(std::numeric_limits<double>::quiet_NaN(), 5, true)));
}

}  // namespace
}  // namespace quern
