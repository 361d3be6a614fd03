// The datasheet of the selected projectors' model, among their attributes.
#pragma once

#include "host/user_area.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/windows/info_sheet.h"
#include "windows/gadgets/gadget_shell.h"

namespace halvo {

class InfoSheetArea final : public host::UserArea {
 public:
  // Gives back whether its height changed.
  bool Show(InfoSheet sheet, bool several_models);

  host::Size MinSize() override;
  void Draw(host::Canvas& canvas) override;

  // At 100 %, or as large as the user reads.
  int SheetHeight(bool scaled) const;

 private:
  void DrawNotice(host::Canvas& canvas) const;
  void DrawHeader(host::Canvas& canvas) const;
  void DrawSection(host::Canvas& canvas, const InfoSheetSection& section, int& y) const;

  InfoSheet sheet_;
  bool several_models_ = false;
};

class InfoSheetGadget final : public GadgetShell<InfoSheetData> {
 public:
  host::Size PreferredSize() override { return {380, area_.SheetHeight(false)}; }

 private:
  void CreateLayout() override { AddArea(kGadgetArea, area_, {host::Fit::kBoth}); }
  void ShowRecord() override;
  // Follows the selection's throw ratios, the preferences and the catalogue.
  void SceneChanged() override;
  InfoSheetRequest Request() const;

  InfoSheetArea area_;
  InfoSheetRequest request_;
  quern::CatalogueHandle catalogue_;
};

}  // namespace halvo
