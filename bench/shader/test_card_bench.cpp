// A whole test card of 1920 x 1080 pixels, beside its texts and beside writing the same picture as a file.
#include <benchmark/benchmark.h>
#include <png.h>

#include <cstdint>
#include <fstream>
#include <iterator>
#include <vector>

#include "paths.h"
#include "rules/test_card/card_preparation.h"
#include "rules/test_card/card_render.h"

namespace halvo {
namespace {

// Times the stages of a test card apart from each other: PrepareCanvas with a new text, RenderCard
// on a canvas made beforehand, and libpng's packing of a finished picture. Font and Settings
// supply the input to all three, and each benchmark does the stages before its own outside the
// timed loop. Font returns no bytes if its file can't be opened.
std::vector<std::uint8_t> Font() {
  std::ifstream file(HALVO_SOURCE_DIR "/res/fonts/DejaVuSans.ttf", std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

TestPatternSettings Settings() {
  TestPatternSettings settings;
  settings.model = "A model";
  settings.lens = "A lens";
  settings.custom_texts[0].text = "Stage left";
  return settings;
}

constexpr CardRenderRequest kFullHd{
    .width = 1920, .height = 1080, .bake = false, .encode = true, .window = {}};

void RenderingTheCard(benchmark::State& state) {
  const TestPatternCanvas canvas = PrepareCanvas(Settings(), true, Font());
  for (auto _ : state) benchmark::DoNotOptimize(RenderCard(canvas, kFullHd));
}
BENCHMARK(RenderingTheCard)->Unit(benchmark::kMillisecond)->UseRealTime();

// Every pass gets a name of its own, since texts that were drawn before are kept.
void DrawingTheTexts(benchmark::State& state) {
  const std::vector<std::uint8_t> font = Font();
  TestPatternSettings settings = Settings();
  int number = 0;
  for (auto _ : state) {
    // Only the name changes, to "Projector 1", "Projector 2" and so on; the model, the lens and
    // the custom text stay as they were.
    settings.name = "Projector " + std::to_string(++number);
    benchmark::DoNotOptimize(PrepareCanvas(settings, true, font));
  }
}
BENCHMARK(DrawingTheTexts)->Unit(benchmark::kMillisecond)->UseRealTime();

void PackingTheCardAsPng(benchmark::State& state) {
  const auto picture = *RenderCard(PrepareCanvas(Settings(), true, Font()), kFullHd);
  png_image image{};
  // libpng refuses an image whose version isn't set.
  image.version = PNG_IMAGE_VERSION;
  image.width = kFullHd.width;
  image.height = kFullHd.height;
  image.format = PNG_FORMAT_RGB;
  // PNG_FORMAT_RGB takes three bytes a pixel, 1920 * 1080 * 3 = 6,220,800 in all; twice the
  // picture's size leaves room for what the format adds.
  std::vector<std::uint8_t> file(picture.size() * 2);
  for (auto _ : state) {
    // Goes in as the room in the buffer and comes back as the bytes written, so it has to be set
    // anew in each pass.
    png_alloc_size_t size = file.size();
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, picture.data(), 0, nullptr)) {
      state.SkipWithError("the picture wasn't packed");
      break;
    }
  }
}
BENCHMARK(PackingTheCardAsPng)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace halvo
