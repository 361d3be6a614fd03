/*
 * Colours a surface from an image that is chosen once before a render and then sampled for each
 * shading point. A positive body width in the parameters selects the painted casing of a custom
 * projector; otherwise the texture id is looked up in the projector database. Where neither yields
 * pixels, a plain colour takes the image's place. Images are held as three sRGB bytes per pixel
 * and blended in linear light, and the tint is multiplied in last. Preparation must come before
 * sampling, which reads just the members that preparation has set.
 */
#include "shader/database_texture_shader.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "drawing/command_icons.h"
#include "drawing/image_bitmap.h"
#include "host/bitmap.h"
#include "host/plugin.h"
#include "host/registration.h"
#include "projectordatabase/catalogue/models.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/meshes/casing_texture.h"
#include "rules/pictures/shared_cache.h"
#include "scene/materials/module_materials.h"

namespace halvo {
namespace {

using SharedImage = std::shared_ptr<const PixelImage>;

// A casing's material has two shaders, and every view prepares them anew.
SharedImage CachedCasing(const host::Container& shader) {
  // Static, so the painted casings are shared by all instances of the shader instead of belonging
  // to one of them.
  static SharedCache<PixelImage> cache(std::size_t{128} << 20);
  std::string key;
  // Relies on the ids of the sizes being consecutive. A size that PaintCasingOf reads but that
  // lies outside this range could change without changing the key, and the old drawing would be
  // found again.
  for (std::int32_t id = db_texture_param::kBodyWidth; id <= db_texture_param::kLensDiameter; ++id) {
    const double size = shader.GetReal(id);
    // The raw bytes keep the full precision, so sizes that differ in their last digit get separate
    // drawings. As each size takes the same number of bytes, no separators are needed.
    key.append(reinterpret_cast<const char*>(&size), sizeof size);
  }
  key += shader.GetBool(db_texture_param::kUnbranded) ? 'u' : 'b';
  return cache.FindOrMake(
      key, [&] { return PaintCasingOf(shader); },
      [](const PixelImage& image) { return image.pixels.size(); });
}

// Gives null for an id of 0 or less, without a database, for a texture it can't deliver and for
// data that is no readable picture. InitRender() then leaves the surface to the plain colour.
SharedImage LoadTexture(std::int32_t texture) {
  const quern::CatalogueHandle catalogue = texture > 0 ? quern::CurrentProjectorDatabase() : nullptr;
  quern::TextureBlob blob;
  if (!catalogue || !quern::LoadTextureBlob(*catalogue, texture, blob)) return nullptr;
  const auto bitmap = host::Bitmap::Load(std::span<const std::uint8_t>(blob.FileData));
  if (!bitmap) return nullptr;
  return std::make_shared<const PixelImage>(ImageOfBitmap(*bitmap, 3));
}

double LinearByte(std::uint8_t byte) {
  // Built on the first call, which the language makes safe for several render threads, and then
  // read without computing the curve again. Byte 128, for example, becomes about 0.216.
  static const std::array<double, 256> table = [] {
    std::array<double, 256> values{};
    for (std::size_t i = 0; i < values.size(); ++i)
      values[i] = SRGBToLinearExact(static_cast<double>(i) / 255);
    return values;
  }();
  return table[byte];
}

// The image repeats, but its edges don't run into each other.
Colour SampleImage(const PixelImage& image, double u, double v) {
  // Pixel centres lie at half positions, hence the 0.5. With a width of 4, u = 0.5 gives x = 1.5,
  // an even blend of columns 1 and 2; u = 1.25 wraps to 0.25 and gives x = 0.5.
  const double x = image.width * (u - std::floor(u)) - 0.5;
  const double y = image.height * (v - std::floor(v)) - 0.5;
  const double left = std::floor(x);
  const double top = std::floor(y);
  const auto texel = [&](double column, double row) {
    // At u = 0 the left neighbour would be column -1. Clamping repeats the edge column instead of
    // fetching the one from the opposite side, and it keeps the index inside the pixels.
    const auto c = static_cast<std::size_t>(std::clamp(column, 0.0, image.width - 1.0));
    const auto r = static_cast<std::size_t>(std::clamp(row, 0.0, image.height - 1.0));
    // Three bytes per pixel, the count that LoadTexture() and PaintCasingOf() ask for. Both have
    // to change together with this factor.
    return &image.pixels[(r * image.width + c) * 3];
  };
  const std::uint8_t* corners[] = {texel(left, top), texel(left + 1, top), texel(left, top + 1),
                                   texel(left + 1, top + 1)};
  const double fx = x - left;
  const double fy = y - top;
  Colour colour;
  for (std::size_t c = 0; c < colour.size(); ++c) {
    // The bytes are made linear before they are blended; a mean of the sRGB values themselves
    // would come out too dark.
    const double upper = LinearByte(corners[0][c]) * (1 - fx) + LinearByte(corners[1][c]) * fx;
    const double lower = LinearByte(corners[2][c]) * (1 - fx) + LinearByte(corners[3][c]) * fx;
    colour[c] = upper * (1 - fy) + lower * fy;
  }
  return colour;
}

// From afar, a pixel of the view covers many of the image. A few of them are enough to keep thin lines from
// breaking up into dots.
Colour SampleArea(const PixelImage& image, const host::ShaderSample& sample) {
  // The number of samples along one axis: 0.7 pixels take 1, 2.3 take 3, and 10 take 4. This
  // bounds the work at 16 samples for a shading point, however far away the surface is.
  const auto parts = [](double pixels) { return pixels > 1 ? std::min(std::ceil(pixels), 4.0) : 1; };
  const double across = parts(sample.du * image.width), down = parts(sample.dv * image.height);
  Colour mean{};
  for (double y = 0.5; y < down; ++y) {
    for (double x = 0.5; x < across; ++x) {
      // Places the samples at the centres of equal parts of the footprint. With two across, x is
      // 0.5 and 1.5, which is a quarter of du to the left and to the right of u.
      const Colour colour = SampleImage(image, sample.u + (x / across - 0.5) * sample.du,
                                        sample.v + (y / down - 0.5) * sample.dv);
      for (std::size_t c = 0; c < mean.size(); ++c) mean[c] += colour[c] / (across * down);
    }
  }
  return mean;
}

class DatabaseTextureShader final : public host::ShaderPlugin {
 public:
  bool Init(host::Node& node, bool is_copy) override {
    // A copy brings its parameters along, and the defaults would overwrite them.
    if (is_copy) return true;
    node.Data().Set(db_texture_param::kTexture, std::int32_t{0});
    node.Data().Set(db_texture_param::kAlbedo, host::Vector(0.5));
    node.Data().Set(db_texture_param::kTint, host::Vector(1));
    return true;
  }

