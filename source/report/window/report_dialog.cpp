/*
 * Runs the window that edits the active document's report, renders its frames and exports it as
 * PDF. The editor calls back through ReportChanged and Command; these change the report or the
 * render queue and then lay the pages out anew. Tick advances the rendering and finishes an export
 * that waits for pictures. Report, scene and queue belong together: OpenScene replaces them when
 * another document becomes active, and ReadScene brings the scene and the queue up to date within
 * one.
 */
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

// Shows the editor through a page canvas kept by the dialog, and passes input on to the editor.
// The dialog owns the area, so the reference stays valid.
class ReportDialog::EditorArea final : public host::UserArea {
 public:
  explicit EditorArea(ReportDialog& dialog) : dialog_(dialog) {}

 private:
  // The editor grows with the host's interface.
  static double Scale() { return host::InterfaceScale(); }

  host::Size MinSize() override { return {static_cast<int>(640 * Scale()), static_cast<int>(400 * Scale())}; }
  void Draw(host::Canvas& canvas) override {
    // The editor draws into the dialog's own canvas, and its bitmap is then copied to the area.
    // The bitmap is taken after EndPageCanvas has closed the drawing.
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
      // Keys are taken only while a field is edited. Returning false leaves them to the host.
      if (editor.field == ReportField::kNone) return false;
      ReportEditorKey(editor, event.key, event.qualifiers, event.text);
      return true;
    }
    if (!event.IsPress()) return false;
    ReportEditorClick(editor, event.qualifiers, event.x, event.y);
    if (editor.dragging) {
      // Stays in this loop until the drag is over. A click that starts no drag skips it, but the
      // end is reported in both cases.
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

// Defined here and not in the header because the unique_ptr needs the complete EditorArea to
// delete it.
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
  // An export still waiting for pictures is given up, as it would otherwise write the report of
  // the new scene to the file chosen for the old one.
  if (export_to_) host::ShowStatus("The report was not written: another scene is active.");
  export_to_.reset();
  maker_.Forget();
  ClearRenderQueue(queue);
  const host::Document* const document = host::ActiveDocument();
  // The id is kept instead of a pointer and looked up at each use, so a document closed meanwhile
  // is simply not found. Zero stands for no document. It has to be set before ReadScene, which
  // looks it up.
  document_ = document ? document->Id() : 0;
  if (!document || !ReadReportFromDocument(*document, report)) report = NewReportDocument();
  ReadScene();
  BindEditor();
  RelayoutReportDialog(*this);
}

// Evaluates the document before collecting, so that the scene data reflect its current state. The
// old scene is kept until FollowScene has compared both; without a document the new one is empty.
void ReportDialog::ReadScene() {
  host::Document* const document = host::FindDocument(document_);
  if (document) document->Evaluate();
  const ReportScene before = std::exchange(scene, document ? CollectReportScene(*document) : ReportScene());
  FollowScene(queue, report, before, scene);
}

void ReportDialog::SceneChanged() {
  maker_.SceneChanged();
  const host::Document* const document = host::ActiveDocument();
  // Only a change of the active document loads another report. Other changes reach just the frame
  // maker, and the scene is read again by the next command or export.
  if ((document ? document->Id() : 0) != document_) OpenScene();
}

void ReportDialog::Tick() {
  const host::Document* const document = host::FindDocument(document_);
  // The number of errors before the step shows whether the step added any, so an old error isn't
  // reported on every tick.
  const std::size_t errors = RenderErrors().size();
  if (document && maker_.Advance(*document, queue)) RelayoutReportDialog(*this);
  if (RenderErrors().size() > errors) host::ShowStatus(RenderErrors().back());
  // WriteExport may queue further frames and return without writing. In that case export_to_ stays
  // set, and this line calls it again when the queue is empty.
  if (export_to_ && queue.waiting.empty()) WriteExport();
  // It may replace itself while it runs.
  if (const std::function<void()> call = after_tick) call();
}

// Takes the id of the block whose frames are outdated, or a negative number when none are to be
// dropped. The report is stored in its document at every change.
void ReportDialog::ReportChanged(std::int32_t block) {
  if (block >= 0) DropBlockFrames(queue, block);
  FollowScene(queue, report, scene, scene);
  if (host::Document* const document = host::FindDocument(document_)) {
    WriteReportToDocument(*document, report);
    document->MarkChanged(host::change::kData);
  }
  RelayoutReportDialog(*this);
}

void ReportDialog::Command(EditorCommand command, std::int32_t block) {
  if (command == EditorCommand::kExportPdf) return ExportPdf();
  // Asked before anything is touched, so a no leaves report and queue as they are. An empty report
  // is replaced without asking.
  if (command == EditorCommand::kDemoContent && HasContent(report) &&
      !host::AskYesNo("Replace this report with the demo content?")) {
    return;
  }
  ReadScene();
  switch (command) {
    case EditorCommand::kDemoContent:
      report = MakeDemoReport(scene);
      // The queue belongs to the blocks of the old report. ReportChanged then stores the new one
      // and lays it out, hence the return instead of the break.
      ClearRenderQueue(queue);
      ReportChanged(-1);
      return;
    case EditorCommand::kRenderAll:
      for (const ReportSection& section : report.sections) {
        for (const ReportBlock& each : section.blocks) QueueBlockFrames(queue, each, scene);
      }
      break;
    case EditorCommand::kRenderBlock:
      if (const ReportBlock* const found = FindReportBlock(report, block))
        QueueBlockFrames(queue, *found, scene);
      break;
    default:
      break;
  }
  RelayoutReportDialog(*this);
}

void ReportDialog::ExportPdf() {
  // Cancelling also drops an export that was still waiting, since the empty answer replaces its
  // file.
  export_to_ = host::AskForFile(
      {.save = true, .title = "Export PDF", .extension = "pdf", .default_name = "Installation report.pdf"});
  if (!export_to_) return;
  // What failed before gets another chance.
  std::erase_if(queue.rendered, [](const RenderedFrame& frame) { return !frame.picture; });
  WriteExport();
}

// Needs export_to_ to be set. The scene is read again on each call, because it may have changed
// while the pictures were made.
void ReportDialog::WriteExport() {
  ReadScene();
  QueueMissingFrames(queue, report, scene);
  RelayoutReportDialog(*this);
  if (!queue.waiting.empty()) {
    host::ShowStatus("The report is written as soon as its pictures are made: " +
                     std::to_string(queue.waiting.size()) + " to go. Keep its window open.");
    return;
  }
  // Cleared before writing, so that a failed attempt isn't repeated on every following tick.
  const host::Location file = *std::exchange(export_to_, std::nullopt);
  const ReportPages pages = ComposeReportPages(report, scene, StatesOf(queue));
  std::string error;
  if (!WritePdfReport(file, pages, report, PicturesOf(queue), error)) return host::ShowMessage(error);
  host::ShowStatus("The report is written.");
  const std::string remarks = RemarksOnExport(queue, report, scene, pages);
  if (!remarks.empty()) host::ShowMessage(remarks);
}

void ReportDialog::RedrawEditor() {
  area_->Redraw();
}

std::int32_t ReportDialog::PopupMenu(const std::vector<std::string>& entries) {
  std::vector<host::MenuItem> menu;
  for (const std::string& entry : entries) {
    // The size before the entry is added serves as its index: the first gets kFirstMenuEntry, the
    // second one more. The result is this id, or 0 when nothing is chosen.
    menu.push_back({.id = kFirstMenuEntry + static_cast<std::int32_t>(menu.size()), .text = entry});
  }
  return host::ChooseFromMenu(menu).value_or(0);
}

void RelayoutReportDialog(ReportDialog& dialog) {
  ComposeReportEditor(dialog.editor);
  dialog.area_->Redraw();
}

ReportDialog* OpenReportDialog() {
  // Made at the first call and kept until the program ends, so closing the window doesn't destroy
  // it. InitValues loads the report again at each opening.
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
  // A plain pointer; the icon has to live until RegisterCommand returns.
  info.icon = icon.get();
  return host::RegisterCommand(info, std::make_unique<InstallationReportCommand>());
}

}  // namespace halvo
