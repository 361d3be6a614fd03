#include "rules/light/luma_tiles.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <optional>

#include "engine/beam/scene_axes.h"
#include "engine/geometry/parallel.h"
#include "rules/light/word_hash.h"

namespace halvo {
namespace {

constexpr int kMostCells = 64;  // along each side of a polygon
constexpr int kTileColumns = 8;
constexpr int kTileRows = 4;
constexpr double kSmallestCell = 0.15;  // that is still refined

// A polygon with a grid laid over it: u runs from its first corner to the second, v to the last.
struct LumaGrid {
  const LumaPolygon* polygon = nullptr;
  Vector3D lift;  // of what is drawn off the surface; the light is that on the surface itself
  int columns = 0;
  int rows = 0;

  Vector3D At(double u, double v) const {
    const auto& [a, b, c, d] = polygon->corners;
    return (a * (1 - u) + b * u) * (1 - v) + (d * (1 - u) + c * u) * v;
  }
};

struct LumaTile {
  const LumaGrid* grid = nullptr;
  int row_begin = 0, row_end = 0;
  int column_begin = 0, column_end = 0;
  std::size_t first_beam = 0, beam_count = 0;  // in the list of its stretch
  std::span<const int> beams = {};
  std::uint64_t key = 0;
  std::uint64_t hash = 0;

  std::int64_t Cells() const { return std::int64_t{row_end - row_begin} * (column_end - column_begin); }
  std::int64_t Samples() const {
    return std::int64_t{row_end - row_begin + 1} * (column_end - column_begin + 1);
  }
};

// Polygons are worked on by the hundred, each hundred with lists of its own.
constexpr std::size_t kStretch = 128;
struct Stretch {
  std::vector<LumaGrid> grids;
  std::vector<LumaTile> tiles;
  std::vector<int> beams;
};

int CellsAlong(double length, double cell_size) {
  return static_cast<int>(std::clamp(std::ceil(length / cell_size), 1.0, double{kMostCells}));
}

// Nothing for a polygon without an area, and for one that no beam reaches unless those are shown too.
std::optional<LumaGrid> LayGrid(const LumaPolygon& polygon, const LumaBeamSet& beams,
                                const LumaDetail& detail) {
  const auto& [a, b, c, d] = polygon.corners;
  const Vector3D normal = Cross(b - a, c - a);
  const double twice_area = normal.Length();
  const double across = std::max((b - a).Length(), (c - d).Length());
  const double along = std::max((d - a).Length(), (c - b).Length());
  const double extent = std::max(across, along);
  if (!(twice_area >= 1e-12) || !(extent >= 1e-9) || !std::isfinite(extent)) return std::nullopt;

  Vector3D low = PointToEngine(a);
  Vector3D high = low;
  for (const Vector3D& corner : polygon.corners) {
    const Vector3D p = PointToEngine(corner);
    low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
  }
  const double margin = 0.0001 * extent + 0.0001;
  const Vector3D around{margin, margin, margin};
  const bool lit = std::ranges::any_of(beams.frustums, [&](const ProjectorFrustum& frustum) {
    return FrustumMayTouchBox(frustum, low - around, high + around);
  });
  if (!lit && !detail.show_unlit) return std::nullopt;

  const double cell_size = std::max(detail.cell_size, 0.2);
  return LumaGrid{.polygon = &polygon,
                  .lift = normal * (std::max(0.002 * extent, 0.002) / twice_area),
                  .columns = lit ? CellsAlong(across, cell_size) : 1,
                  .rows = lit ? CellsAlong(along, cell_size) : 1};
}

void BuildReceiverLumaMap(const LumaGrid& grid, const LumaBeamSet& beams, bool show_unlit, Stretch& stretch) {
  for (int row = 0; row < grid.rows; row += kTileRows) {
    for (int column = 0; column < grid.columns; column += kTileColumns) {
      LumaTile tile{.grid = &grid,
                    .row_begin = row,
                    .row_end = std::min(row + kTileRows, grid.rows),
                    .column_begin = column,
                    .column_end = std::min(column + kTileColumns, grid.columns),
                    .first_beam = stretch.beams.size()};
      std::array<Vector3D, 4> corners;
      for (int i = 0; i < 4; ++i) {
        const double u = i % 2 ? tile.column_end : tile.column_begin;
        const double v = i / 2 ? tile.row_end : tile.row_begin;
        corners[i] = PointToEngine(grid.At(u / grid.columns, v / grid.rows));
      }
      for (std::size_t i = 0; i < beams.frustums.size(); ++i) {
        if (FrustumMayTouchPoints(beams.frustums[i], corners)) stretch.beams.push_back(static_cast<int>(i));
      }
      tile.beam_count = stretch.beams.size() - tile.first_beam;
      if (tile.beam_count == 0 && !show_unlit) continue;
      const LumaPolygon& polygon = *grid.polygon;
      tile.key = static_cast<std::uint64_t>(column) + 1024 * static_cast<std::uint64_t>(row) +
                 1048583 * (static_cast<std::uint64_t>(polygon.index) + 1000003 * polygon.surface_hash);
      stretch.tiles.push_back(tile);
    }
  }
}

std::uint64_t HashOf(const LumaTile& tile, std::span<const std::uint64_t> beam_hashes,
                     const LumaDetail& detail) {
  WordHash hash;
  hash.Add(static_cast<std::uint64_t>(detail.refinement));
  hash.Add(detail.show_unlit);
  hash.Add(tile.grid->polygon->surface_hash);
  for (const Vector3D& corner : tile.grid->polygon->corners) {
    for (const double coordinate : {corner.x, corner.y, corner.z}) hash.AddReal(coordinate);
  }
  for (const int number : {tile.grid->columns, tile.grid->rows, tile.row_begin, tile.column_begin}) {
    hash.Add(static_cast<std::uint64_t>(number));
  }
  for (const int beam : tile.beams) hash.Add(beam_hashes[static_cast<std::size_t>(beam)]);
  return hash.Value();
}

class Budget {
 public:
  explicit Budget(std::int64_t amount) : left_(std::max<std::int64_t>(amount, 0)) {}