  int InitRender(host::Node& node, const host::ShaderSetup&) override {
    const host::Container& data = node.Data();
    const host::Vector colour = data.GetVector(db_texture_param::kAlbedo);
    // The stored colour is sRGB, while Sample() returns linear values, as it does for images. The
    // tint is a plain factor and is not converted.
    plain_ = {SRGBToLinearExact(colour.x), SRGBToLinearExact(colour.y), SRGBToLinearExact(colour.z)};
    tint_ = data.GetVector(db_texture_param::kTint, host::Vector(1));
    image_ = data.GetReal(db_texture_param::kBodyWidth) > 0
                 ? CachedCasing(data)
                 : LoadTexture(data.GetInt(db_texture_param::kTexture));
    // PaintCasingOf() returns no pixels for unusable sizes, and sampling such an image would read
    // outside its data.
    if (image_ && image_->pixels.empty()) image_ = nullptr;
    return kOk;
  }

  // Gives up this instance's share of the image, so that it doesn't hold the pixels between
  // renders.
  void ReleaseRender(host::Node&) override { image_ = nullptr; }

  host::Vector Sample(host::Node&, const host::ShaderSample& sample) override {
    const Colour colour = image_ ? SampleArea(*image_, sample) : plain_;
    return {colour[0] * tint_.x, colour[1] * tint_.y, colour[2] * tint_.z};
  }

 private:
  SharedImage image_;  // only during a render
  Colour plain_{0.5, 0.5, 0.5};
  host::Vector tint_{1, 1, 1};
};

}  // namespace

bool RegisterDatabaseTextureShader() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_db_texture);
  return host::RegisterShader({.id = kDbTextureShaderType,
                               .name = "Projector DB Texture",
                               .description = "Xprojectortexture",
                               .icon = icon.get()},
                              std::make_unique<DatabaseTextureShader>);
}

// Reads the parameters afresh on each call; CachedCasing() is the way to avoid painting the same
// casing twice.
PixelImage PaintCasingOf(const host::Container& shader) {
  constexpr std::int32_t kLongestEdge = 2048;
  const BodyShape body{shader.GetReal(db_texture_param::kBodyWidth),
                       shader.GetReal(db_texture_param::kBodyHeight),
                       shader.GetReal(db_texture_param::kBodyDepth), shader.GetReal(db_texture_param::kLensX),
                       shader.GetReal(db_texture_param::kLensY)};
  // The parameter says "unbranded" but the painter asks for the opposite, hence the negation.
  return GreyToRgbImage(PaintCasingTexture(body, kLongestEdge, !shader.GetBool(db_texture_param::kUnbranded),
                                           shader.GetReal(db_texture_param::kLensDiameter)),
                        3, false);
}

}  // namespace halvo
