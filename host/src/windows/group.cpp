/*
 * Arranges gadgets in a grid, draws them inside an optional title box and scrolls them if the
 * style asks for it. Measure turns the visible gadgets into columns and rows with their needs;
 * OwnNeed adds these up to the size the group wants, and Place shares out the real room with
 * Stretch and gives each gadget its cell. Scrolling is part of the layout: Place works the
 * scroller's offset into the gadgets' frames, so a scroll step asks the window for a new layout.
 */
#include "windows/group.h"

#include <numeric>

#include "windows/gadget_style.h"
#include "windows/window.h"

namespace host {
namespace {

bool GrowsAcross(Fit fit) {
  return fit == Fit::kAcross || fit == Fit::kBoth;
}
bool GrowsDown(Fit fit) {
  return fit == Fit::kDown || fit == Fit::kBoth;
}

constexpr int kTitledInset = 10;

// What is left over goes to those that grow, in equal parts; if none does, nobody gets it.
template <typename Track>
std::vector<int> Stretch(const std::vector<Track>& tracks, int room, int spacing) {
  std::vector<int> lengths;
  int rest = room - spacing * (static_cast<int>(tracks.size()) - 1);
  int growing = 0;
  for (const Track& track : tracks) {
    lengths.push_back(track.need);
    rest -= track.need;
    growing += track.grows;
  }
  for (size_t i = 0; i < tracks.size() && rest != 0 && growing > 0; ++i) {
    if (!tracks[i].grows) continue;
    // Dividing by the growers still to come leaves no pixel over: a rest of 31 for two gives 15,
    // then 16. A negative rest shrinks the growing tracks, but not below 0.
    const int share = rest / growing--;
    rest -= share;
    lengths[i] = std::max(lengths[i] + share, 0);
  }
  return lengths;
}

template <typename Track>
int Sum(const std::vector<Track>& tracks, int spacing) {
  int sum = tracks.empty() ? 0 : spacing * (static_cast<int>(tracks.size()) - 1);
  for (const Track& track : tracks) sum += track.need;
  return sum;
}

Rectangle InCell(const Rectangle& cell, Fit fit, const Size& need) {
  Rectangle frame = cell;
  if (!GrowsAcross(fit)) {
    frame.width = std::min(need.width, cell.width);
    if (fit == Fit::kRight) frame.x = cell.Right() - frame.width;
  }
  if (!GrowsDown(fit)) {
    frame.height = std::min(need.height, cell.height);
    frame.y += (cell.height - frame.height) / 2;
  }
  return frame;
}

}  // namespace

GroupGadget::GroupGadget(int32_t id, const GroupStyle& style)
    : Gadget(id, {.fit = style.fit}), style_(style) {}

void GroupGadget::Add(std::shared_ptr<Gadget> gadget) {
  // A group outside a window leaves this to its own Enter. It has to come before the move below,
  // which empties the pointer.
  if (GetWindow()) gadget->Enter(*GetWindow(), this);
  gadgets_.push_back(std::move(gadget));
}

void GroupGadget::Empty() {
  // Taken out first, so that whatever a leaving gadget sets off finds the group empty already,
  // while this list keeps the gadgets alive until all have left.
  const auto leaving = std::move(gadgets_);
  gadgets_.clear();
  for (const auto& gadget : leaving) gadget->Leave();
}

// Without margins, title and frame.
Rectangle GroupGadget::Inner(const Rectangle& frame) const {
  Rectangle inner = frame;
  if (!style_.title.empty()) {
    const int inset = ScaledPixels(kTitledInset);
    inner = inner.Inside(inset, FontHeight(FontId::kPlain) + inset / 2, inset, inset);
  }
  const Margins& margins = style_.margins;
  return inner.Inside(ScaledPixels(margins.left), ScaledPixels(margins.top), ScaledPixels(margins.right),
                      ScaledPixels(margins.bottom));
}

GroupGadget::Grid GroupGadget::Measure() {
  Grid grid;
  const auto columns = static_cast<size_t>(std::max(style_.columns, 1));
  for (const auto& gadget : gadgets_) {
    if (gadget->hidden) continue;
    // Counts only the visible ones: with 3 columns, five of them get the columns 0, 1, 2, 0, 1 and
    // make two rows.
    const size_t column = grid.gadgets.size() % columns;
    if (column == 0) grid.rows.emplace_back();
    if (grid.columns.size() <= column) grid.columns.emplace_back();
    const Size need = gadget->Need();
    const Fit fit = gadget->GetCell().fit;
    grid.columns[column].need = std::max(grid.columns[column].need, need.width);
    // A gadget set to the right needs a column that grows, or there would be no spare width to
    // move it across.
    grid.columns[column].grows |= GrowsAcross(fit) || fit == Fit::kRight;
    grid.rows.back().need = std::max(grid.rows.back().need, need.height);
    grid.rows.back().grows |= GrowsDown(fit);
    grid.gadgets.push_back(gadget);
  }
  return grid;
}

Size GroupGadget::OwnNeed() {
  const Grid grid = Measure();
  constexpr int kAny = 10000;
  // Finds the border by what Inner takes from a frame that is large enough: with margins of 8 at
  // the left and right, 9984 of 10000 remain and 16 are added to the width.
  const Rectangle inner = Inner({0, 0, kAny, kAny});
  Size need{Sum(grid.columns, ScaledPixels(style_.spacing.width)) + kAny - inner.width,
            Sum(grid.rows, ScaledPixels(style_.spacing.height)) + kAny - inner.height};
  if (!style_.title.empty()) {
    need.width =
        std::max(need.width, TextWidth(style_.title, FontId::kPlain) + 3 * ScaledPixels(kTitledInset));
  }
  if (style_.scrolls) {
    // The bar's width is counted even while no bar is needed, so the need doesn't change when one
    // appears.
    need.width += Scroller::BarWidth();
    need.height = std::min(need.height, ScaledPixels(style_.height));
  }
  return need;
}

void GroupGadget::Place(const Rectangle& frame) {
  Gadget::Place(frame);
  const Grid grid = Measure();
  Rectangle inner = Inner(frame);
  const int across = ScaledPixels(style_.spacing.width), down = ScaledPixels(style_.spacing.height);
  if (style_.scrolls) {
    const int needed = Sum(grid.rows, down);
    // SetExtent clamps the offset to the new height, so Offset is read after it. With 300 needed,
    // 200 in sight and an offset of 50, the rows start 50 above the visible part and still get all
    // 300.
    inner = scroller_.SetExtent(inner, needed);
    inner.y -= scroller_.Offset();
    inner.height = std::max(inner.height, needed);
  }
  const std::vector<int> widths = Stretch(grid.columns, inner.width, across);
  const std::vector<int> heights = Stretch(grid.rows, inner.height, down);
  Rectangle cell = inner;
  for (size_t i = 0; i < grid.gadgets.size(); ++i) {
    const size_t column = i % widths.size(), row = i / widths.size();
    if (column == 0) cell.x = inner.x;
    cell.width = widths[column];
    cell.height = heights[row];
    Gadget& gadget = *grid.gadgets[i];
    gadget.Place(InCell(cell, gadget.GetCell().fit, gadget.Need()));
    cell.x += cell.width + across;
    if (column + 1 == widths.size()) cell.y += cell.height + down;
  }
}

void GroupGadget::Draw(Canvas& canvas, const Rectangle& seen) {
  if (!style_.title.empty()) {
    const GadgetColours colours = CurrentColours();
    const Font font = FontId::kPlain;
    const Rectangle& frame = Frame();
    DrawBox(canvas, frame.Inside(0, FontHeight(font) / 2, 0, 0), colours.background, colours.edge);
    canvas.SetFont(font);
    canvas.DrawText({frame.x + ScaledPixels(kTitledInset), frame.y}, " " + style_.title + " ",
                    Mix(colours.background, colours.text, 0.75), colours.background);
  }
  const Rectangle inside = style_.scrolls ? Inner(Frame()).Common(seen) : seen;
  for (const auto& gadget : gadgets_) gadget->Paint(canvas, inside);
  if (!style_.scrolls || inside.IsEmpty()) return;
  // Set anew for the bar, since gadgets such as text fields set a clip of their own. Its corners
  // are inclusive, hence the - 1.
  canvas.SetClip({inside.x, inside.y}, {inside.Right() - 1, inside.Bottom() - 1});
  scroller_.Draw(canvas);
}

void GroupGadget::Reveal(const Gadget& gadget) {
  if (!style_.scrolls) return;
  // Frames have the offset taken off already; adding it gives the place within the content.
  const int top = gadget.Frame().y - Inner(Frame()).y + scroller_.Offset();
  if (scroller_.Reveal(top, gadget.Frame().height)) GetWindow()->LayoutChanged();
}

bool GroupGadget::Input(const InputEvent& event) {
  if (!style_.scrolls) return false;
  InputEvent inner = event;
  // The event counts from the group's frame, the scroller from the inner one.
  inner.x -= Inner(Frame()).x - Frame().x;
  inner.y -= Inner(Frame()).y - Frame().y;
  return scroller_.Input(inner, [this] {
    if (GetWindow()) GetWindow()->LayoutChanged();
  });
}

void GroupGadget::Prepare() {
  // A copy, because drawing an area runs module code that may add or remove gadgets.
  const auto gadgets = gadgets_;
  for (const auto& gadget : gadgets) {
    if (!gadget->hidden) gadget->Prepare();
  }
}
void GroupGadget::SceneChanged() {
  const auto gadgets = gadgets_;  // one may rebuild the others
  for (const auto& gadget : gadgets) {
    if (gadget->GetWindow()) gadget->SceneChanged();
  }
}

void GroupGadget::LookChanged() {
  for (const auto& gadget : gadgets_) gadget->LookChanged();
}

void GroupGadget::Enter(Window& window, Gadget* parent) {
  Gadget::Enter(window, parent);
  for (const auto& gadget : gadgets_) gadget->Enter(window, this);
}
void GroupGadget::Leave() {
  Gadget::Leave();
  for (const auto& gadget : gadgets_) gadget->Leave();
}

Gadget* GroupGadget::Find(const std::function<bool(Gadget&)>& is_it) {
  if (is_it(*this)) return this;
  for (const auto& gadget : gadgets_) {
    if (Gadget* found = gadget->Find(is_it)) return found;
  }
  return nullptr;
}

Gadget* GroupGadget::At(Point place) {
  if (!Gadget::At(place)) return nullptr;
  // Gadgets scrolled out of sight still have frames there and must not be hit.
  if (style_.scrolls && !Inner(Frame()).Contains(place)) return this;
  for (auto gadget = gadgets_.rbegin(); gadget != gadgets_.rend(); ++gadget) {
    if (Gadget* found = (*gadget)->At(place)) return found;
  }
  return this;
}

}  // namespace host
