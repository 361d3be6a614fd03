/*
 * Draws the manager's header and toolbar and lays the clickable zones while drawing, so what can
 * be pressed always follows from the last layout. The setters store new values and ask for a
 * redraw. A zone carries an action code; those of the toolbar also carry the button's index, which
 * Tick reads back to find the button under the pointer.
 */
#include "windows/manager/manager_bars.h"

#include <algorithm>

#include "windows/manager/manager_glyphs.h"

namespace halvo {
namespace {

struct ManagerToolbarButton {
  const char* label;
  ManagerActionCode code;
};
constexpr std::array<ManagerToolbarButton, 2> kButtons{
    {{"Group", ManagerActionCode::kGroupSelected}, {"Ungroup", ManagerActionCode::kUngroupSelected}}};

}  // namespace

void ManagerHeaderArea::Show(const ManagerCount& count, int total) {
  // Compares just what DrawPane shows, so an update that changes neither the numbers nor the
  // switch costs no redraw.
  if (count.live == count_.live && count.all_cut == count_.all_cut && total == total_) return;
  count_ = count;
  total_ = total;
  Redraw();
}

void ManagerHeaderArea::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  // The gradient stops one pixel short, leaving the bottom row to the accent line.
  FillVerticalGradient(canvas, {0, 0, Width(), Height() - 1}, Mix(colours.base, colours.ink, 0.09),
                       colours.band);
  FillBox(canvas, {0, Height() - 1, Width(), 1}, pane_colour::kAccentDeep);
  const host::Font caption = host::FontId::kCaption;
  const int centre_y = Height() / 2;
  DrawTextFrom(canvas, host::FontId::kTitle, ScalePx(10), centre_y, "Projector Manager", colours.ink);

  // From the right: the switch, a line, the count.
  const int right = Width() - ScalePx(10), mark = ScalePx(11);
  DrawCheckMark(canvas, {right - mark / 2, centre_y}, mark,
                count_.all_cut ? colours.green : colours.ink_muted);
  const int text_x =
      DrawTextUpTo(canvas, caption, right - mark - ScalePx(5), centre_y, "CUT ALL", colours.ink_soft);
  const int left = text_x - ScalePx(6);
  // One zone covers both caption and check mark over the full height, with a margin of 6 to the
  // left. The rule stands at 8, just outside it.
  AddZone(
      {.box = {left, 0, right - left, Height()}, .action = static_cast<int32_t>(ManagerActionCode::kCutAll)});

  const int line_x = text_x - ScalePx(8);
  FillBox(canvas, {line_x, ScalePx(5), 1, Height() - ScalePx(11)}, colours.rule);
  DrawTextUpTo(canvas, caption, line_x - ScalePx(8), centre_y,
               std::to_string(count_.live) + " / " + std::to_string(total_) + " ON", colours.ink_soft);
}

void ManagerToolbarArea::Enable(bool on) {
  // The redraw is needed for more than the colours: DrawPane adds the buttons' zones only while
  // enabled.
  enabled_ = on;
  Redraw();
}

void ManagerToolbarArea::SetStatus(std::string text) {
  if (text == status_) return;
  status_ = std::move(text);
  Redraw();
}

void ManagerToolbarArea::Tick() {
  const auto pointer = Pointer();
  // With no pointer position the last hovered button stays as it is.
  if (!pointer) return;
  const Zone* zone = ZoneAt(pointer->x, pointer->y);
  // The index is the zone's value; -1 stands for no button and matches none in DrawPane.
  const int hovered = zone ? zone->value : -1;
  if (std::exchange(hovered_, hovered) != hovered) Redraw();
}

void ManagerToolbarArea::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillBox(canvas, {0, 0, Width(), Height()}, colours.base);
  FillBox(canvas, {0, 0, Width(), 1}, colours.rule);

  const host::Font font = host::FontId::kPlain;
  // At a scale of 1, a pane 24 high and a font 13 high give min(20, 19) = 19, and the radius is
  // min(6, 4) = 4.
  const int height = std::min(Height() - ScalePx(4), host::FontHeight(font) + ScalePx(6));
  const int padding = ScalePx(7), radius = std::min(height / 3, ScalePx(4));
  int x = ScalePx(6);
  for (std::size_t i = 0; i < kButtons.size(); ++i) {
    const ManagerToolbarButton& button = kButtons[i];
    const Box box{x, (Height() - height) / 2, host::TextWidth(button.label, font) + 2 * padding, height};
    // The first button that doesn't fit ends the row, so later ones are dropped too, even if
    // narrower.
    if (box.Right() > Width() - ScalePx(6)) break;
    const bool hovered = enabled_ && hovered_ == static_cast<int>(i);
    FillRoundedBox(canvas, box, radius, hovered ? colours.haze : colours.base);
    OutlineRoundedBox(canvas, box, radius, hovered ? colours.ink_soft : colours.outline);
    DrawTextFrom(canvas, font, x + padding, Height() / 2, button.label,
                 hovered    ? colours.ink_strong
                 : enabled_ ? colours.ink_body
                            : colours.ink_muted);
    if (enabled_) {
      AddZone({.box = box, .action = static_cast<int32_t>(button.code), .value = static_cast<int32_t>(i)});
    }
    x = box.Right() + ScalePx(5);
  }

  // If x is 130 in a pane 260 wide, at a scale of 1, the room is 118. The text ends at 250 and so
  // begins no further left than 132, clear of the buttons.
  const int room = Width() - (x + ScalePx(12));
  if (status_.empty() || room <= ScalePx(60)) return;
  DrawTextUpTo(canvas, host::FontId::kCaption, Width() - ScalePx(10), Height() / 2, status_,
               colours.ink_muted, room);
}

}  // namespace halvo
