// The longest lists: 2,000 models of one brand. Each step redraws before the next, and has a frame (some 16
// ms) for it. Beside them, what it costs to write as many texts as a list shows.
#include <benchmark/benchmark.h>

#include "headless/gestures.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/document.h"
#include "large_database.h"
#include "projector/generator/projector_generator.h"
#include "projectordatabase/catalogue/service.h"
#include "windows/catalog/catalog_dialog.h"
#include "windows/configuration/projector_config_dialog.h"
#include "windows/search/search_dialog.h"
#include "windows/search/search_gadgets.h"

namespace halvo {
namespace {

void InstallOneLargeBrand() {
  quern::Execute(quern::Open(quern::LargeDatabasePath()).get(), "UPDATE Projectors SET IdBrand = 1");
  quern::SharedDatabaseService().SetDatabaseCandidates({quern::LargeDatabasePath()});
}

void BM_WriteTexts(benchmark::State& state) {
  const auto canvas = host::Canvas::Create(380, 460);
  for (auto _ : state) {
    for (int row = 0; row < 20; ++row) canvas->DrawText({10, 20 * row}, "Projector 1234", {200, 200, 200});
  }
}
BENCHMARK(BM_WriteTexts)->Unit(benchmark::kMicrosecond);

void BM_CatalogKeystroke(benchmark::State& state) {
  InstallOneLargeBrand();
  host::Script user;
  CatalogDialog dialog;
  dialog.Open(1, {380, 460});
  for (auto _ : state) {
    host::Type(dialog, "1");
    benchmark::DoNotOptimize(dialog.Paint());
    host::PressKey(dialog, host::key::kBackspace);
    benchmark::DoNotOptimize(dialog.Paint());
  }
}
BENCHMARK(BM_CatalogKeystroke)->Unit(benchmark::kMicrosecond);

// From the key to the painted window, with 20,000 relations to lenses: each key changes what is found.
void BM_SearchKeystroke(benchmark::State& state, const char* query) {
  quern::SharedDatabaseService().SetDatabaseCandidates({quern::LargeDatabasePath()});
  host::Script user;
  ProjectorSearchDialog dialog;
  dialog.Open(1, {1240, 860});
  host::Type(dialog, query);
  bool typed = false;
  for (auto _ : state) {
    typed = !typed;
    typed ? host::Type(dialog, "1") : void(host::PressKey(dialog, host::key::kBackspace));
    benchmark::DoNotOptimize(dialog.Paint());
  }
}
BENCHMARK_CAPTURE(BM_SearchKeystroke, first_key, "")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(BM_SearchKeystroke, conditions, "lumens>=12500 throw<1.5 lens ")
    ->Unit(benchmark::kMicrosecond);

// What any key costs in a window of that size.
void BM_PaintWindow(benchmark::State& state) {
  host::Script user;
  ProjectorSearchDialog dialog;
  dialog.Open(1, {1240, 860});
  for (auto _ : state) benchmark::DoNotOptimize(dialog.Paint());
}
BENCHMARK(BM_PaintWindow)->Unit(benchmark::kMicrosecond);

void BM_ModelListScrollStep(benchmark::State& state) {
  InstallOneLargeBrand();
  host::Script user;
  ProjectorConfigDialog panel;
  panel.OpenFor(nullptr);
  host::Change(panel, config::kBrand, 1);
  double steps = -1;
  for (auto _ : state) {
    host::TurnWheel(panel, config::kModelList, {40, 40}, steps = -steps);
    benchmark::DoNotOptimize(panel.Paint());
  }
}
BENCHMARK(BM_ModelListScrollStep)->Unit(benchmark::kMicrosecond);

void BM_ModelListClick(benchmark::State& state) {
  InstallOneLargeBrand();
  host::Script user;
  ProjectorConfigDialog panel;
  panel.OpenFor(nullptr);
  host::Change(panel, config::kBrand, 1);
  int y = 40;
  for (auto _ : state) {
    host::Press(panel, config::kModelList, {40, y = 120 - y});
    benchmark::DoNotOptimize(panel.Paint());
  }
}
BENCHMARK(BM_ModelListClick)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace halvo
