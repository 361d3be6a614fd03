// The picture of a projector's light while the user drags (a quarter of the edge) beside the full one that
// follows the drag, and a whole step of a drag with it beside one without.
#include <benchmark/benchmark.h>

#include "host/bitmap.h"
#include "host/document.h"
#include "projector/generator/projector_generator.h"
#include "rules/projector/parameters.h"
#include "rules/test_card/card_window.h"
#include "shader/test_pattern_parameters.h"
#include "shader/test_pattern_shader.h"
#include "shell/projector_prefs.h"
#include "small_objects/small_objects.h"

namespace halvo {
namespace {

void Gobo(benchmark::State& state) {
  static const bool registered = RegisterTestPatternShader();
  benchmark::DoNotOptimize(registered);
  const auto card = host::NewShader(kTestPatternType);
  const auto edge = static_cast<int>(state.range(0));
  const auto bitmap = host::Bitmap::Create(edge, edge);
  const LensImage image{1.2, 0.5625, 0, 0.3};
  const CardWindow window = GoboCardWindow(UntiltedGoboWindow(image), image.aspect);
  for (auto _ : state) {
    if (!RenderTestPattern(*card, *bitmap, window)) state.SkipWithError("the card wasn't drawn");
  }
}
BENCHMARK(Gobo)->Arg(512)->Arg(2048)->Unit(benchmark::kMillisecond)->UseRealTime();

// One step of dragging the picture: without a gobo (0), and with one for the external renderer (1).
void DragStep(benchmark::State& state) {
  static const bool registered = RegisterProjectorGenerator() && RegisterOpenBox();
  benchmark::DoNotOptimize(registered);
  EditPrefs([](host::Container& prefs) { prefs.Set(pref::kLuminousSlides, 0.0); });
  host::Document document;
  constexpr std::int32_t kRenderEngine = 5300, kExternalRenderer = 1036219;
  if (state.range(0) != 0) document.ActiveRenderSettings().Data().Set(kRenderEngine, kExternalRenderer);
  host::Object* projector = document.InsertObject(host::NewObject(kCustomProjectorType));
  document.Evaluate();
  int step = 0;
  for (auto _ : state) {
    projector->EditParameter(param::kShiftV, ++step % 100 * 0.002);
    document.Evaluate();
  }
}
BENCHMARK(DragStep)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace halvo
