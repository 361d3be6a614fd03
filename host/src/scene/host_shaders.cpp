#include "host_shaders.h"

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
    return std::min(static_cast<int>((part - std::floor(part)) * size), size - 1);
  };
  const Rgb8 pixel = bitmap_->Pixel(place(sample.u, bitmap_->Width()), place(sample.v, bitmap_->Height()));
  return Vector(pixel.r, pixel.g, pixel.b) * (1.0 / 255);
}

}  // namespace host
