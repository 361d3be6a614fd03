// Loading a large catalogue beside the least that it can cost: stepping through the same rows. Three times
// that is what it may take.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "large_database.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "projectordatabase/file/sqlite.h"

namespace quern {
namespace {

// Six statements, some put together from several adjacent literals, which join without a space of
// their own. They have to ask for the same rows, columns and order as the loader does; otherwise
// the two times can't be compared. The sorting is part of the cost, and a lens without a Ref is
// sorted by its Label.
constexpr const char* kSelects[] = {
    "SELECT IdBrand, Label FROM Brands ORDER BY Label",
    "SELECT IdProjector, IdBrand, Label, Ref, MatrixH, MatrixV, Width, Height, Depth, Model3DName, "
    "StackMaxWNF, "
    "IdChipTechnology, ChipSizeD, IdLampType, LumensNormalISO, LumensNormalANSI, LumensEcoISO, "
    "LumensEcoANSI, "
    "ImageRatioH, ImageRatioV, Weight, PowerNormal220, PowerEco220, HasQuadPixelDrive, IdPbrMaterial, "
    "RefreshRate, "
    "ContrastRatio, VInclination, HInclination, PowerStrike220, ChipSizeL, StackHeightWNF, IdChassisColor, "
    "IdLensMounting, IdSerie FROM Projectors ORDER BY Ref",
    "SELECT IdLens, Ref, Label, Model3DName, IdBrand, Weight, IdPbrMaterial, IdLensType, MinFValue, "
    "MaxFValue "
    "FROM Lenses ORDER BY COALESCE(Ref, Label)",
    "SELECT IdProjector, IdLens, CommercialRatioMin, CommercialRatioMax, FormulaRatioLWSW, FormulaRatioLTSW, "
    "FormulaRatioLWL, FormulaRatioLTL, ImageCirclePolygon, IsDefault, CenterLensX, CenterLensY, "
    "PriorityLensesRange, LuminosityLossW, LuminosityLossT FROM Relations ORDER BY IdProjector, IdLens",
    "SELECT IdAccessory, Label, Ref, IdAccessoryType, IdBrand, Model3DName, IdPbrMaterial, Weight FROM "
    "Accessories "
    "ORDER BY Label",
    "SELECT IdProjector, IdAccessory FROM ProjectorAccessories ORDER BY IdProjector, IdAccessory",
};

// Reads no column, so the time is SQLite's own work of finding and sorting rows. An error ends the
// loop just as the last row does.
std::size_t StepThrough(sqlite3_stmt* statement) {
  std::size_t rows = 0;
  while (sqlite3_step(statement) == SQLITE_ROW) ++rows;
  return rows;
}

void BM_StepThroughTheRows(benchmark::State& state) {
  const auto& path = LargeDatabasePath();
  for (auto _ : state) {
    // A new connection in each pass, so opening the file and preparing the statements are timed
    // too, and no pages cached by an earlier connection are at hand.
    const DatabaseConnection database = Open(path);
    std::size_t rows = 0;
    // The prepared statement is a temporary that lives until the end of this line, long enough for
    // StepThrough to use the plain pointer.
    for (const char* select : kSelects) rows += StepThrough(PrepareStatement(database.get(), select).get());
    benchmark::DoNotOptimize(rows);
  }
}
BENCHMARK(BM_StepThroughTheRows)->Unit(benchmark::kMillisecond);

// To be read against BM_StepThroughTheRows: if that takes 40 ms, the limit here is 120 ms. The
// catalogue is made once, so later passes load into an object that is already filled.
void BM_LoadProjectorDatabase(benchmark::State& state) {
  ProjectorDatabase catalogue(LargeDatabasePath());
  for (auto _ : state) {
    if (!LoadProjectorDatabase(catalogue)) state.SkipWithError("the database doesn't load");
  }
}
BENCHMARK(BM_LoadProjectorDatabase)->Unit(benchmark::kMillisecond);

// The floor for BM_CurrentProjectorDatabase: one question to the file system about the same file.
void BM_FileTime(benchmark::State& state) {
  const auto& path = LargeDatabasePath();
  for (auto _ : state) benchmark::DoNotOptimize(std::filesystem::last_write_time(path));
}
BENCHMARK(BM_FileTime);

// Should cost little more than the look at the file's time.
void BM_CurrentProjectorDatabase(benchmark::State& state) {
  // Set once, outside the timed loop. The file doesn't change while the loop runs.
  SharedDatabaseService().SetDatabaseCandidates({LargeDatabasePath()});
  for (auto _ : state) benchmark::DoNotOptimize(CurrentProjectorDatabase());
}
BENCHMARK(BM_CurrentProjectorDatabase);

}  // namespace
}  // namespace quern
