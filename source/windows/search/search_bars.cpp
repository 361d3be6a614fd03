/*
 * Draws the flat strips of the search window and marks where they can be clicked. Each drawing
 * reads the current search state, paints from it and adds a zone with an action and a value for
 * each clickable part. The panes don't carry out those actions themselves; the dialog does, and
 * changes here show at the next redraw. What doesn't fit is left out together with its zone, so
 * nothing invisible can be clicked. The button bar also uses its zones between drawings, to find
 * the button under the pointer.
 */
#include "windows/search/search_bars.h"

#include <algorithm>
#include <array>
#include <utility>

#include "drawing/command_icons.h"
#include "windows/search/search_drawing.h"

namespace halvo {
namespace {

using host::FontId;

// For a cross or an arrow after the text of a pill.
constexpr int kPillExtra = 16;

// The cross sits in the room that kPillExtra adds behind the text, so it suits only pills drawn
// with that extra.
void DrawPillCross(host::Canvas& canvas, const Box& pill, host::Rgb8 colour) {
  DrawCross(canvas, {pill.Right() - ScalePx(12), pill.y + pill.height / 2}, ScalePx(3), colour);
}

// Empty when every term has its effect.
std::string NotUnderstoodText(const SearchConditions& conditions) {
  // The first term brings the heading and later ones a comma: "foo" and "bar" give "Not
  // understood: foo, bar".
  std::string text;
  for (const std::string& term : conditions.not_understood) {
    text += (text.empty() ? "Not understood: " : ", ") + term;
  }
  return text;
}

// Callers use this to decide whether a pill fits before drawing it, so it has to agree with what
// DrawTextPill draws. It counts on the default padding; a pill with its own padding would need
// another sum.
int PillWidth(std::string_view text) {
  return host::TextWidth(text, FontId::kBody) + 2 * ScalePx(TextPill{}.padding) + ScalePx(kPillExtra);
}

}  // namespace

host::Size SearchTitleBand::MinSize() {
  return {ScalePx(320), ScalePx(44)};
}

void SearchTitleBand::ShowVersion(std::string database_version) {
  database_version_ = std::move(database_version);
  Redraw();
}

void SearchTitleBand::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillVerticalGradient(canvas, {0, 0, Width(), Height()}, colours.haze, colours.band);
  FillBox(canvas, {0, Height() - 1, Width(), 1}, pane_colour::kAccentDeep);

  const int centre_y = Height() / 2;
  // Without an icon the title still starts at the same place, so the band doesn't shift.
  if (const host::Bitmap* icon = LoadThemedIcon(colours.dark, static_cast<uint32_t>(ScalePx(18)))) {
    const int side = icon->Width();
    canvas.DrawBitmap(*icon, {ScalePx(14), centre_y - side / 2}, {side, side});
  }
  DrawTextFrom(canvas, FontId::kEmphasis, ScalePx(38), centre_y, "Projector Search", colours.ink_strong);
  // Written up to the right margin. Version "4.2" and 310 projectors give "DATABASE v4.2 · 310
  // MODELS"; an empty version drops the "v" as well. The index and its catalogue have to be set
  // before this is drawn.
  DrawTextUpTo(canvas, FontId::kCaption, Width() - ScalePx(14), centre_y,
               "DATABASE" + (database_version_.empty() ? "" : " v" + database_version_) + " \u00B7 " +
                   std::to_string(search_.index->catalogue->Projectors.size()) + " MODELS",
               colours.ink_soft);
}

host::Size QueryChipsPane::MinSize() {
  return {ScalePx(320), host::FontHeight(FontId::kBody) + ScalePx(12)};
}

void QueryChipsPane::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillBox(canvas, {0, 0, Width(), Height()}, colours.base);
  const std::vector<QueryChip>& chips = search_.conditions.query_chips;
  const int centre_y = Height() / 2;
  int x = 0;
  // The warning gets at most half the width, so that a long one leaves room for the chips, which
  // start after it.
  if (const std::string warning = NotUnderstoodText(search_.conditions); !warning.empty()) {
    x = ScalePx(16) + DrawTextFrom(canvas, FontId::kBody, 0, centre_y, warning, colours.warning, Width() / 2);
  }
  if (chips.empty()) {
    DrawTextFrom(canvas, FontId::kBody, x, centre_y, "No filter: the whole library.", colours.ink_soft);
    return;
  }
  for (size_t i = 0; i < chips.size(); ++i) {
    const QueryChip& chip = chips[i];
    // Whatever doesn't fit is counted, and the count needs room too.
    const bool is_last = i + 1 == chips.size();
    // Counts this chip and those after it: with five chips and i at 3 it reads "+2 more". Each
    // chip but the last must leave room for that text, so when the next one fails to fit, the
    // count can still be drawn in the space kept for it.
    const std::string rest = "+" + std::to_string(chips.size() - i) + " more";
    const int room = Width() - (is_last ? 0 : ScalePx(8) + host::TextWidth(rest, FontId::kBody));
    if (x + PillWidth(chip.text) > room) {
      DrawTextFrom(canvas, FontId::kBody, x, centre_y, rest, colours.ink_soft);
      return;
    }
    const Box pill = DrawTextPill(canvas, x, centre_y, chip.text,
                                  {.fill = colours.base,
                                   .outline = colours.outline,
                                   .text = chip.is_field ? colours.ink_body : colours.ink_strong,
                                   .extra = kPillExtra});
    DrawPillCross(canvas, pill, colours.ink_muted);
    // The zone carries the token's index in the query text rather than the chip's position,
    // because kRemoveTerm looks up tokens.
    AddZone({pill, search_action::kRemoveTerm, chip.token_index});
    x = pill.Right() + ScalePx(8);
  }
}

