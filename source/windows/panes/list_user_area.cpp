/*
 * Keeps the scroll state of a self-drawn pane, paints its scroll bars and turns mouse input into
 * scrolling or actions. Each drawing renews the colours and the zones, lets DrawPane report its
 * content size, and then paints the bars from those numbers. Input works on what the last drawing
 * left behind, so content size, zones and scroll offset have to belong together. The Bar values
 * convert between content offsets and thumb positions for both directions.
 */
#include "windows/panes/list_user_area.h"

#include <algorithm>

namespace halvo {

void ListUserArea::Draw(host::Canvas& canvas) {
  colours_ = LoadListColours();
  // Emptied before DrawPane, which adds them again. Zones of an earlier drawing would otherwise
  // stay clickable and pile up.
  zones_.clear();
  DrawPane(canvas);

  const int length = ScalePx(6), from_edge = ScalePx(9), gap = ScalePx(2);
  // Read after DrawPane, because SetContent and RevealPendingRow may have changed the sizes and
  // the offset there.
  if (const Bar bar = VerticalBar(); bar.Shows()) {
    FillRoundedRect(canvas,
                    {Width() - scroll_bar_inset_ - from_edge, bar.origin + bar.Position() + gap, length,
                     bar.Thumb() - 2 * gap},
                    colours_.ink_muted);
  }
  if (const Bar bar = HorizontalBar(); bar.Shows()) {
    FillRoundedRect(canvas, {bar.Position() + gap, Height() - from_edge, bar.Thumb() - 2 * gap, length},
                    colours_.ink_muted);
  }
  DrawOverScrollBars(canvas);
}

bool ListUserArea::Input(const host::InputEvent& event) {
  if (event.kind == host::InputEvent::kKey) return false;
  const bool too_high = content_.height > Height(), too_wide = content_.width > Width();

  if (event.kind == host::InputEvent::kWheel) {
    if (!too_high && !too_wide) return false;
    // Two text lines for each wheel step and at most six for one event. Where both directions can
    // scroll, the wheel moves the vertical one.
    const int pixels =
        static_cast<int>(2 * host::FontHeight(host::FontId::kBody) * std::clamp(event.wheel, -3.0, 3.0));
    ScrollTo(too_high ? host::Point{scroll_.x, scroll_.y - pixels}
                      : host::Point{scroll_.x - pixels, scroll_.y});
    return true;
  }

  if (event.button != 1 && event.button != 2) return false;
  const int strip = ScalePx(12), strip_end = Width() - scroll_bar_inset_;
  // The bars come before the zones because they are painted over them. In the corner where both
  // strips meet, the horizontal one gets the click.
  if (too_wide && event.y >= Height() - strip) {
    DragScrollBar(event, false);
  } else if (too_high && event.y >= header_height_ && event.x >= strip_end - strip && event.x < strip_end) {
    DragScrollBar(event, true);
  } else if (const Zone* zone = ZoneAt(event.x, event.y)) {
    SendPaneAction({.action = zone->action,
                    .value = zone->value,
                    .second_value = zone->second_value,
                    .double_click = event.double_click,
                    .right_button = event.button == 2});
  } else {
    ClickOutsideZones(event.x, event.y, event.button == 2);
  }
  return true;
}

void ListUserArea::ScrollTo(host::Point offset) {
  scroll_.x = std::clamp(offset.x, 0, std::max(0, content_.width - Width()));
  scroll_.y = std::clamp(offset.y, 0, std::max(0, content_.height - Height()));
  Redraw();
}

const ListUserArea::Zone* ListUserArea::ZoneAt(int x, int y) const {
  // Searched from the back, so the zone added last wins. The pointer leads into zones_ and holds
  // only until the next AddZone or Draw.
  const auto zone =
      std::find_if(zones_.rbegin(), zones_.rend(), [&](const Zone& each) { return each.box.Contains(x, y); });
  return zone == zones_.rend() ? nullptr : &*zone;
}

void ListUserArea::SetContent(host::Size content, int header_height, int scroll_bar_inset) {
  content_ = content;
  header_height_ = header_height;
  scroll_bar_inset_ = scroll_bar_inset;
  // The content may have shrunk since the last drawing, so the old offset is cut to the new range.
  // There is no Redraw here, as this belongs to a drawing that is already running.
  scroll_.x = std::clamp(scroll_.x, 0, std::max(0, content_.width - Width()));
  scroll_.y = std::clamp(scroll_.y, 0, std::max(0, content_.height - Height()));
}

int ListUserArea::ScrollBarRoom() const {
  return content_.height > Height() ? scroll_bar_inset_ + ScalePx(12) : 0;
}

void ListUserArea::RevealPendingRow(int row_height) {
  RevealPendingRow([row_height](int row) { return row * row_height; });
}

void ListUserArea::RevealPendingRow(const std::function<int(int row)>& top_of) {
  // Taken and cleared in one step, so a row is revealed once and the user can scroll away from it
  // afterwards.
  const int row = std::exchange(pending_row_, -1);
  if (row < 0) return;
  // top_of is also asked for the row after the last, whose top is the bottom of the last. With
  // rows of 26, a room of 130 and an offset of 0, row 9 ends at 260 and the offset becomes 130.
  const int top = top_of(row), bottom = top_of(row + 1), room = Height() - header_height_;
  if (top < scroll_.y) {
    scroll_.y = top;
  } else if (bottom > scroll_.y + room) {
    scroll_.y = bottom - room;
  }
  scroll_.y = std::clamp(scroll_.y, 0, std::max(0, content_.height - Height()));
}

std::pair<int, int> ListUserArea::RowsInSight(int row_height, int count) const {
  const int first = std::min(scroll_.y / row_height, count);
  const int room = std::max(0, Height() - header_height_);
  // Rounded up, so a row that is partly in sight counts. With rows of 26, an offset of 30 and a
  // room of 100, this gives 1 and 5: rows 1 to 4.
  return {first, std::min((scroll_.y + room + row_height - 1) / row_height, count)};
}

int ListUserArea::Bar::Thumb() const {
  // The thumb has the share of the track that the view has of the content, but stays large enough
  // to grab. Shows() has to be true before, as it rules out a content of 0. The product is taken
  // in 64 bits, since long lists could overflow an int.
  return std::max(ScalePx(26), static_cast<int>(int64_t{view} * track / content));
}

int ListUserArea::Bar::Travel() const {
  // At least 1, because OffsetAt divides by it.
  return std::max(1, track - Thumb());
}

int ListUserArea::Bar::Position() const {
  // With a view of 200, a content of 1000, a track of 180 and a thumb of 36, the travel is 144. An
  // offset of 400 then lies at 72, and OffsetAt(72) gives 400 again.
  return static_cast<int>(int64_t{Travel()} * offset / std::max(1, content - view));
}

int ListUserArea::Bar::OffsetAt(int position) const {
  return static_cast<int>(int64_t{std::clamp(position, 0, Travel())} * (content - view) / Travel());
}

ListUserArea::Bar ListUserArea::VerticalBar() const {
  // View and content both include the header, while the track begins below it.
  return {Height(), content_.height, header_height_, Height() - header_height_, scroll_.y};
}

ListUserArea::Bar ListUserArea::HorizontalBar() const {
  return {Width(), content_.width, 0, Width(), scroll_.x};
}

void ListUserArea::DragScrollBar(const host::InputEvent& press, bool vertical) {
  // A copy from the moment of the press. Its thumb and travel stay the same while ScrollTo changes
  // the offset.
  const Bar bar = vertical ? VerticalBar() : HorizontalBar();
  if (!bar.Shows()) return;
  const auto move_to = [&](int position) {
    const int offset = bar.OffsetAt(position);
    ScrollTo(vertical ? host::Point{scroll_.x, offset} : host::Point{offset, scroll_.y});
  };

  // A click beside the thumb brings its middle there.
  const int pressed = vertical ? press.y : press.x;
  const int place = pressed - bar.origin;
  int start = bar.Position();
  if (place < start || place >= start + bar.Thumb()) {
    // With a thumb of 36, a press at 100 puts its start at 82.
    start = std::clamp(place - bar.Thumb() / 2, 0, bar.Travel());
    move_to(start);
  }
  // Each step is measured from the press and not from the step before, so rounding doesn't add up.
  for (host::MouseDrag drag(press); drag.Next();) move_to(start + (vertical ? drag.y : drag.x) - pressed);
}

}  // namespace halvo
