/*
 * BuildLumaMap turns polygons into cells with measured light. LayGrids puts grids over their
 * faces, KeepGridBudget coarsens these if they have too many points together, BuildReceiverLumaMap
 * cuts them into tiles, and TileSampler measures those tiles that the previous map can't supply.
 * The steps have to run in this order, because tiles point into the lists of grids and beams that
 * were filled before. Threads share two atomic budgets; otherwise each writes to a stretch or a
 * place in the map of its own.
 */
#include "rules/light/luma_tiles.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <optional>
#include <utility>

#include "engine/beam/scene_axes.h"
#include "engine/geometry/parallel.h"
#include "engine/geometry/point2.h"
#include "engine/geometry/space_box.h"
#include "rules/light/word_hash.h"

namespace halvo {
namespace {

constexpr int kMostCells = 64;  // along each side of a polygon
constexpr int kTileColumns = 8;
constexpr int kTileRows = 4;
constexpr double kSmallestCell = 0.15;  // that is still refined

// One face of a polygon with a grid laid over it: u runs from its first corner to the second, v to the last.
struct LumaGrid {
  const LumaPolygon* polygon = nullptr;
  std::array<Vector3D, 4> corners;  // of all of it, or of the triangle that is the half of a bent one
  bool is_second_half = false;
  bool is_back = false;  // seen from where the corners run the other way round
  Vector3D normal;       // away from the face
  int columns = 0;
  int rows = 0;

  // Interpolates between the four corners, with u and v from 0 to 1. In half of a bent polygon the
  // last two corners are the same, so the whole row at v = 1 falls on that one point.
  Vector3D At(double u, double v) const {
    const auto& [a, b, c, d] = corners;
    return (a * (1 - u) + b * u) * (1 - v) + (d * (1 - u) + c * u) * v;
  }
  bool IsReachedFrom(const ProjectorFrustum& frustum) const {
    return LightsFace(frustum, PointToEngine(corners[0]), SwapYAndZ(normal));
  }
};

struct LumaTile {
  const LumaGrid* grid = nullptr;
  int row_begin = 0, row_end = 0;
  int column_begin = 0, column_end = 0;
  // Kept as a position and a count at first: the stretch's list still grows while tiles are cut,
  // and a span into it would dangle once the list moves.
  std::size_t first_beam = 0, beam_count = 0;  // in the list of its stretch
  std::span<const int> beams = {};
  std::uint64_t key = 0;
  std::uint64_t hash = 0;

