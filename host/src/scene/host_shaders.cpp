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
    const double cell = (part - std::floor(part)) * size;
    return cell > 0 ? static_cast<int>(std::min(cell, size - 1.0)) : 0;  // 0 for what isn't a number
  };
  const Rgb8 pixel = bitmap_->Pixel(place(sample.u, bitmap_->Width()), place(sample.v, bitmap_->Height()));
  return Vector(pixel.r, pixel.g, pixel.b) * (1.0 / 255);
}

}  // namespace host
