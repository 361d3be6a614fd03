/*
 * Samples single points of the shader and checks the colour without an image, with a texture from
 * the projector database and with a painted casing. The fixture registers the shader before making
 * one by its id.
 */
#include "shader/database_texture_shader.h"

#include <gmock/gmock.h>

#include "headless/program.h"
#include "host/material.h"
#include "host/plugin.h"
#include "host/registration.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"

namespace halvo {
namespace {

class DatabaseTextureShaderTest : public testing::Test {
 protected:
  DatabaseTextureShaderTest() {
    RegisterDatabaseTextureShader();
    shader = host::NewShader(1069828);
  }
  ~DatabaseTextureShaderTest() override {
    // The shader goes before its registration does. The database service is shared, so its
    // candidates are cleared for the next test.
    shader = nullptr;
    host::ForgetRegistrations();
    quern::SharedDatabaseService().SetDatabaseCandidates({});
  }

  host::Vector Sample(double u, double v, double size = 0) {
    auto* plugin = shader->PluginAs<host::ShaderPlugin>();
    // Preparing and releasing around each sample lets parameters changed in between take effect.
    EXPECT_EQ(plugin->InitRender(*shader, {}), host::ShaderPlugin::kOk);
    const host::Vector colour = plugin->Sample(*shader, {.u = u, .v = v, .du = size, .dv = size});
    plugin->ReleaseRender(*shader);
    return colour;
  }

  std::unique_ptr<host::Shader> shader;
};

TEST_F(DatabaseTextureShaderTest, WithoutAnImageShowsItsColourInLinearLight) {
  shader->Data().Set(1001, host::Vector(1, 0.5, 0));
  shader->Data().Set(1002, host::Vector(0.5, 1, 1));
  const host::Vector colour = Sample(0, 0);
  // Only the first colour is converted to linear light; the second multiplies it as it is. So x is
  // 1 * 0.5, and y is the linear value of 0.5 times 1.
  EXPECT_EQ(colour.x, 0.5);
  EXPECT_NEAR(colour.y, 0.21404114, 1e-8);
  EXPECT_EQ(colour.z, 0);
}

TEST_F(DatabaseTextureShaderTest, ShowsATextureOfTheDatabase) {
  quern::SharedDatabaseService().SetDatabaseCandidates({quern::DefaultProjectorDatabasePath()});
  shader->Data().Set(1001, host::Vector(0));
  shader->Data().Set(1000, 1);
  const host::Vector colour = Sample(0.3, 0.6);
  EXPECT_GT(colour.x, 0);
  // The picture repeats: 1.3 and -0.4 fall on the same point as 0.3 and 0.6.
  EXPECT_EQ(Sample(1.3, -0.4).x, colour.x);
  shader->Data().Set(1000, 99);
  // An unknown id falls back to the plain colour, set to black above.
  EXPECT_EQ(Sample(0.3, 0.6), host::Vector(0));
}

TEST_F(DatabaseTextureShaderTest, DrawsTheCasingOfABody) {
  EXPECT_TRUE(PaintCasingOf(shader->Data()).pixels.empty());
  for (int id = 1003; id <= 1005; ++id) shader->Data().Set(id, 0.5);
  shader->Data().Set(1008, 0.1);
  const PixelImage casing = PaintCasingOf(shader->Data());
  EXPECT_EQ(std::max(casing.width, casing.height), 2048);
  EXPECT_EQ(Sample(0.999, 0.999), host::Vector(1));  // paper
  EXPECT_LT(Sample(0.999, 0.999, 1).x, 1) << "from afar, the lines make it darker";

  shader->Data().Set(1009, true);
  EXPECT_NE(PaintCasingOf(shader->Data()).pixels, casing.pixels);  // the wordmark is gone
}

}  // namespace
}  // namespace halvo
