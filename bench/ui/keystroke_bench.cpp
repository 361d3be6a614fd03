// One key typed into the search: the query read, the catalogue filtered, the result grouped and sorted.
// Beside it, one plain pass over the same projectors and their relations with lenses.
#include <benchmark/benchmark.h>

#include <memory>
#include <string>

#include "rules/search/projector_search.h"

namespace halvo {
namespace {

// Ten lenses for each of 2,000 projectors make 20,000 relations.
constexpr quern::RowId kProjectors = 2000;
constexpr quern::RowId kLensesOfEach = 10;
constexpr quern::RowId kLenses = 200;
constexpr quern::RowId kAccessories = 500;

std::string Numbered(const char* name, quern::RowId number) {
  return name + std::to_string(number);
}

// Everything follows from the id, so each run measures the same rows. Projector 7 gets brand 8,
// series 8, the label "Laser Projector 7" and 5,140 lumens. Brands stay within 1 to 20 and series
// within 1 to 100, the ids that LargeCatalogue gives them.
quern::ProjectorRow MakeProjector(quern::RowId id) {
  quern::ProjectorRow row;
  row.IdProjector = id;
  row.IdBrand = id % 20 + 1;
  row.IdSerie = id % 100 + 1;
  row.Label = Numbered(id % 3 ? "Laser Projector " : "Projector ", id);
  // 10007 is a prime above the largest id, so no two projectors share a number, yet the numbers do
  // not rise with the ids: 7 gives 5398.
  row.Ref = Numbered("REF-", id * 7919 % 10007);
  row.Model3DName = Numbered("body ", id);
  row.MatrixH = id % 2 ? 1920 : 3840;
  row.MatrixV = id % 2 ? 1200 : 2160;
  row.LumensNormalISO = 5000 + 20 * id;
  row.Weight = 10 + id % 80;
  row.IdLampType = std::to_string(id % 4 + 1);
  return row;
}

std::shared_ptr<const quern::ProjectorDatabase> LargeCatalogue() {
  auto catalogue = std::make_shared<quern::ProjectorDatabase>("");
  for (quern::RowId id = 1; id <= 20; ++id) catalogue->Brands.push_back({id, 0, Numbered("Brand ", id)});
  for (quern::RowId id = 1; id <= 100; ++id) catalogue->Series.push_back({id, 0, Numbered("Series ", id)});
  for (quern::RowId id = 1; id <= kLenses; ++id) {
    quern::LensRow& lens = catalogue->Lenses.emplace_back();
    lens.IdLens = id;
    lens.Ref = Numbered("ET-", id);
    lens.Label = Numbered("Zoom lens ", id);
  }
  for (quern::RowId id = 1; id <= kAccessories; ++id) {
    quern::AccessoryRow& accessory = catalogue->Accessories.emplace_back();
    accessory.IdAccessory = id;
    accessory.Label = Numbered("Frame ", id);
  }
  for (quern::RowId id = 1; id <= kProjectors; ++id) {
    catalogue->Projectors.push_back(MakeProjector(id));
    for (quern::RowId place = 0; place < kLensesOfEach; ++place) {
      quern::LensRelation& relation = catalogue->Relations.emplace_back();
      relation.IdProjector = id;
      // Ten neighbouring lenses that wrap at the end: projector 1 gets 4 to 13, projector 66 gets
      // 199, 200 and 1 to 8. None repeats within a projector.
      relation.IdLens = (3 * id + place) % kLenses + 1;
      // Each range begins where the one before ends: 0.5 to 0.8, then 0.8 to 1.1. Places 0 to 3
      // begin below 1.5, so the plain pass counts four relations in ten.
      relation.CommercialRatioMin = 0.5 + 0.3 * place;
      relation.CommercialRatioMax = 0.8 + 0.3 * place;
      relation.PriorityLensesRange = place;
      catalogue->RelationAccessories.push_back({id, relation.IdLens, (id + place) % kAccessories + 1});
    }
    for (quern::RowId place = 0; place < 5; ++place) {
      // Steps of 50 keep the five apart: projector 480 gets 481, 31, 81, 131 and 181.
      catalogue->ProjectorAccessories.push_back({id, (id + 50 * place) % kAccessories + 1});
    }
  }
  quern::IndexCatalogueRows(*catalogue);
  return catalogue;
}

const std::shared_ptr<const quern::ProjectorDatabase>& Catalogue() {
  // Built at the first call and then shared by the benchmarks of this process.
  static const auto catalogue = LargeCatalogue();
  return catalogue;
}

void BM_PlainPass(benchmark::State& state) {
  // Fetched ahead of the loop, so that building the catalogue is not timed here.
  const quern::ProjectorDatabase& catalogue = *Catalogue();
  const std::string word = "laser";
  for (auto _ : state) {
    int found = 0;
    for (const quern::ProjectorRow& row : catalogue.Projectors) {
      // The number is compared first, so only the labels of projectors 751 to 2000 are searched.
      found += row.LumensNormalISO > 20000 && row.Label.find(word) != std::string::npos;
    }
    for (const quern::LensRelation& relation : catalogue.Relations) {
      found += relation.CommercialRatioMin < 1.5;
    }
    // Without a use of the sum, the compiler could drop both loops.
    benchmark::DoNotOptimize(found);
  }
}
BENCHMARK(BM_PlainPass)->Unit(benchmark::kMicrosecond);

void BM_Keystroke(benchmark::State& state, const char* query) {
  ProjectorSearch search;
  search.SetCatalogue(Catalogue());
  for (auto _ : state) {
    search.ApplySearchQuery(query);
    benchmark::DoNotOptimize(search.list.items.data());
  }
  state.counters["results"] = static_cast<double>(search.results.size());
}
BENCHMARK_CAPTURE(BM_Keystroke, conditions, "brand=\"Brand 7\" lumens>20000 throw<1.5 laser")
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(BM_Keystroke, free_word, "laser")->Unit(benchmark::kMicrosecond);
// These words stand in the labels of lenses, not in those of projectors.
BENCHMARK_CAPTURE(BM_Keystroke, word_of_no_projector, "zoom lens")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(BM_Keystroke, nothing_typed, "")->Unit(benchmark::kMicrosecond);

void BM_SetCatalogue(benchmark::State& state) {
  for (auto _ : state) {
    // A new search each time; making and destroying it is timed too.
    ProjectorSearch search;
    search.SetCatalogue(Catalogue());
  }
}
BENCHMARK(BM_SetCatalogue)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace halvo
