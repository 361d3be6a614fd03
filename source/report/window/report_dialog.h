// The "Installation Report" window: an editor for the report of the active document, which renders its frames
// one after the other while it is open.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/dialog.h"
#include "host/user_area.h"
#include "report/pages/frame_maker.h"
#include "report/window/editor_view.h"

namespace halvo {

class ReportDialog final : public host::Dialog, private ReportEditorHost {
 public:
  ReportDialog();
  ~ReportDialog() override;

  static constexpr int kWidth = 1332;
  static constexpr int kHeight = 1212;
  static constexpr std::int32_t kEditorArea = 1000;

  // For whoever drives the window: change these, then relayout it.
  ReportDocument report;
  ReportScene scene;
  ReportRenderQueue queue;
  ReportEditorView editor;
  PageCanvas canvas;

  // Binds the editor to what stands above.
  void BindEditor();
  bool IsRendering() const { return maker_.IsRendering(); }
  // What went wrong with frames, in order.
  const std::vector<std::string>& RenderErrors() const { return maker_.Errors(); }

  // Called after each of the window's own ticks; it may close the window and replace itself.
  std::function<void()> after_tick;

 private:
  friend void RelayoutReportDialog(ReportDialog& dialog);
  class EditorArea;

  void CreateLayout() override;
  bool InitValues() override;
  int TickPeriod() const override { return 20; }
  void Tick() override;
  void SceneChanged() override;

  void ReportChanged(std::int32_t block) override;
  void Command(EditorCommand command, std::int32_t block) override;
  using host::Dialog::Command;
  void RedrawEditor() override;
  std::int32_t PopupMenu(const std::vector<std::string>& entries) override;

  void OpenScene();
  void ReadScene();
  void ExportPdf();
  // Does so once no picture is missing any more.
  void WriteExport();

  std::uint64_t document_ = 0;  // its id
  std::unique_ptr<EditorArea> area_;
  FrameMaker maker_;
  std::optional<host::Location> export_to_;
};

// Composes the window's pages anew and shows them.
void RelayoutReportDialog(ReportDialog& dialog);

// The one window of its kind, opened unless it is open already. Null when the host refuses it.
ReportDialog* OpenReportDialog();

// The command "Installation Report".
bool RegisterInstallationReport();

}  // namespace halvo
