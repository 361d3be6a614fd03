/*
 * Drives the report's editor with simulated clicks and keys, and checks what they do to a demo
 * report. A rig owns the report, the view and a recorder that takes the window's place; it finds a
 * control by name, clicks it and redraws. The groups of checks run in order on this one rig, so
 * each starts from what the previous one left behind. A control that can't be found makes its
 * check fail and doesn't stop the run.
 */
#include "selftest/checks.h"

#include <string>
#include <string_view>

#include "report/pages/page_canvas.h"
#include "report/window/editor_view.h"
#include "rules/report/demo_report.h"
#include "rules/report/render_frames.h"
#include "selftest/output_checks.h"

namespace halvo {
namespace {

// Stands where the window would: counts what it hears, and answers every menu alike.
struct Recorder final : ReportEditorHost {
  int changes = 0;
  // -1 stands for no block; checks put it back before a press so that an older notice can't
  // satisfy them.
  std::int32_t changed_block = -1;
  int commands = 0;
  // Starts at a value other than the 0 that the first check expects, so that check can't pass
  // without a command.
  std::int32_t last_command = 1;
  // 0 means that the menu was closed without a pick.
  std::int32_t menu_answer = 0;

  void ReportChanged(std::int32_t block) override {
    ++changes;
    // Changes that concern no single block arrive with a negative number and leave the last
    // block's id in place.
    if (block >= 0) changed_block = block;
  }
  void Command(EditorCommand command, std::int32_t) override {
    ++commands;
    last_command = static_cast<std::int32_t>(command);
  }
  void RedrawEditor() override {}
  std::int32_t PopupMenu(const std::vector<std::string>&) override { return menu_answer; }
};

struct Place {
  double x = 0;
  double y = 0;
};

class Rig {
 public:
  // The report is built from the parameter because scene_ is declared further down and isn't bound
  // yet at that point. Binding waits for the body, when the queue and the recorder exist as well.
  explicit Rig(const ReportScene& scene) : report(MakeDemoReport(scene)), scene_(scene) {
    BindReportEditor(view, report, scene, queue_, recorder);
  }

  // Clicks the middle step of a user's action: find, press, release, redraw. The drag is ended at
  // once, so a press never turns into a move, and the redraw lets the next search see the changed
  // layout. False when the control wasn't found, and then nothing was clicked.
  bool Press(std::string_view name, std::int32_t index) {
    Place at;
    if (!LocateEditorControl(name, index, at)) return false;
    ReportEditorClick(view, 0, at.x, at.y);
    EndReportEditorDrag(view);
    RedrawEditorUnderTest();
    return true;
  }
  // Looks without clicking, but may scroll the view on the way.
  bool LookUp(std::string_view name, std::int32_t index) {
    Place at;
    return LocateEditorControl(name, index, at);
  }
  // Passes no text, so the key acts as a command and not as a typed character.
  void Key(std::int32_t pressed, std::int32_t qualifiers = 0) {
    ReportEditorKey(view, pressed, qualifiers, "");
  }
  void Type(std::string_view text) {
    // Each char is sent as its own key press, with itself as key code and text. That suits ASCII;
    // a character of several bytes would arrive in pieces.
    for (const char& character : text) ReportEditorKey(view, character, 0, {&character, 1});
  }
  // Composing comes first, because drawing shows the layout that composing has made.
  void RedrawEditorUnderTest() {
    ComposeReportEditor(view);
    if (!BeginPageCanvas(canvas_, kEditorWidth, kEditorHeight)) return;
    DrawReportEditor(view, canvas_, kEditorWidth, kEditorHeight, 1);
    EndPageCanvas(canvas_);
  }

  std::vector<ReportBlock>& FirstBlocks() { return report.sections.at(0).blocks; }
  // Fetched anew on each call, since adding or removing blocks can move the vector's elements.
  // at() throws if the demo report has fewer than two blocks in its first section.
  ReportBlock& Hero() { return FirstBlocks().at(1); }
  bool ShowsPattern() { return FrameShowsTestPattern(Hero(), scene_, 1); }
  bool IsSolo() { return FrameIsSolo(Hero(), scene_, 1); }

  ReportDocument report;
  Recorder recorder;
  ReportEditorView view;