  bool Take(std::int64_t amount) {
    std::int64_t left = left_;
    while (left >= amount) {
      if (left_.compare_exchange_weak(left, left - amount)) return true;
    }
    return false;
  }
  void GiveBack(std::int64_t amount) { left_ += amount; }

 private:
  std::atomic<std::int64_t> left_;
};

class TileSampler {
 public:
  TileSampler(const LumaBeamSet& beams, const LumaDetail& detail, Budget& samples, Budget& cells)
      : beams_(beams), detail_(detail), sample_budget_(samples), cell_budget_(cells) {}

  LumaTileResult SampleReceiverCells(const LumaTile& tile) {
    tile_ = &tile;
    result_ = {.hash = tile.hash};
    result_.cells.reserve(static_cast<std::size_t>(tile.Cells()));
    const LumaGrid& grid = *tile.grid;
    std::array<LumaSample, kTileColumns + 1> above;
    std::array<LumaSample, kTileColumns + 1> below;
    const auto sample_row = [&](int row, auto& samples) {
      for (int c = tile.column_begin; c <= tile.column_end; ++c) {
        samples[static_cast<std::size_t>(c - tile.column_begin)] =
            SampleLumaPoint(static_cast<double>(c) / grid.columns, static_cast<double>(row) / grid.rows);
      }
    };
    sample_row(tile.row_begin, above);
    for (int row = tile.row_begin; row < tile.row_end; ++row) {
      sample_row(row + 1, below);
      for (int c = tile.column_begin; c < tile.column_end; ++c) {
        const auto i = static_cast<std::size_t>(c - tile.column_begin);
        const Bounds bounds{static_cast<double>(c) / grid.columns, static_cast<double>(row) / grid.rows,
                            static_cast<double>(c + 1) / grid.columns,
                            static_cast<double>(row + 1) / grid.rows};
        RefineLumaCell({above[i], above[i + 1], below[i + 1], below[i]}, bounds, 0);
      }
      above = below;
    }
    return std::move(result_);
  }

 private:
  struct Bounds {
    double u0, v0, u1, v1;
  };

  LumaSample SampleLumaPoint(double u, double v) {
    ++result_.samples;
    const Vector3D on_surface = tile_->grid->At(u, v);
    LumaSample sample{on_surface + tile_->grid->lift};
    if (!tile_->beams.empty()) sample.lux = LuxFromFrustums(beams_, PointToEngine(on_surface), tile_->beams);
    result_.peak = std::max(result_.peak, sample.lux);
    return sample;
  }

  // At the border of a beam or of a shadow, and where the light changes by more than 6 %.
  bool WantsRefinement(const LumaCell& cell, int depth) const {
    if (depth >= detail_.refinement) return false;
    const double edge =
        std::max((cell[1].place - cell[0].place).Length(), (cell[3].place - cell[0].place).Length());
    if (edge < kSmallestCell) return false;
    const auto [low, high] = std::minmax({cell[0].lux, cell[1].lux, cell[2].lux, cell[3].lux});
    return high > 0 && (low <= 0 || high - low > 0.06 * high);
  }

  bool TakeBudget() {
    constexpr int kNewSamples = 5;
    constexpr int kNewCells = 3;
    if (!sample_budget_.Take(kNewSamples)) return false;
    if (cell_budget_.Take(kNewCells)) return true;
    sample_budget_.GiveBack(kNewSamples);
    return false;
  }

