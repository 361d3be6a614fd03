/*
 * Runs the test pattern shader on the headless host and checks what it reads, draws and asks for.
 * Each test of the fixture gets a new shader from a fresh registration and hands it straight to
 * the read, render, sample or bake function; only the tests about materials and pictures build
 * something around it. The footprint tests at the end need no shader: they place a light, a card
 * and a wall by numbers and compare the estimate with what can be worked out by hand.
 */
#include "shader/test_pattern_shader.h"

#include <gmock/gmock.h>

#include "files.h"
#include "headless/program.h"
#include "host/document.h"
#include "host/plugin.h"
#include "host/registration.h"
#include "shader/sample_footprint.h"
#include "shader/test_pattern_parameters.h"

namespace halvo {
namespace {

class TestPatternShaderTest : public testing::Test {
 protected:
  TestPatternShaderTest() {
    RegisterTestPatternShader();
    shader = host::NewShader(kTestPatternType);
  }
  ~TestPatternShaderTest() override {
    // The shader has to go before the registration it came from. Members are destroyed only after
    // this body has run, which would be too late.
    shader = nullptr;
    host::ForgetRegistrations();
  }

  host::Rgb8 ColourAt(double x, double y) {
    const CardPoint point{x, y, 1};
    const auto colours = SampleTestPattern(*shader, {&point, 1}, false);
    const Colour& colour = colours->front();
    return {LinearToSRGBByte(colour[0]), LinearToSRGBByte(colour[1]), LinearToSRGBByte(colour[2])};
  }