  std::int64_t Cells() const { return std::int64_t{row_end - row_begin} * (column_end - column_begin); }
  // Counts the corners of the cells, which neighbours share: a full tile of 8 x 4 cells has 9 x 5
  // = 45.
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

// At a cell size of 10, a length of 95 gives 10 cells and one of 1000 gives 64 instead of 100. It
// is limited while still a double, so the conversion to int can't overflow.
int CellsAlong(double length, double cell_size) {
  return static_cast<int>(std::clamp(std::ceil(length / cell_size), 1.0, double{kMostCells}));
}

// Nothing for a face that no beam reaches unless those are shown too.
std::optional<LumaGrid> LayGrid(LumaGrid face, double extent, const LumaBeamSet& beams,
                                const LumaDetail& detail) {
  const auto& [a, b, c, d] = face.corners;
  SpaceBox box;
  for (const Vector3D& corner : face.corners) box.Add(PointToEngine(corner));
  // The box of a flat face can have no thickness at all, so it is widened a little before the
  // test. The extent is in centimetres and the box in metres: 200 cm give a margin of 0.0201 m,
  // about 1 % of the extent.
  const double margin = 0.0001 * extent + 0.0001;
  const Vector3D around{margin, margin, margin};
  const bool lit = std::ranges::any_of(beams.frustums, [&](const ProjectorFrustum& frustum) {
    return face.IsReachedFrom(frustum) && FrustumMayTouchBox(frustum, box.low - around, box.high + around);
  });
  if (!lit && !detail.show_unlit) return std::nullopt;

  const double cell_size = std::max(detail.cell_size, 0.2);
  // An unlit face gets a single cell, since there is no change of light on it to resolve. Opposite
  // sides may differ in length; the longer one decides, so that cells don't exceed the wanted size
  // there.
  face.columns = lit ? CellsAlong(std::max((b - a).Length(), (c - d).Length()), cell_size) : 1;
  face.rows = lit ? CellsAlong(std::max((d - a).Length(), (c - b).Length()), cell_size) : 1;
  return face;
}

// Over both faces of a polygon. One without an area has none.
void LayGrids(const LumaPolygon& polygon, const LumaBeamSet& beams, const LumaDetail& detail,
              std::vector<LumaGrid>& grids) {
  const auto& [a, b, c, d] = polygon.corners;
  // The sum of the cross products of both triangles, as long as twice the area of a flat polygon.
  // For a triangle d equals c and the second product is zero. The negated comparisons below also
  // turn away corners that are no numbers.
  const Vector3D normal = Cross(b - a, c - a) + Cross(c - a, d - a);
  const double length = normal.Length();
  const double extent = std::max({(b - a).Length(), (c - d).Length(), (d - a).Length(), (c - b).Length()});
  if (!(length >= 1e-12) || !(extent >= 1e-9) || !std::isfinite(extent)) return;

  const auto lay = [&](const std::array<Vector3D, 4>& corners, const Vector3D& front, bool is_second_half) {
    for (const bool is_back : {false, true}) {
      const LumaGrid face{.polygon = &polygon,
                          .corners = corners,
                          .is_second_half = is_second_half,
                          .is_back = is_back,
                          .normal = is_back ? -front : front};
      if (const auto grid = LayGrid(face, extent, beams, detail)) grids.push_back(*grid);
    }
  };
  // Divided by the length of the normal, the product is how far d lies off the plane through a. At
  // an extent of 100 cm, up to 0.01 cm still counts as flat.
  const bool is_flat = std::abs(Dot(d - a, normal)) <= 1e-4 * extent * length;
  if (is_flat) return lay(polygon.corners, normal * (1 / length), false);
  // Bent, it is the two triangles that everybody else sees.
  const auto lay_half = [&](const Vector3D& second, const Vector3D& third, bool is_second_half) {
    // Each half has a normal of its own, and one without an area is left out. The third corner is
    // given twice to make up the four that a grid needs.
    const Vector3D across = Cross(second - polygon.corners[0], third - polygon.corners[0]);
    if (across.Length() >= 1e-12) {
      lay({polygon.corners[0], second, third, third}, across * (1 / across.Length()), is_second_half);
    }
  };
  lay_half(b, c, false);
  lay_half(c, d, true);
}

// Expects the final columns and rows of the grid, so it must come after KeepGridBudget. It appends
// the beams of one tile after those of another to the stretch's list; a tile that is skipped has
// added none, so no gaps arise.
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
        const ProjectorFrustum& frustum = beams.frustums[i];
        if (grid.IsReachedFrom(frustum) && FrustumMayTouchPoints(frustum, corners)) {
          stretch.beams.push_back(static_cast<int>(i));
        }
      }
      tile.beam_count = stretch.beams.size() - tile.first_beam;
      if (tile.beam_count == 0 && !show_unlit) continue;
      const LumaPolygon& polygon = *grid.polygon;
      const std::uint64_t part = (grid.is_second_half ? 1U : 0U) + (grid.is_back ? 2U : 0U);
      // Tells tiles apart within a polygon: columns and rows stay below 64, so column + 1024 * row
      // is below 131072, and with a part of at most 3 the sum stays below 1048583. The back of a
      // second half at column 8, row 4 gets 8 + 4096 + 393216 = 397320. Across polygons the number
      // may wrap around, so a match is confirmed by the tile's hash.
      tile.key = static_cast<std::uint64_t>(column) + 1024 * static_cast<std::uint64_t>(row) + 131072 * part +
                 1048583 * (static_cast<std::uint64_t>(polygon.index) + 1000003 * polygon.surface_hash);
      stretch.tiles.push_back(tile);
    }
  }
}

// Has to cover whatever the cells depend on, or a later map would keep outdated ones. The cell
// size is left out because it acts only through the columns and rows, and the ends of the tile
// follow from its beginning and those two.
std::uint64_t HashOf(const LumaTile& tile, std::span<const std::uint64_t> beam_hashes,
                     const LumaDetail& detail) {
  WordHash hash;
  hash.Add(static_cast<std::uint64_t>(detail.refinement));
  hash.Add(detail.show_unlit);
  hash.Add(tile.grid->polygon->surface_hash);
  for (const Vector3D& corner : tile.grid->corners) {
    for (const double coordinate : {corner.x, corner.y, corner.z}) hash.AddReal(coordinate);
  }
  for (const int number : {tile.grid->columns, tile.grid->rows, tile.row_begin, tile.column_begin}) {
    hash.Add(static_cast<std::uint64_t>(number));
  }
  hash.Add(tile.grid->is_back);
  for (const int beam : tile.beams) hash.Add(beam_hashes[static_cast<std::size_t>(beam)]);
  return hash.Value();
}

// An amount that several threads draw from. A request is met in full or not at all, and a negative
// start counts as nothing left.
class Budget {
 public:
  explicit Budget(std::int64_t amount) : left_(std::max<std::int64_t>(amount, 0)) {}