  void RefineLumaCell(const LumaCell& cell, const Bounds& b, int depth) {
    const bool refine = WantsRefinement(cell, depth);
    if (refine && TakeBudget()) {
      const double u = (b.u0 + b.u1) / 2;
      const double v = (b.v0 + b.v1) / 2;
      const LumaSample first = SampleLumaPoint(u, b.v0);
      const LumaSample last = SampleLumaPoint(u, b.v1);
      const LumaSample left = SampleLumaPoint(b.u0, v);
      const LumaSample right = SampleLumaPoint(b.u1, v);
      const LumaSample centre = SampleLumaPoint(u, v);
      RefineLumaCell({cell[0], first, centre, left}, {b.u0, b.v0, u, v}, depth + 1);
      RefineLumaCell({first, cell[1], right, centre}, {u, b.v0, b.u1, v}, depth + 1);
      RefineLumaCell({centre, right, cell[2], last}, {u, v, b.u1, b.v1}, depth + 1);
      RefineLumaCell({left, centre, last, cell[3]}, {b.u0, v, u, b.v1}, depth + 1);
      return;
    }
    result_.partial |= refine;
    const bool lit = std::ranges::any_of(cell, [](const LumaSample& sample) { return sample.lux > 0; });
    if (lit || detail_.show_unlit) result_.cells.push_back(cell);
  }

  const LumaBeamSet& beams_;
  const LumaDetail& detail_;
  Budget& sample_budget_;
  Budget& cell_budget_;
  const LumaTile* tile_ = nullptr;
  LumaTileResult result_;
};

// When all grids together have too many points, all of them get coarser by the same factor.
bool KeepGridBudget(std::vector<Stretch>& stretches) {
  double points = 0;
  for (const Stretch& stretch : stretches) {
    for (const LumaGrid& grid : stretch.grids) points += (grid.columns + 1.0) * (grid.rows + 1.0);
  }
  if (points <= kLumaGridPoints) return true;
  const double factor = std::sqrt(kLumaGridPoints / points);
  for (Stretch& stretch : stretches) {
    for (LumaGrid& grid : stretch.grids) {
      grid.columns = std::max(static_cast<int>(grid.columns * factor), 1);
      grid.rows = std::max(static_cast<int>(grid.rows * factor), 1);
    }
  }
  return false;
}

// Calls the body for every item, on all cores.
template <class Body>
void ForEach(std::size_t count, const Body& body) {
  ForStretches(count, 1, [&](std::size_t begin, std::size_t end) {
    for (std::size_t i = begin; i < end; ++i) body(i);
  });
}

}  // namespace

void BuildLumaMap(LumaMap& map, std::span<const LumaPolygon> polygons, const LumaBeamSet& beams,
                  std::span<const std::uint64_t> beam_hashes, const LumaDetail& detail) {
  const auto known = std::move(map.known);
  map = {};

  // A grid over every polygon that may be lit ...
  std::vector<Stretch> stretches((polygons.size() + kStretch - 1) / kStretch);
  ForEach(stretches.size(), [&](std::size_t i) {
    const std::size_t first = i * kStretch;
    for (const LumaPolygon& polygon : polygons.subspan(first, std::min(kStretch, polygons.size() - first))) {
      if (const auto grid = LayGrid(polygon, beams, detail)) stretches[i].grids.push_back(*grid);
    }
  });
  map.partial = !KeepGridBudget(stretches);

  // ... is cut into tiles, each with the beams that may reach it.
  ForEach(stretches.size(), [&](std::size_t i) {
    Stretch& stretch = stretches[i];
    for (const LumaGrid& grid : stretch.grids) BuildReceiverLumaMap(grid, beams, detail.show_unlit, stretch);
    for (LumaTile& tile : stretch.tiles) {
      tile.beams = std::span(stretch.beams).subspan(tile.first_beam, tile.beam_count);
      tile.hash = HashOf(tile, beam_hashes, detail);
    }
  });

  // Tiles in the same light as before keep their cells, unless those had to stay coarse.
  struct Measurement {
    const LumaTile* tile;
    std::size_t place;
  };
  std::vector<Measurement> missing;
  std::vector<std::uint64_t> keys;
  std::int64_t samples = 0;
  std::int64_t cells = 0;
  for (const Stretch& stretch : stretches) {
    for (const LumaTile& tile : stretch.tiles) {
      const auto found = known.find(tile.key);
      const bool usable = found != known.end() && found->second->hash == tile.hash && !found->second->partial;
      if (usable) {
        samples += found->second->samples;
        cells += static_cast<std::int64_t>(found->second->cells.size());
      } else {
        missing.push_back({&tile, map.tiles.size()});
        samples += tile.Samples();
        cells += tile.Cells();
      }
      map.tiles.push_back(usable ? found->second : nullptr);
      keys.push_back(tile.key);
    }
  }

  // The others are measured. What the budgets leave goes into refining them.
  Budget sample_budget(kLumaSamples - samples);
  Budget cell_budget(kLumaCells - cells);
  ForEach(missing.size(), [&](std::size_t i) {
    TileSampler sampler(beams, detail, sample_budget, cell_budget);
    map.tiles[missing[i].place] =
        std::make_shared<const LumaTileResult>(sampler.SampleReceiverCells(*missing[i].tile));
  });

  map.measured_tiles = missing.size();
  map.known.reserve(map.tiles.size());
  for (std::size_t i = 0; i < map.tiles.size(); ++i) {
    const LumaTileResult& tile = *map.tiles[i];
    map.partial |= tile.partial;
    map.samples += tile.samples;
    map.cells += tile.cells.size();
    map.known[keys[i]] = map.tiles[i];
  }
}

}  // namespace halvo