host::Size SearchTabsPane::MinSize() {
  return {ScalePx(480), host::FontHeight(FontId::kBody) + ScalePx(16)};
}

void SearchTabsPane::Show(SearchTab tab) {
  active_tab_ = tab;
  Redraw();
}

void SearchTabsPane::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillBox(canvas, {0, 0, Width(), Height()}, colours.base);

  struct Tab {
    SearchTab tab;
    const char* label;
    size_t count;
  };
  const std::array tabs{Tab{SearchTab::kResults, "Results", search_.results.size()},
                        Tab{SearchTab::kCompare, "Compare", search_.settings.pinned_ids.size()}};
  const int centre_y = Height() / 2, corner = ScalePx(5);
  int x = 0;
  Box active_box;
  for (const Tab& tab : tabs) {
    const bool active = tab.tab == active_tab_;
    const std::string count = std::to_string(tab.count);
    // The 36 are 14 before the label, 8 between label and count, and 14 after the count, matching
    // the offsets used below.
    const int width =
        host::TextWidth(tab.label, FontId::kBody) + host::TextWidth(count, FontId::kBody) + ScalePx(36);
    // Its lower corners lie below the pane; the active one opens onto its page.
    const Box box{x, 0, width, Height() + corner};
    FillRoundedBox(canvas, box, corner, active ? colours.band : colours.base);
    OutlineRoundedBox(canvas, box, corner, active ? pane_colour::kAccent : colours.outline);
    if (active) active_box = box;

    const int label_end = DrawTextFrom(canvas, FontId::kBody, x + ScalePx(14), centre_y, tab.label,
                                       active ? colours.accent_ink : colours.ink_soft);
    DrawTextFrom(canvas, FontId::kBody, label_end + ScalePx(8), centre_y, count,
                 active ? colours.ink_soft : colours.ink_muted);
    // Unlike the box that is drawn, the zone ends at the lower edge of the pane.
    AddZone({{x, 0, width, Height()}, search_action::kShowTab, static_cast<int32_t>(tab.tab)});
    x += width + ScalePx(4);
  }

  // The upper edge of the page's frame, whose corners are round.
  const int bottom = Height() - 1, radius = ScalePx(6);
  // The line is drawn in two pieces with a gap below the active tab. Results begins at the left
  // border, so its left piece has width 0. With Compare active that piece starts after the rounded
  // corner.
  const int start = active_tab_ == SearchTab::kCompare ? radius : 0;
  FillBox(canvas, {start, bottom, active_box.x - start, 1}, pane_colour::kAccent);
  FillBox(canvas, {active_box.Right(), bottom, Width() - radius - active_box.Right(), 1},
          pane_colour::kAccent);
}

host::Size GroupByBar::MinSize() {
  return {ScalePx(320), host::FontHeight(FontId::kBody) + ScalePx(14)};
}

void GroupByBar::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillBox(canvas, {0, 0, Width(), Height()}, colours.band);
  FillBox(canvas, {0, Height() - 1, Width(), 1}, colours.rule);
  // No top side here: SearchTabsPane draws that edge in its last row, with the gap for the active
  // tab.
  StrokeRoundedBox(canvas, kLeftSide | kRightSide | kTopRightCorner, ScalePx(6), pane_colour::kAccent);

  const int centre_y = Height() / 2;
  int x = DrawTextFrom(canvas, FontId::kCaption, ScalePx(11), centre_y, "GROUP BY", colours.ink_body) +
          ScalePx(12);
  TextPill pill{
      .fill = colours.band, .outline = colours.outline, .text = colours.ink_body, .extra = kPillExtra};
  const std::vector<int32_t>& levels = search_.settings.group_columns;
  for (size_t level = 0; level < levels.size(); ++level) {
    const char* label = SearchColumnById(levels[level]).label;
    // The 92 keep a place at the right for the "Add level" pill. Levels beyond that get no pill
    // but still group the list.
    if (x + PillWidth(label) > Width() - ScalePx(92)) break;
    const Box box = DrawTextPill(canvas, x, centre_y, label, pill);
    DrawPillCross(canvas, box, colours.ink_muted);
    // The zone carries the position in group_columns, not the column's id, since kRemoveGroupLevel
    // removes by level.
    AddZone({box, search_action::kRemoveGroupLevel, static_cast<int32_t>(level)});
    x = box.Right();
    if (level + 1 < levels.size()) {
      DrawArrowRight(canvas, x + ScalePx(7), centre_y, ScalePx(4), colours.ink_muted);
      x += ScalePx(18);
    }
  }
  if (levels.empty()) x = DrawTextFrom(canvas, FontId::kBody, x, centre_y, "Flat list", colours.ink_muted);

  constexpr const char* kAddLevel = "Add level";
  x += ScalePx(8);
  // Where even this pill doesn't fit, it is neither drawn nor clickable.
  if (x + PillWidth(kAddLevel) > Width() - ScalePx(4)) return;
  pill.text = colours.ink_soft;
  const Box box = DrawTextPill(canvas, x, centre_y, kAddLevel, pill);
  DrawArrowDown(canvas, box.Right() - ScalePx(12), centre_y, ScalePx(4), colours.ink_soft);
  AddZone({box, search_action::kAddGroupLevel});
}

