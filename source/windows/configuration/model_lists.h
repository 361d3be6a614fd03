// A brand's series, and the models of the chosen one.
#pragma once

#include "rules/model/model_groups.h"
#include "windows/panes/list_rows.h"
#include "windows/panes/list_user_area.h"

namespace halvo {

namespace model_list_action {
inline constexpr int32_t kSeries = 1;  // with its index
inline constexpr int32_t kModel = 2;   // with its id
}  // namespace model_list_action

// Both lists show the same rows, which have to outlive them.
class ModelBrowserList : public ListUserArea {
 protected:
  explicit ModelBrowserList(const ModelRows& rows) : rows_(rows) {}

  // The texts live in rows_ or in the entry itself.
  struct Entry {
    ListRow row;
    int32_t action, value;
    std::string right_text = {};
  };
  virtual int Count() const = 0;
  virtual Entry EntryAt(int index) const = 0;

  int HeightForRows() const;
  // Gives back the width that the scroll bar leaves.
  int DrawRows(host::Canvas& canvas);

  const ModelRows& rows_;
};

class SeriesListArea final : public ModelBrowserList {
 public:
  explicit SeriesListArea(const ModelRows& rows) : ModelBrowserList(rows) {}
  host::Size MinSize() override { return {ScalePx(150), HeightForRows()}; }

 protected:
  void DrawPane(host::Canvas& canvas) override;
  int Count() const override { return static_cast<int>(rows_.list.groups.size()); }
  Entry EntryAt(int index) const override;
};

class ModelListArea final : public ModelBrowserList {
 public:
  explicit ModelListArea(const ModelRows& rows) : ModelBrowserList(rows) {}
  host::Size MinSize() override;

 protected:
  void DrawPane(host::Canvas& canvas) override;
  int Count() const override { return static_cast<int>(models_.size()); }
  Entry EntryAt(int index) const override;

 private:
  std::vector<int32_t> models_;  // of the chosen series, as last asked for
};

}  // namespace halvo
