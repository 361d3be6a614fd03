#include "rules/model/spec_geometry.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

TEST(SpecGeometry, APlainLensStandsInForAMissingOne) {
  ProjectorSpec spec;
  FillSpecGeometry(spec, nullptr, nullptr);
  EXPECT_DOUBLE_EQ(spec.body_size.z, 110);
  // Half the depth of 110.
  EXPECT_DOUBLE_EQ(spec.base_pivot.z, 55);
  EXPECT_TRUE(spec.fallback_lens);
  EXPECT_EQ(spec.fallback_lens_shape.l2, 5);
  EXPECT_EQ(spec.fallback_lens_shape.depth, 110);
}

TEST(SpecGeometry, ProceduralCasingsAreConvertedToCentimetres) {
  quern::ParsedModel3D body;
  body.procedural = true;
  body.preset.body.width = 0.5;
  body.preset.lens.l1 = 0.1;
  ProjectorSpec spec;
  FillSpecGeometry(spec, &body, nullptr);
  EXPECT_TRUE(spec.has_procedural_body && spec.build_lens);
  EXPECT_FALSE(spec.has_body_mesh || spec.fallback_lens);
  // 0.5 metres become 50 centimetres.
  EXPECT_EQ(spec.procedural_shape.width, 50);
  EXPECT_EQ(spec.procedural_placement.lens_dir, (Vector3D{0, 0, -1}));
  EXPECT_LT(spec.procedural_placement.lens_exit.z, 0);
  // Shifting by the negated exit point puts the lens exit at the origin.
  EXPECT_EQ(spec.mesh_shift, -spec.procedural_placement.lens_exit);
}

}  // namespace
}  // namespace halvo