void SeparatorPane::DrawPane(host::Canvas& canvas) {
  FillBox(canvas, {0, 0, Width(), Height()}, Colours().rule);
}

host::Size SearchButtonBar::MinSize() {
  // Adds up the same label width, 28 of padding and gap of 8 that DrawPane uses. The status text
  // isn't counted; it takes what is left.
  int width = ScalePx(8);
  for (const StripButton& button : buttons_) {
    width += host::TextWidth(button.label, FontId::kBody) + ScalePx(28) + ScalePx(8);
  }
  return {width, host::FontHeight(FontId::kBody) + ScalePx(20)};
}

void SearchButtonBar::Tick() {
  // The zones are those of the last drawing. Disabled buttons have none, so over them, between
  // buttons or with no pointer the action is 0. A redraw follows only when that changes, as this
  // runs all the time.
  const std::optional<host::Point> pointer = Pointer();
  const Zone* zone = pointer ? ZoneAt(pointer->x, pointer->y) : nullptr;
  const int action = zone ? zone->action : 0;
  if (std::exchange(hovered_action_, action) != action) Redraw();
}

void SearchButtonBar::Enable(search_action::Id action, bool enabled) {
  for (StripButton& button : buttons_) {
    // Setting the state a button already has costs no redraw, so callers needn't check first.
    if (button.action == action && std::exchange(button.enabled, enabled) != enabled) Redraw();
  }
}

void SearchButtonBar::ShowStatus(std::string text) {
  status_text_ = std::move(text);
  Redraw();
}

void SearchButtonBar::DrawPane(host::Canvas& canvas) {
  FillBox(canvas, {0, 0, Width(), Height()}, Colours().base);
  int right = Width();
  // Goes backwards from the right border, so the last button in the list ends up rightmost. At a
  // width of 400, a button of 90 spans 310 to 400 and the next one ends at 302, with a scale of 1.
  for (auto button = buttons_.rbegin(); button != buttons_.rend(); ++button) {
    const int width = host::TextWidth(button->label, FontId::kBody) + ScalePx(28);
    const int height = host::FontHeight(FontId::kBody) + ScalePx(12);
    const Box box{right - width, (Height() - height) / 2, width, height};
    // Enabled is tested here too, because a button can be disabled while hovered_action_ still
    // names it until the next tick.
    DrawStripButton(canvas, box, *button, button->enabled && button->action == hovered_action_);
    if (button->enabled) AddZone({box, button->action});
    right = box.x - ScalePx(8);
  }
  if (status_text_.empty()) return;
  // After the loop, right lies one gap left of the leftmost button; that less another gap limits
  // the text, so it stays clear of the buttons.
  DrawTextFrom(canvas, FontId::kBody, 0, Height() / 2, status_text_, Colours().warning, right - ScalePx(8));
}

void SearchButtonBar::DrawStripButton(host::Canvas& canvas, const Box& box, const StripButton& button,
                                      bool hovered) const {
  const ListColours& colours = Colours();
  struct Look {
    host::Rgb8 fill, outline, text;
  };
  Look look{colours.base, colours.outline, colours.ink_body};
  // Disabled is tested before primary, so a disabled primary button loses its accent and looks
  // like any other disabled one.
  if (!button.enabled) {
    look.text = colours.ink_muted;
  } else if (button.primary) {
    look = hovered
               ? Look{Mix(colours.base, pane_colour::kAccentBright, 0.45), colours.accent, colours.accent_ink}
               : Look{colours.accent_wash, pane_colour::kAccentBright, colours.accent_ink};
  } else if (hovered) {
    look = {colours.haze, colours.ink_soft, colours.ink_strong};
  }
  const int radius = std::min(box.height / 3, ScalePx(5));
  FillRoundedBox(canvas, box, radius, look.fill);
  OutlineRoundedBox(canvas, box, radius, look.outline);
  DrawTextFrom(canvas, FontId::kBody, box.x + ScalePx(14), box.y + box.height / 2, button.label, look.text);
}

}  // namespace halvo
