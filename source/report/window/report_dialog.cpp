#include "report/window/report_dialog.h"

#include <algorithm>
#include <utility>

#include "drawing/command_icons.h"
#include "host/application.h"
#include "host/questions.h"
#include "host/registration.h"
#include "report/document/report_storage.h"
#include "report/document/scene_data.h"
#include "report/pages/pdf_report.h"
#include "rules/report/demo_report.h"

namespace halvo {
namespace {

constexpr double kFrameTimeout = 120;  // seconds

template <typename Visit>
void ForEachBlock(const ReportDocument& report, Visit visit) {
  for (const ReportSection& section : report.sections) {
    for (const ReportBlock& block : section.blocks) visit(block);
  }
}

}  // namespace

class ReportDialog::EditorArea final : public host::UserArea {
 public:
  explicit EditorArea(ReportDialog& dialog) : dialog_(dialog) {}

 private:
  // The editor grows with the host's interface.
  static double Scale() { return host::InterfaceScale(); }

  host::Size MinSize() override { return {640, 400}; }
  void Draw(host::Canvas& canvas) override {
    if (!BeginPageCanvas(dialog_.canvas, Width(), Height())) return;
    DrawReportEditor(dialog_.editor, dialog_.canvas, Width(), Height(), Scale());
    EndPageCanvas(dialog_.canvas);
    if (const host::Bitmap* picture = PageCanvasBitmap(dialog_.canvas)) {
      canvas.DrawBitmap(*picture, {0, 0}, {Width(), Height()});
    }
  }
  bool Input(const host::InputEvent& event) override {
    ReportEditorView& editor = dialog_.editor;
    if (event.kind == host::InputEvent::kWheel) {
      ScrollReportEditor(editor, -60 * event.wheel);
      return true;
    }
    if (event.kind == host::InputEvent::kKey) {
      if (editor.field == ReportField::kNone) return false;
      ReportEditorKey(editor, event.key, event.qualifiers, event.text);
      return true;
    }
    if (!event.IsPress()) return false;
    ReportEditorClick(editor, event.qualifiers, event.x, event.y);
    if (editor.dragging) {
      for (host::MouseDrag drag(event); drag.Next();) DragReportEditor(editor, drag.x, drag.y);
    }
    EndReportEditorDrag(editor);
    return true;
  }