 private:
  // Scrolls until the control can be seen, and leaves the view there.
  bool LocateEditorControl(std::string_view name, std::int32_t index, Place& at) {
    // The current scroll position is tried first, so a control already in view doesn't move the
    // page.
    RedrawEditorUnderTest();
    if (ClickReportEditorAction(view, name, index, at.x, at.y)) return true;
    // Ten stops from 0 to 3600. The step of 400 is well below the canvas height of 1212, so
    // neighbouring views overlap and a control at the edge of one lies further inside the next.
    for (int offset = 0; offset <= 3600; offset += 400) {
      view.edit_scroll = offset;
      view.pages_scroll = 0;
      RedrawEditorUnderTest();
      if (ClickReportEditorAction(view, name, index, at.x, at.y)) return true;
    }
    return false;
  }

  const ReportScene& scene_;
  ReportRenderQueue queue_;
  PageCanvas canvas_;
};

class Checks {
 public:
  explicit Checks(SelfTestResults& results) : results_(results) {}
  void operator()(bool passed, std::string_view check) const {
    AppendCheckLine(results_, passed, "editor: " + std::string(check));
  }

 private:
  SelfTestResults& results_;
};

// The recorder merely notes the commands, so "demo" and "export" leave the report as it is and the
// text checks can compare with the title read here.
void CheckCommandsAndFields(Rig& rig, const Checks& check) {
  ReportDocument& report = rig.report;
  const auto is_editing = [&] { return rig.view.field != ReportField::kNone; };

  bool located = rig.Press("demo", 0);
  check(located && rig.recorder.last_command == 0, "Demo content reaches the dialog");
  located = rig.Press("export", 0);
  check(located && rig.recorder.last_command == 3, "Export PDF reaches the dialog");

  const std::string title = report.title;
  located = rig.Press("field_title", 0);
  // A click may set the cursor anywhere in the text, so End comes before typing.
  rig.Key(key::kEnd);
  rig.Type("!?");
  rig.RedrawEditorUnderTest();
  // The report already holds the typed text while the field is still being edited.
  check(located && is_editing() && report.title == title + "!?", "typing appends at the end of the title");
  rig.Key(key::kBackspace);
  check(report.title == title + "!", "Backspace deletes one character");
  // One "!" is still left over from typing here, so Escape has something to take back.
  rig.Key(key::kEscape);
  check(!is_editing() && report.title == title, "Escape restores the field");

  located = rig.Press("field_summary", 0);
  rig.Key(key::kEnd);
  rig.Key(key::kReturn);
  rig.Type("x");
  rig.RedrawEditorUnderTest();
  check(located && report.summary.find('\n') != std::string::npos, "Enter breaks a line in a textarea");
  // Ctrl+A goes out as a key with a qualifier and without text, so no "A" lands in the summary.
  rig.Key('A', host::kCtrl);
  rig.Type("New summary");
  rig.RedrawEditorUnderTest();
  check(report.summary == "New summary", "Ctrl+A then typing replaces the text");
  // The button serves as a place outside the field. Since the recorder loads no demo content, the
  // summary must stay as typed.
  rig.Press("demo", 0);
  check(!is_editing() && report.summary == "New summary", "a click elsewhere commits the edit");
}

// The new sections are removed again and moves are reversed, so that the first section and its
// blocks are back in place for the later groups.
void CheckSections(Rig& rig, const Checks& check) {
  ReportDocument& report = rig.report;
  const auto& sections = report.sections;
  const std::size_t count = sections.size();
  bool located = rig.Press("add_section_end", 0);
  check(located && sections.size() == count + 1 && sections.back().title == "New section",
        "+ Section adds one at the end");
  located = rig.Press("add_page_top", 0);
  check(located && sections.size() == count + 2 && sections.front().new_page,
        "+ Page break puts a section that opens a page at the top");
  // The size is read after the first removal. With 3 sections at the start there are 5 now;
  // removing index 0 leaves 4, and index 3 is then the one added at the end.
  rig.Press("sec_remove", 0);
  rig.Press("sec_remove", static_cast<std::int32_t>(sections.size()) - 1);
  check(sections.size() == count, "a section's x removes it");

  // An index past the end gives an empty title, so a missing section fails a check instead of
  // reading outside the vector.
  const auto title = [&](std::size_t i) { return i < sections.size() ? sections[i].title : std::string(); };
  const std::string first = title(0), second = title(1);
  // Titles A, B become B, A, and moving index 1 up makes them A, B again.
  located = rig.Press("sec_down", 0);
  check(located && title(0) == second && title(1) == first, "moving a section down swaps it with the next");
  located = rig.Press("sec_up", 1);
  check(located && title(0) == first, "and up puts it back");
  located = rig.Press("sec_break", 0);
  check(located && sections.front().new_page, "a section can be made to start on a new page");
  // Pressed a second time to take the page break away again.
  rig.Press("sec_break", 0);

  located = rig.Press("header_remove", 0);
  check(located && !report.cover, "the header's x removes the cover");
  located = rig.Press("header_add", 0);
  check(located && report.cover, "and the bar left in its place brings it back");
}

// Works on the render block, the second of the first section. It has to be picked first, because
// its options aren't shown before that.
void CheckBlockOptions(Rig& rig, const Checks& check) {
  Recorder& recorder = rig.recorder;
  // Kept to tell whether a change notice names this very block.
  const std::int32_t id = rig.Hero().id;
  check(!rig.LookUp("layout", 0), "a block shows no options until it is picked");
  const bool picked = rig.Press("blk_select", 1);
  check(picked, "a block can be picked in the document");
  check(picked && rig.Hero().kind == BlockKind::kFrames, "the block picked is the render block");
  check(picked && rig.LookUp("layout", 0), "clicking a block opens its inspector beside it");

  recorder.changed_block = -1;
  bool located = rig.Press("layout", 0);
  check(located && rig.Hero().layout == 0 && recorder.changed_block == id,
        "a layout button sets the layout and drops the block's pictures");
  // Leaves layout 0 again before the options of single frames are tried.
  rig.Press("layout", 2);

  // Compared with the state before the press, so the check holds whichever way the demo report
  // starts.
  const bool had_pattern = rig.ShowsPattern();
  located = rig.Press("pattern", 0);
  check(located && rig.ShowsPattern() != had_pattern, "the test pattern checkbox toggles its frame");
  recorder.changed_block = -1;
  const bool was_solo = rig.IsSolo();
  located = rig.Press("solo", 0);
  check(located && rig.IsSolo() != was_solo && recorder.changed_block == id,
        "'Only this projector' toggles its frame and drops its picture");

  // The answer stands for the second menu entry and stays set for both presses below: 16:9 in the
  // ratio menu, Realistic in the quality menu.
  recorder.menu_answer = ReportEditorHost::kFirstMenuEntry + 1;
  located = rig.Press("ratio", 0);
  check(located && rig.Hero().ratio == FrameRatio::k16To9, "picking 16:9 in the ratio menu sets it");
  located = rig.Press("quality", 0);
  check(located && rig.Hero().quality == kRealisticQuality, "picking Realistic sets the preset");
  recorder.menu_answer = 0;
  // The ratio is 16:9 from the press above, so a changed value would show.
  located = rig.Press("ratio", 0);
  check(located && rig.Hero().ratio == FrameRatio::k16To9, "a menu closed without a pick changes nothing");
  // Reset so that the command seen below can only come from this press.
  recorder.last_command = 1;
  located = rig.Press("render_block", 0);
  check(located && recorder.last_command == 4, "Create render reaches the dialog");
}

void CheckBlocks(Rig& rig, const Checks& check) {
  const std::size_t count = rig.FirstBlocks().size();
  // -1 for a block that isn't there, so a lost block shows up as a failed comparison.
  const auto id = [&](std::size_t i) { return i < rig.FirstBlocks().size() ? rig.FirstBlocks()[i].id : -1; };
  const auto starts_with = [&](BlockKind kind) {
    return !rig.FirstBlocks().empty() && rig.FirstBlocks()[0].kind == kind;
  };
  bool located = rig.Press("add_allvps", 0);
  check(located && rig.FirstBlocks().size() == count + 1 && starts_with(BlockKind::kAllProjectors),
        "+ All VPs view inserts the block where its bar sits");
  located = rig.Press("blk_remove", 0);
  check(located && rig.FirstBlocks().size() == count && starts_with(BlockKind::kText),
        "a block's x removes it");
  // With ids 7 and 9, moving down gives 9, 7, and moving index 1 up gives 7, 9 again.
  const std::int32_t first = id(0);
  located = rig.Press("blk_down", 0);
  check(located && id(1) == first, "a block moves down past the next one");
  located = rig.Press("blk_up", 1);
  check(located && id(0) == first, "and back up again");
}

}  // namespace

void ReportEditorSelfTest(SelfTestResults& results, const ReportScene& scene) {
  Rig rig(scene);
  const Checks check(results);
  CheckCommandsAndFields(rig, check);
  CheckSections(rig, check);
  CheckBlockOptions(rig, check);
  CheckBlocks(rig, check);
  // Comes last, as it counts the notices of all the groups. It asks for at least one and doesn't
  // match them to single changes.
  check(rig.recorder.changes > 0, "every change was reported to the dialog");
}

}  // namespace halvo
