#pragma once

#include <functional>
#include <string_view>
#include <utility>
#include <vector>

#include "host/user_area.h"
#include "windows/panes/list_colours.h"
#include "windows/panes/pane_action.h"
#include "windows/panes/pane_drawing.h"

namespace halvo {

// A pane that the module draws itself: it scrolls, and clicks on what it shows become actions of its dialog.
//
// A derived pane overrides DrawPane. There it says how large its content is, draws what is in sight with
// Colours(), and adds a zone for everything that can be clicked.
class ListUserArea : public host::UserArea {
 public:
  explicit ListUserArea(const PaneActionKeys& keys = kListActionKeys) : keys_(keys) {}

  struct Zone {
    Box box;
    int32_t action = 0, value = 0, second_value = 0;
  };

  void Draw(host::Canvas& canvas) final;
  bool Input(const host::InputEvent& event) override;

  int ScrollX() const { return scroll_.x; }
  int ScrollY() const { return scroll_.y; }
  // Kept within the content.
  void ScrollTo(host::Point offset);
  // Scrolls at the next drawing, when the rows have been counted. -1: to none.
  void Reveal(int row) { pending_row_ = row; }

  // As they were last drawn. The one added last lies on top.
  const Zone* ZoneAt(int x, int y) const;

 protected:
  virtual void DrawPane(host::Canvas& canvas) = 0;
  // Scroll bars are over everything but this.
  virtual void DrawOverScrollBars(host::Canvas&) {}
  virtual void ClickOutsideZones(int /*x*/, int /*y*/, bool /*right_button*/) {}

  const ListColours& Colours() const { return colours_; }
  void AddZone(const Zone& zone) { zones_.push_back(zone); }
  bool SendPaneAction(const PaneAction& action) { return SendAction(ToContainer(action, keys_)); }

  // The whole content, in pixels, with the header that stays in place above it. The scroll bar runs below
  // the header, so many pixels from the right edge.
  void SetContent(host::Size content, int header_height = 0, int scroll_bar_inset = 0);
  // Room that the vertical scroll bar takes from the rows; 0 while everything fits.
  int ScrollBarRoom() const;
  // After SetContent. For rows of one height, or with the place where each begins.
  void RevealPendingRow(int row_height);
  void RevealPendingRow(const std::function<int(int row)>& top_of);
  // The first of the rows in sight, and the one after the last.
  std::pair<int, int> RowsInSight(int row_height, int count) const;

 private:
  // One of the two scroll bars, in pixels along it.
  struct Bar {
    int view, content, origin, track;
    int offset;  // of the content
    bool Shows() const { return view > 0 && view < content && track > ScalePx(12); }
    int Thumb() const;
    int Travel() const;
    int Position() const;
    int OffsetAt(int position) const;
  };
  Bar VerticalBar() const;
  Bar HorizontalBar() const;
  void DragScrollBar(const host::InputEvent& press, bool vertical);

  const PaneActionKeys keys_;
  ListColours colours_;
  std::vector<Zone> zones_;
  host::Point scroll_;
  host::Size content_;
  int header_height_ = 0;
  int scroll_bar_inset_ = 0;
  int pending_row_ = -1;
};

// The panes of the search window.
class SearchPane : public ListUserArea {
 public:
  SearchPane() : ListUserArea(kSearchActionKeys) {}
};

}  // namespace halvo