  bool Take(std::int64_t amount) {
    std::int64_t left = left_;
    while (left >= amount) {
      // If another thread was faster, this fails and loads the current amount into left, so the
      // loop tests again whether enough remains.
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

  // Measures a tile row by row and keeps just two rows of corners, so that cells within the tile
  // share their samples. These samples aren't drawn from the budget here: BuildLumaMap has already
  // subtracted them. Only refining and cutting have to ask.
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
        // Corners go around the cell: 0 at (u0, v0), 1 at (u1, v0), 2 at (u1, v1), 3 at (u0, v1).
        // Refining, cutting and the final swap for back faces all rely on this order.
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
    LumaSample sample{tile_->grid->At(u, v)};
    if (!tile_->beams.empty())
      sample.lux = LuxFromFrustums(beams_, PointToEngine(sample.place), tile_->beams);
    result_.peak = std::max(result_.peak, sample.lux);
    return sample;
  }

  // At the border of a beam or of a shadow, and where the light changes by more than 6 %.
  static bool Differs(double lux, double other) {
    const auto [low, high] = std::minmax(lux, other);
    // 100 and 93 lux differ, as 7 is more than 6 % of 100; 100 and 95 don't. Two dark places never
    // do, while dark against lit always does.
    return high > 0 && (low <= 0 || high - low > 0.06 * high);
  }

  static bool IsEndOfLight(double lux, double other) { return (lux > 0) != (other > 0); }

  bool WantsRefinement(const LumaCell& cell, int depth) const {
    if (depth >= detail_.refinement) return false;
    const double edge =
        std::max((cell[1].place - cell[0].place).Length(), (cell[3].place - cell[0].place).Length());
    if (edge < kSmallestCell) return false;
    const auto [low, high] = std::minmax({cell[0].lux, cell[1].lux, cell[2].lux, cell[3].lux});
    return Differs(low, high);
  }

  // Both budgets or neither: samples that were taken are returned when the cells run out, so that
  // other tiles can still use them.
  bool TakeBudget(int samples, int cells) {
    if (!sample_budget_.Take(samples)) return false;
    if (cell_budget_.Take(cells)) return true;
    sample_budget_.GiveBack(samples);
    return false;
  }

  void RefineLumaCell(const LumaCell& cell, const Bounds& b, int depth) {
    const bool refine = WantsRefinement(cell, depth);
    // Quartering takes five new points, the middles of the four sides and the centre, and puts
    // four cells in the place of one, hence three more.
    if (refine && TakeBudget(5, 3)) {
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
    // A cell that was refused its budget is emitted whole, and the tile is marked partial so that
    // the next map measures it again. Cutting is left to cells that need no further refinement,
    // and is off when refinement is 0.
    result_.partial |= refine;
    if (refine || detail_.refinement == 0 || !CutAtBorder(cell, b)) Emit(cell);
  }

  // Where the light ends between two corners: a place with the light on either side.
  struct Border {
    LumaSample before;
    LumaSample behind;
  };
  // Each step halves the stretch in question, so four leave a sixteenth of the side: 1 cm of 16.
  static constexpr int kBorderSteps = 4;

  // Nothing where it only fades.
  std::optional<Border> FindBorder(LumaSample before, const Point2& from, LumaSample behind,
                                   const Point2& to) {
    double low = 0;
    double high = 1;
    for (int step = 0; step < kBorderSteps; ++step) {
      const double t = (low + high) / 2;
      const LumaSample middle = SampleLumaPoint(from.x + (to.x - from.x) * t, from.y + (to.y - from.y) * t);
      // Where the light ends, the middle replaces the end that is lit or dark like itself.
      // Otherwise it replaces the one closer in lux, which follows the jump if there is one.
      const bool is_before = IsEndOfLight(before.lux, behind.lux)
                                 ? !IsEndOfLight(before.lux, middle.lux)
                                 : std::abs(middle.lux - before.lux) < std::abs(middle.lux - behind.lux);
      (is_before ? before : behind) = middle;
      (is_before ? low : high) = t;
    }
    // A sharp border still differs after the halving. An even fade from 100 to 40 lux has shrunk
    // to 100 against 96.25 by now, less than 6 %, and counts as no border.
    if (!Differs(before.lux, behind.lux)) return std::nullopt;
    // Both samples get the same place but keep their own lux, so the pieces meet without a gap and
    // the brightness jumps there.
    before.place = behind.place = (before.place + behind.place) * 0.5;
    return Border{before, behind};
  }

  // The two sides of a cell, from corner to corner, on which the light differs like that; none for more or
  // fewer.
  template <class Test>
  static std::optional<std::pair<std::size_t, std::size_t>> SidesWhere(const LumaCell& cell, Test differs) {
    std::array<std::size_t, 2> sides{};
    std::size_t count = 0;
    for (std::size_t i = 0; i < 4; ++i) {
      if (!differs(cell[i].lux, cell[(i + 1) % 4].lux)) continue;
      if (count == sides.size()) return std::nullopt;
      sides[count++] = i;
    }
    if (count != sides.size()) return std::nullopt;
    return std::pair(sides[0], sides[1]);
  }

  // A cell that one border crosses becomes two pieces, so that slanted borders are straight. False for all
  // others.
  bool CutAtBorder(const LumaCell& cell, const Bounds& b) {
    // Near a lens the light also fades a lot within a cell: there the end of it counts.
    auto crossed = SidesWhere(cell, IsEndOfLight);
    if (!crossed) crossed = SidesWhere(cell, Differs);
    if (!crossed) return false;
    const auto [from, to] = *crossed;
    // Two searches of four samples each. Borders on neighbouring sides leave a triangle and a
    // pentagon, which take three cells instead of one; on opposite sides, two cells are enough.
    if (!TakeBudget(2 * kBorderSteps, 2)) {
      result_.partial = true;
      return false;
    }
    const std::array<Point2, 4> places{{{b.u0, b.v0}, {b.u1, b.v0}, {b.u1, b.v1}, {b.u0, b.v1}}};
    const auto border_on = [&](std::size_t side) {
      const std::size_t next = (side + 1) % 4;
      return FindBorder(cell[side], places[side], cell[next], places[next]);
    };
    const auto first = border_on(from);
    const auto second = border_on(to);
    if (!first || !second) return false;

    // The inner piece holds the corners between the two borders, the outer one the rest, wrapping
    // past corner 3. For sides 0 and 1 that is corner 1 against corners 2, 3 and 0. Each takes the
    // border samples from its own side of the light.
    std::vector<LumaSample> inner{first->behind};
    for (std::size_t i = from + 1; i <= to; ++i) inner.push_back(cell[i]);
    inner.push_back(second->before);
    std::vector<LumaSample> outer{second->behind};
    for (std::size_t i = to + 1; i <= from + 4; ++i) outer.push_back(cell[i % 4]);
    outer.push_back(first->before);
    for (const std::vector<LumaSample>& piece : {inner, outer}) {
      // A fan around the first point, two triangles per cell. Five points give 0, 1, 2, 3 and then
      // 0, 3, 4, 4, where the last corner is repeated to fill the cell.
      for (std::size_t i = 1; i + 1 < piece.size(); i += 2) {
        Emit({piece[0], piece[i], piece[i + 1], piece[std::min(i + 2, piece.size() - 1)]});
      }
    }
    return true;
  }

  void Emit(LumaCell cell) {
    const bool lit = std::ranges::any_of(cell, [](const LumaSample& sample) { return sample.lux > 0; });
    if (!lit && !detail_.show_unlit) return;
    // Exchanging two opposite corners reverses the way around, so that cells of a back face run
    // clockwise for those who look at that face.
    if (tile_->grid->is_back) std::swap(cell[1], cell[3]);
    result_.cells.push_back(cell);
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
  // The number of points grows with the square of the resolution, hence the root: at four times
  // the allowed points, 64 x 64 cells become 32 x 32.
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
  // Taken out before the map is cleared, as the old results are needed further down. Those that
  // aren't used again are released at the end.
  const auto known = std::move(map.known);
  map = {};

  // A grid over every face that may be lit ...
  std::vector<Stretch> stretches((polygons.size() + kStretch - 1) / kStretch);
  ForEach(stretches.size(), [&](std::size_t i) {
    const std::size_t first = i * kStretch;
    for (const LumaPolygon& polygon : polygons.subspan(first, std::min(kStretch, polygons.size() - first))) {
      LayGrids(polygon, beams, detail, stretches[i].grids);
    }
  });
  map.partial = !KeepGridBudget(stretches);

  // ... is cut into tiles, each with the beams that may reach it.
  ForEach(stretches.size(), [&](std::size_t i) {
    Stretch& stretch = stretches[i];
    for (const LumaGrid& grid : stretch.grids) BuildReceiverLumaMap(grid, beams, detail.show_unlit, stretch);
    for (LumaTile& tile : stretch.tiles) {
      // Only now has the list of beams stopped growing, so spans into it stay valid. The hash
      // reads them and must come after.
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
        // What every missing tile needs at the least is set aside before any is refined, so that
        // the first tiles can't use up the basic samples of later ones.
        samples += tile.Samples();
        cells += tile.Cells();
      }
      // An empty place keeps the order of the tiles. The threads below fill these places without
      // changing the vector's size, so they don't get in each other's way.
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
