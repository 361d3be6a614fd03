// The small things that the configuration panel draws itself.
#pragma once

#include <string>
#include <vector>

#include "host/user_area.h"
#include "rules/windows/spec_texts.h"

namespace halvo {

// Names the projector that the panel edits, and how many an Apply would reach.
class ConfigHeaderArea final : public host::UserArea {
 public:
  struct Content {
    std::string name;
    std::string mode;
    int selected = 0;
    bool has_projector = false;
  };
  void Show(Content content);

  host::Size MinSize() override;
  void Draw(host::Canvas& canvas) override;

 private:
  Content content_;
};

// The data sheet of the chosen model, in three columns.
class ConfigSpecArea final : public host::UserArea {
 public:
  void Show(SpecSheetCells sheet);

  host::Size MinSize() override;
  void Draw(host::Canvas& canvas) override;

 private:
  int Rows() const;

  SpecSheetCells sheet_;
};

// An eye: open while all the keys that it stands for are shown. A click is its gadget's command.
class VisibilityToggleArea final : public host::UserArea {
 public:
  // The values have to outlive it.
  explicit VisibilityToggleArea(const host::Container& values) : values_(values) {}
  void StandFor(std::vector<int32_t> keys) { keys_ = std::move(keys); }
  const std::vector<int32_t>& Keys() const { return keys_; }

  host::Size MinSize() override;
  void Draw(host::Canvas& canvas) override;
  bool Input(const host::InputEvent& event) override;

 private:
  const host::Container& values_;
  std::vector<int32_t> keys_;
};

}  // namespace halvo
