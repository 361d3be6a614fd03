// Painting a casing's texture, beside packing the same picture as saving it to a file does.
#include <benchmark/benchmark.h>
#include <zlib.h>

#include <vector>

#include "rules/meshes/casing_texture.h"

namespace halvo {
namespace {

GreyImage Paint() {
  return PaintCasingTexture({.lens_offset_x = 0.1}, 2048, true, 0.12);
}

void PaintTexture(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(Paint());
}
BENCHMARK(PaintTexture)->Unit(benchmark::kMillisecond);

void PackTexture(benchmark::State& state) {
  const GreyImage image = Paint();
  std::vector<Bytef> packed(compressBound(image.pixels.size()));
  for (auto _ : state) {
    uLongf size = packed.size();
    compress(packed.data(), &size, image.pixels.data(), image.pixels.size());
    benchmark::DoNotOptimize(size);
  }
}
BENCHMARK(PackTexture)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace halvo
