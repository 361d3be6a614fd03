/*
 * Computes the colours of the two built-in shaders. InitRender reads the node's parameters once,
 * and Sample then works from the stored colour or picture without changing it. ReleaseRender lets
 * the picture go.
 */
#include "host_shaders.h"

#include <algorithm>
#include <cmath>

namespace host {

int ColourShader::InitRender(Node& node, const ShaderSetup&) {
  colour_ = node.Data().GetVector(param::kShaderValue, Vector(1)) *
            node.Data().GetReal(param::kShaderBrightness, 1);
  return kOk;
}

Vector ColourShader::Sample(Node&, const ShaderSample&) {
  return colour_;
}

int BitmapShader::InitRender(Node& node, const ShaderSetup&) {
  bitmap_ = Bitmap::Load(Location(node.Data().GetFileName(param::kShaderValue)));
  return kOk;
}

void BitmapShader::ReleaseRender(Node&) {
  bitmap_.reset();
}

Vector BitmapShader::Sample(Node&, const ShaderSample& sample) {
  if (!bitmap_) return {};
  const auto place = [](double part, int size) {
    // Subtracting the floor repeats the picture: with size 4, -0.25 becomes 0.75 and cell 3. A
    // tiny negative part can round up to 1, hence the limit of size - 1 below.
    const double cell = (part - std::floor(part)) * size;
    return cell > 0 ? static_cast<int>(std::min(cell, size - 1.0)) : 0;  // 0 for what isn't a number
  };
  // Every pixel counts: a few of them would show a grille as stripes.
  static constexpr double kMost = 64;
  // Samples along one axis, one per pixel covered, from 1 to 64: 2.5 pixels take 3.
  const auto parts = [](double pixels) { return pixels > 1 ? std::ceil(std::min(pixels, kMost)) : 1; };
  const int width = bitmap_->Width(), height = bitmap_->Height();
  const double across = parts(sample.du * width), down = parts(sample.dv * height);
  Vector sum;
  // Starting at 0.5 samples the middle of each part: with three parts, the offsets are -1/3, 0 and
  // 1/3 of dv.
  for (double y = 0.5; y < down; ++y) {
    for (double x = 0.5; x < across; ++x) {
      const Rgb8 pixel = bitmap_->Pixel(place(sample.u + (x / across - 0.5) * sample.du, width),
                                        place(sample.v + (y / down - 0.5) * sample.dv, height));
      sum += Vector(pixel.r, pixel.g, pixel.b);
    }
  }
  // Averages over all samples and brings the bytes from 0..255 to 0..1.
  return sum * (1 / (255 * across * down));
}

}  // namespace host
