/*
 * Lays out the viewport's cards in pixels. LayoutHudCards places the first card, lets the grid
 * grow away from the nearer edges and shrinks the diagrams to the room left. Centre and IsOnCard
 * read that result, so they need a grid that it has filled. LayoutHudButtonRow then arranges the
 * head of a single card around its diagram's centre, and HandleAt finds the button under a point.
 */
#include "projector/view/hud_cards.h"

#include <algorithm>
#include <cmath>

namespace halvo {
namespace {

constexpr double kSide = 12;  // between a card and the view's edge
constexpr double kAbove = 40;
constexpr double kBelow = 42;
constexpr double kGapAcross = 6;
constexpr double kGapDown = 12;
constexpr double kCardOfSize = 1.7;

struct Rows {
  int columns = 1;
  int rows = 1;
};

// Takes as many columns as fit at the smallest size, up to ten. With 400 pixels across and a size
// of 34, 406 / 63.8 gives 6 columns, so 8 cards need 2 rows. The count must be at least 1, or the
// limits of the clamp would cross.
Rows FitRows(int count, double room_across, double smallest_size) {
  Rows fit;
  if (room_across > 0) {
    const double columns = (room_across + kGapAcross) / (kCardOfSize * smallest_size + kGapAcross);
    fit.columns = static_cast<int>(std::clamp(columns, 1.0, std::min(count, 10) + 0.0));
  }
  fit.rows = (count + fit.columns - 1) / fit.columns;
  // Never more than three rows: 20 cards in 5 columns would need 4, so they get 7 columns instead,
  // whatever the width.
  if (fit.rows >= 4) fit = {(count + 2) / 3, 3};
  return fit;
}

}  // namespace

HudCardGrid LayoutHudCards(const host::View::Frame& frame, int count, const HudPlacement& placement) {
  constexpr double kOriginalSize = 76;
  constexpr double kSmallestSize = 34;
  HudCardGrid grid;
  grid.count = std::max(1, count);
  grid.header = PrefHudButtonSize() + 4 + 10 + 13 + 8;
  const double wanted = placement.scale * kOriginalSize;
  grid.card_width = kCardOfSize * wanted;
  grid.card_height = grid.card_width + grid.header;

  const double left = frame.left + kSide, top = frame.top + kAbove;
  const double right = frame.right - kSide, bottom = frame.bottom - kBelow;
  // In a view too small for a card the range shrinks to a single point instead of turning
  // negative.
  grid.room = {left, std::max(left, right - grid.card_width), top, std::max(top, bottom - grid.card_height)};
  grid.origin = {left + (grid.room.highest_x - left) * placement.x,
                 top + (grid.room.highest_y - top) * placement.y};
  // Judged by the middle of the first card: past the view's middle, the grid grows back to the
  // left, and likewise upwards.
  grid.from_right = grid.origin.x + grid.card_width / 2 > (frame.left + frame.right) / 2.0;
  grid.from_bottom = grid.origin.y + grid.card_height / 2 > (frame.top + frame.bottom) / 2.0;

  // Counted from the first card's outer edge, so the room includes that card.
  const double across = grid.from_right ? grid.origin.x + grid.card_width - left : right - grid.origin.x;
  const double down = grid.from_bottom ? grid.origin.y + grid.card_height - top : bottom - grid.origin.y;
  // A user's scale may ask for less than the usual minimum: 0.3 wants 22.8, which then is the
  // minimum itself.
  const double smallest = std::min(kSmallestSize, wanted);
  const auto [columns, rows] = FitRows(grid.count, across, smallest);
  grid.columns = columns;
  // Solves the grid's height and width for the size. With 300 down, 2 rows and a header of 60,
  // (312 / 2 - 60 - 12) / 1.7 gives 49.4. The smallest size wins over the fit.
  grid.size =
      std::max(smallest, std::min({((down + kGapDown) / rows - grid.header - kGapDown) / kCardOfSize,
                                   ((across + kGapAcross) / columns - kGapAcross) / kCardOfSize, wanted}));
  grid.half_width = kCardOfSize * grid.size / 2;
  grid.step = {kCardOfSize * grid.size + kGapAcross, grid.header + kCardOfSize * grid.size + kGapDown};
  return grid;
}

// Cards fill row by row: card 7 in 3 columns is in column 1, row 2. From the right or bottom it
// measures from the far edge of the full-sized card, so the first one keeps its corner when the
// diagrams shrink.
Point2 HudCardGrid::Centre(int card) const {
  const double across = card % columns * step.x, down = card / columns * step.y;
  return {from_right ? origin.x + card_width - half_width - across : origin.x + half_width + across,
          from_bottom ? origin.y + card_height - half_width - down : origin.y + header + half_width + down};
}

bool HudCardGrid::IsOnCard(double x, double y) const {
  for (int card = 0; card < count; ++card) {
    const Point2 centre = Centre(card);
    // The header counts as part of the card, the gaps between cards don't.
    if (std::abs(x - centre.x) <= half_width && y >= centre.y - half_width - header &&
        y <= centre.y + half_width) {
      return true;
    }
  }
  return false;
}

HudButtonRow LayoutHudButtonRow(bool buttons_shown, const Point2& centre, double radius) {
  constexpr int kButtons = HudButtonRow::kHandles.size();
  const double width = 2 * radius;
  HudButtonRow row;
  // At a radius of 64.6 and a preferred size of 20, the buttons stay at 20 and the gaps become
  // (131.2 - 100) / 4 = 7.8.
  row.size = std::max(10.0, std::min((width + 8 - 6 - 16) / kButtons, PrefHudButtonSize()));
  row.gap = std::max(4.0, (width + 2 - kButtons * row.size) / (kButtons - 1));
  row.first = {centre.x - (kButtons * row.size + (kButtons - 1) * row.gap) / 2 + row.size / 2,
               centre.y - radius - 4 - row.size / 2};
  // Without buttons the name's band moves down towards the diagram, and the frame, which starts 3
  // above it, shrinks along.
  const double band_top = buttons_shown ? row.first.y - row.size / 2 - 23 : centre.y - radius - 4 - 13;
  row.band = {centre.x - radius, band_top, centre.x + radius,
              buttons_shown ? row.first.y - row.size / 2 - 2 : band_top + 23};
  row.frame = {centre.x - radius - 4, band_top - 3, centre.x + radius + 4, centre.y + radius + 4};
  return row;
}

// The row has its place even when the buttons are hidden, so the caller must know whether they are
// shown. A point in a gap hits none.
std::optional<int> HudButtonRow::HandleAt(double x, double y) const {
  if (std::abs(y - first.y) > size / 2) return std::nullopt;
  for (std::size_t slot = 0; slot < kHandles.size(); ++slot) {
    if (std::abs(x - Button(static_cast<int>(slot)).x) <= size / 2) return kHandles[slot];
  }
  return std::nullopt;
}

}  // namespace halvo
