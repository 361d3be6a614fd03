#pragma once

#include <memory>

#include "host/bitmap.h"
#include "host/plugin.h"

namespace host {

// One colour: 1000, times the brightness 1001.
class ColourShader final : public ShaderPlugin {
 public:
  int InitRender(Node& node, const ShaderSetup& setup) override;
  Vector Sample(Node& node, const ShaderSample& sample) override;

 private:
  Vector colour_;
};

// The picture in the file 1000, repeated beyond its borders. Black when there is none. Seen from afar, its
// pixels blend.
class BitmapShader final : public ShaderPlugin {
 public:
  int InitRender(Node& node, const ShaderSetup& setup) override;
  void ReleaseRender(Node& node) override;
  Vector Sample(Node& node, const ShaderSample& sample) override;

 private:
  std::unique_ptr<Bitmap> bitmap_;
};

}  // namespace host