  std::unique_ptr<host::Shader> shader;
};

TEST_F(TestPatternShaderTest, ReadsWhatANewShaderHolds) {
  const TestPatternSettings settings = ReadTestPatternParameters(shader->Data());
  EXPECT_EQ(settings.name, "Projector 01");
  EXPECT_EQ(settings.images[2].y, 0.82);
  EXPECT_EQ(settings.axes, (Colour{1, 0, 0}));

  // Names and the places of pictures don't fall back to those of a new shader.
  const TestPatternSettings absent = ReadTestPatternParameters(host::Container());
  EXPECT_EQ(absent.name, "");
  EXPECT_EQ(absent.images[2].y, 0);
  // The width, unlike the two above, does have a fallback when the container is empty.
  EXPECT_EQ(absent.disp_w, 1920);
}

TEST_F(TestPatternShaderTest, RendersAWindowOfTheCard) {
  const auto whole = host::Bitmap::Create(1920, 1080);
  ASSERT_TRUE(RenderTestPattern(*shader, *whole, {}));
  const auto middle = host::Bitmap::Create(960, 540);
  // Half the card each way on half the pixels keeps the scale. The window starts at 0.25 * 1920 =
  // 480 and 0.25 * 1080 = 270, so its pixel 0, 0 must equal pixel 480, 270 of the whole card.
  ASSERT_TRUE(RenderTestPattern(*shader, *middle, {0.25, 0.25, 0.75, 0.75}));
  for (int y : {0, 101, 270, 539}) {
    for (int x : {0, 77, 480, 959})
      EXPECT_EQ(middle->Pixel(x, y), whole->Pixel(x + 480, y + 270)) << x << ' ' << y;
  }
}

TEST_F(TestPatternShaderTest, RepeatsAndGivesPreviewsThickerLines) {
  auto* plugin = shader->PluginAs<host::ShaderPlugin>();
  plugin->InitRender(*shader, {});
  const auto sample = [&](double u, const host::VolumeData* volume) {
    return plugin->Sample(*shader, {.u = u, .v = 0.3, .volume = volume});
  };
  const host::VolumeData render;
  // The card repeats without mirroring: 1.25 lands on 0.25, and -0.25 lands on 0.75.
  EXPECT_EQ(sample(1.25, &render), sample(0.25, &render));
  EXPECT_EQ(sample(-0.25, &render), sample(0.75, &render));

  shader->Data().Set(1021, 0.25);  // the width of lines
  plugin->InitRender(*shader, {});
  // A sample without volume data counts as a preview. The render is sampled one pixel of the 1920
  // wide card beside the middle, where its thin line must already be weaker than the preview's at
  // the middle.
  EXPECT_GT(sample(0.5, nullptr).x - 0.25, sample(0.5 + 1.0 / 1920, &render).x - 0.25);
}

TEST_F(TestPatternShaderTest, TakesTheSizeThatItsMaterialAsksFor) {
  // Without a material the argument decides: 11 gives a width of 2^11 = 2048 and a height of 2048
  // * 9 / 16 = 1152, while 0 gives a width of 4096.
  EXPECT_EQ(*TestPatternBakeSize(*shader, 11, false), (PixelSize{2048, 1152}));
  EXPECT_EQ(*TestPatternBakeSize(*shader, 0, false), (PixelSize{4096, 2304}));
  const auto material = host::NewMaterial();
  // The material owns the shader from here on, so the test goes on with the returned pointer,
  // which is good only while the material lives.
  host::Shader* owned = material->InsertShader(std::move(shader));
  material->Data().Set(500, 10);
  // The material's 10 wins over the 11 passed in: 2^10 = 1024. Its 1, below, gives the card's own
  // size instead.
  EXPECT_EQ(*TestPatternBakeSize(*owned, 11, false), (PixelSize{1024, 576}));
  material->Data().Set(500, 1);
  EXPECT_EQ(*TestPatternBakeSize(*owned, 11, false), (PixelSize{1920, 1080}));
}

TEST_F(TestPatternShaderTest, FindsPicturesBesideTheScene) {
  const test::TemporaryFolder folder;
  std::filesystem::create_directories(folder / "tex");
  const auto picture = host::Bitmap::Create(4, 4);
  // One colour all over, so that the sample below doesn't depend on which pixel of the picture it
  // hits.
  for (int i = 0; i < 16; ++i) picture->SetPixel(i % 4, i / 4, {0, 255, 0});
  ASSERT_TRUE(picture->Save(folder / "tex/logo.png", host::ImageFormat::kPng));

  host::Document document;
  document.path = folder / "hall.scene";
  auto material = host::NewMaterial();
  material->InsertShader(std::move(shader));
  shader = nullptr;
  host::Shader& card = *document.InsertMaterial(std::move(material))->FirstShader();
  // The stored folder is not the one made above, so only the file name can lead to the picture, by
  // way of the tex folder beside the document's path.
  card.Data().Set(kFirstCardPicture + card_slot::kContent, host::FileName{R"(D:\show\logo.png)"});
  card.Data().Set(kFirstCardPicture + card_slot::kX, 0.0);
  card.Data().Set(kFirstCardPicture + card_slot::kY, 0.0);
  const CardPoint inside{100, 100, 1};
  EXPECT_THAT(SampleTestPattern(card, {&inside, 1}, false)->front(), testing::ElementsAre(0, 1, 0));
}

TEST_F(TestPatternShaderTest, OtherShadersHaveNoCard) {
  const auto other = host::NewShader(host::type::kColourShader);
  const auto bitmap = host::Bitmap::Create(4, 4);
  EXPECT_FALSE(RenderTestPattern(*other, *bitmap, {}));
  EXPECT_FALSE(RenderTestPatternPreview(*other, *bitmap, true));
  // The result is an empty optional, not some default size.
  EXPECT_FALSE(TestPatternBakeSize(*other, 10, false));
}

// A card of two metres by one, one metre before a light, and a wall nine metres further that a camera sees.
struct LitWall {
  // Declared ahead of the volume, whose initializer reads it.
  std::array<host::Vector, 1> lights{host::Vector(0, 0, 0)};
  // Light, card point and wall point lie on one line: ten times 0.2, 0.1, 1 is 2, 1, 10.
  host::VolumeData volume{
      .ray_origin = {2, 1, 10},
      .hit_point = {0.2, 0.1, 1},
      .hit_polygon = std::array<host::Vector, 4>{{{-1, -0.5, 1}, {1, -0.5, 1}, {1, 0.5, 1}, {-1, 0.5, 1}}},
      .light_positions = lights,
      .world_to_camera = {},
      .pixel_scale = 1000};
  // The coordinates belong to the hit point: x is -1 + 0.6 * 2 = 0.2, and y is 0.5 - 0.4 = 0.1, as
  // v runs down from the upper edge.
  std::optional<double> Footprint() const { return EstimateSampleFootprint(volume, 0.6, 0.4, 2000, 1000); }
};

TEST(SampleFootprint, IsAPixelOfTheCameraAsTheLightCastsItOnTheCard) {
  // A pixel is 1 cm of the wall, which is 1 mm of the card: one of its pixels, or a little more along the
  // slant.
  const auto footprint = LitWall().Footprint();
  ASSERT_TRUE(footprint);
  EXPECT_NEAR(*footprint, 1, 0.1);
  LitWall coarse;
  // A tenth of the scale makes a pixel 10 / 100 = 0.1 of the wall, thus 0.01 of the card, which is
  // ten of its pixels.
  coarse.volume.pixel_scale = 100;
  EXPECT_NEAR(*coarse.Footprint(), 10, 1);
}

TEST(SampleFootprint, IsUnknownWithoutALightOrWithACardThatRunsElsewhere) {
  LitWall dark;
  dark.volume.light_positions = {};
  EXPECT_FALSE(dark.Footprint());
  LitWall other_light;
  // The line from this light to the wall point crosses the card's plane at x = 1.1, not at the hit
  // point's 0.2.
  other_light.lights = {host::Vector(1, 0, 0)};
  EXPECT_FALSE(other_light.Footprint());
  LitWall turned;
  // The card stays in place but its corners start one further on, so 0.6, 0.4 would now mean x =
  // -0.2 instead of 0.2.
  std::rotate(turned.volume.hit_polygon->begin(), turned.volume.hit_polygon->begin() + 1,
              turned.volume.hit_polygon->end());
  EXPECT_FALSE(turned.Footprint());
}

}  // namespace
}  // namespace halvo