  ReportDialog& dialog_;
};

ReportDialog::ReportDialog() : area_(std::make_unique<EditorArea>(*this)) {
  BindEditor();
}

ReportDialog::~ReportDialog() = default;

void ReportDialog::BindEditor() {
  BindReportEditor(editor, report, scene, queue, *this);
}

void ReportDialog::CreateLayout() {
  SetTitle("Installation Report");
  AddArea(kEditorArea, *area_, {host::Fit::kBoth});
}

bool ReportDialog::InitValues() {
  OpenScene();
  return true;
}

// Another document has another report.
void ReportDialog::OpenScene() {
  render_.reset();
  ClearRenderQueue(queue);
  render_errors_.clear();
  const host::Document* const document = host::ActiveDocument();
  document_ = document ? document->Id() : 0;
  if (!document || !ReadReportFromDocument(*document, report)) report = NewReportDocument();
  ReadScene();
  BindEditor();
  RelayoutReportDialog(*this);
}

void ReportDialog::ReadScene() {
  const host::Document* const document = host::FindDocument(document_);
  scene = document ? CollectReportScene(*document) : ReportScene();
}

void ReportDialog::SceneChanged() {
  const host::Document* const document = host::ActiveDocument();
  if ((document ? document->Id() : 0) != document_) OpenScene();
}

void ReportDialog::Tick() {
  TakeFinishedFrame();
  RenderNextFrame();
  // It may replace itself while it runs.
  if (const std::function<void()> call = after_tick) call();
}

// A frame stays first in the queue while it is rendered. When it is no longer there, nobody wants it any
// more.
void ReportDialog::TakeFinishedFrame() {
  if (!render_) return;
  const bool is_wanted = !queue.waiting.empty() && queue.waiting.front() == rendering_;
  if (is_wanted && !render_->IsFinished() && render_->Seconds() < kFrameTimeout) return;
  const std::unique_ptr<FrameRender> render = std::move(render_);
  if (!is_wanted) return;
  std::string error;
  std::unique_ptr<host::Bitmap> picture = render->Finish(kFrameTimeout, error);
  queue.waiting.erase(queue.waiting.begin());
  if (picture) {
    queue.rendered.push_back({rendering_.block, rendering_.frame, std::move(picture)});
  } else {
    render_errors_.push_back(error);
    host::ShowStatus(error);
  }
  RelayoutReportDialog(*this);
}

void ReportDialog::RenderNextFrame() {
  const host::Document* const document = host::FindDocument(document_);
  if (render_ || queue.waiting.empty() || !document) return;
  rendering_ = queue.waiting.front();
  std::string error;
  render_ = FrameRender::Start(*document, RequestOf(rendering_), error);
  if (render_) return;
  queue.waiting.erase(queue.waiting.begin());
  render_errors_.push_back(error);
  host::ShowStatus(error);
  RelayoutReportDialog(*this);
}

void ReportDialog::ReportChanged(std::int32_t block) {
  if (block >= 0) DropBlockFrames(queue, block);
  const auto is_gone = [this](const auto& frame) { return !FindReportBlock(report, frame.block); };
  std::erase_if(queue.waiting, is_gone);
  std::erase_if(queue.rendered, is_gone);
  if (host::Document* const document = host::FindDocument(document_)) {
    WriteReportToDocument(*document, report);
    document->MarkChanged(host::change::kData);
  }
  RelayoutReportDialog(*this);
}

void ReportDialog::Command(EditorCommand command, std::int32_t block) {
  switch (command) {
    case EditorCommand::kDemoContent:
      if (!report.sections.empty() && !host::AskYesNo("Replace this report with the demo content?")) return;
      report = MakeDemoReport(scene);
      ClearRenderQueue(queue);
      ReportChanged(-1);
      return;
    case EditorCommand::kReload:
      ReadScene();
      break;
    case EditorCommand::kRenderAll:
      ForEachBlock(report, [this](const ReportBlock& each) { QueueBlockFrames(queue, each, scene); });
      break;
    case EditorCommand::kRenderBlock:
      if (const ReportBlock* const found = FindReportBlock(report, block))
        QueueBlockFrames(queue, *found, scene);
      break;
    case EditorCommand::kExportPdf:
      ExportPdf();
      return;
  }
  RelayoutReportDialog(*this);
}

void ReportDialog::ExportPdf() {
  const auto file = host::AskForFile(
      {.save = true, .title = "Export PDF", .extension = "pdf", .default_name = "Installation report.pdf"});
  if (!file) return;
  const ReportPages pages = ComposeReportPages(report, scene, StatesOf(queue));
  std::string error;
  if (!WritePdfReport(*file, pages, report, PicturesOf(queue), error)) host::ShowMessage(error);
}

void ReportDialog::RedrawEditor() {
  area_->Redraw();
}

std::int32_t ReportDialog::PopupMenu(const std::vector<std::string>& entries) {
  std::vector<host::MenuItem> menu;
  for (const std::string& entry : entries) {
    menu.push_back({.id = kFirstMenuEntry + static_cast<std::int32_t>(menu.size()), .text = entry});
  }
  return host::ChooseFromMenu(menu).value_or(0);
}

void RelayoutReportDialog(ReportDialog& dialog) {
  ComposeReportEditor(dialog.editor);
  dialog.area_->Redraw();
}

ReportDialog* OpenReportDialog() {
  static ReportDialog dialog;
  return dialog.Open(kInstallationReport, {ReportDialog::kWidth, ReportDialog::kHeight}) ? &dialog : nullptr;
}

namespace {

class InstallationReportCommand final : public host::CommandPlugin {
  bool Execute(host::Document*) override { return OpenReportDialog() != nullptr; }
};

}  // namespace

bool RegisterInstallationReport() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_report);
  host::PluginInfo info;
  info.id = kInstallationReport;
  info.name = "Installation Report";
  info.icon = icon.get();
  return host::RegisterCommand(info, std::make_unique<InstallationReportCommand>());
}

}  // namespace halvo
