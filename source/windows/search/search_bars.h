// The flat panes around the lists of the search window: title, chips, tabs, grouping and buttons.
#pragma once

#include <string>
#include <vector>

#include "rules/search/projector_search.h"
#include "windows/panes/list_user_area.h"
#include "windows/search/search_gadgets.h"

namespace halvo {

class SearchTitleBand final : public SearchPane {
 public:
  explicit SearchTitleBand(const ProjectorSearch& search) : search_(search) {}
  host::Size MinSize() override;
  void ShowVersion(std::string database_version);

 private:
  void DrawPane(host::Canvas& canvas) override;

  // Held by reference and read at each drawing, so the search has to outlive the pane, and changes
  // to it show only after a redraw. The same goes for the chips, tabs and grouping panes.
  const ProjectorSearch& search_;
  // Empty until ShowVersion is called; the band then leaves the version out.
  std::string database_version_;
};

// One chip for each condition of the query, with a cross that takes it off.
class QueryChipsPane final : public SearchPane {
 public:
  explicit QueryChipsPane(const ProjectorSearch& search) : search_(search) {}
  host::Size MinSize() override;

 private:
  void DrawPane(host::Canvas& canvas) override;

  const ProjectorSearch& search_;
};

// A click only reports kShowTab. The mark moves when Show is called, so the caller has to switch
// the page and the mark together.
class SearchTabsPane final : public SearchPane {
 public:
  explicit SearchTabsPane(const ProjectorSearch& search) : search_(search) {}
  host::Size MinSize() override;
  void Show(SearchTab tab);
  SearchTab Shown() const { return active_tab_; }

 private:
  void DrawPane(host::Canvas& canvas) override;

  const ProjectorSearch& search_;
  SearchTab active_tab_ = SearchTab::kResults;
};

class GroupByBar final : public SearchPane {
 public:
  explicit GroupByBar(const ProjectorSearch& search) : search_(search) {}
  host::Size MinSize() override;

 private:
  void DrawPane(host::Canvas& canvas) override;

  const ProjectorSearch& search_;
};

class SeparatorPane final : public SearchPane {
 public:
  // The height is one pixel at any scale.
  host::Size MinSize() override { return {ScalePx(100), 1}; }

 private:
  void DrawPane(host::Canvas& canvas) override;
};

// The action is also the key by which Enable and the hover find a button, so two buttons with the
// same action would change together.
struct StripButton {
  std::string label;
  search_action::Id action;
  bool primary = false;
  bool enabled = true;
};

// Buttons from the right, and what went wrong on the left.
class SearchButtonBar final : public SearchPane {
 public:
  explicit SearchButtonBar(std::vector<StripButton> buttons) : buttons_(std::move(buttons)) {}
  host::Size MinSize() override;
  // Tick looks up the pointer at this period, so the highlight can trail it by as much.
  int TickPeriod() const override { return 70; }
  void Tick() override;

  void Enable(search_action::Id action, bool enabled);
  void ShowStatus(std::string text);

 private:
  void DrawPane(host::Canvas& canvas) override;
  void DrawStripButton(host::Canvas& canvas, const Box& box, const StripButton& button, bool hovered) const;

  std::vector<StripButton> buttons_;
  std::string status_text_;
  // 0 stands for no button, so no button may have 0 as its action.
  int hovered_action_ = 0;
};

}  // namespace halvo
