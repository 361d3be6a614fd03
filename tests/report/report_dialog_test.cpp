// The report's window and its renders, on a scene with a projector.
#include "report/window/report_dialog.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <map>
#include <set>

#include "files.h"
#include "headless/gestures.h"
#include "headless/program.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/ids.h"
#include "projector/stage.h"
#include "report/document/report_storage.h"
#include "report/document/scene_data.h"
#include "rules/report/demo_report.h"
#include "rules/report/report_tables.h"

namespace halvo {
namespace {

// The document is opened in the host and made active, since the report's command works on the
// active one. The tests keep plain pointers to it, to the projector and to the window; the
// destructor closes what is still open.
class ReportDialogTest : public testing::Test {
 protected:
  ReportDialogTest() : document_(host::OpenDocument(std::make_unique<host::Document>())) {
    host::SetActiveDocument(document_);
    // The ProjectorOnStage is a temporary that ends with this statement. The pointer stays good
    // because the object belongs to the document.
    projector_ = &*ProjectorOnStage(*document_, kHelio16);
    projector_->SetPosition({100, 200, -500});
    document_->Evaluate();
    RegisterInstallationReport();
  }
  // The window goes before the document it shows, and the clock then runs a little so that events
  // still pending are handled while the stage and the script exist.
  ~ReportDialogTest() override {
    if (dialog_) dialog_->Close();
    host::CloseDocument(document_);
    user_.Advance(10);
  }

  // A failed ASSERT leaves this helper, not the test that called it. The first Paint lays out the
  // controls before a test looks for them.
  void OpenWindow() {
    ASSERT_TRUE(host::RunCommand(kInstallationReport));
    dialog_ = dynamic_cast<ReportDialog*>(host::OpenDialog(kInstallationReport));
    ASSERT_TRUE(dialog_);
    dialog_->Paint();
  }
  // Goes through the drawn controls as a mouse would. The window is painted first because the
  // places to click come from the last drawing, and an earlier click may have moved them. The
  // index tells controls with the same action apart, such as the blocks of a section.
  void Click(std::string_view action, std::int32_t index = 0) {
    dialog_->Paint();
    double x = 0, y = 0;
    ASSERT_TRUE(ClickReportEditorAction(dialog_->editor, action, index, x, y)) << action;
    host::Press(*dialog_, ReportDialog::kEditorArea, {static_cast<int>(x), static_cast<int>(y)});
  }
  // The clock of the script stands still, but the renders have a thread of their own.
  void WaitForRenders() {
    // Both conditions are needed: between two frames nothing renders while others still wait. Each
    // round gives the script's clock 20 ms and the render thread 2 ms of real time, so it gives up
    // after 5000 rounds, at least 10 s, and leaves the failure to the caller's expectations.
    for (int i = 0; i < 5000 && (dialog_->IsRendering() || !dialog_->queue.waiting.empty()); ++i) {
      user_.Advance(20);
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
  }

  Stage stage_;
  host::Script user_;
  host::Document* document_;
  host::Object* projector_ = nullptr;
  // Null until OpenWindow has run, which the destructor allows for.
  ReportDialog* dialog_ = nullptr;
};

TEST_F(ReportDialogTest, ReadsAProjectorFromTheScene) {
  const ReportScene scene = CollectReportScene(*document_);
  ASSERT_EQ(scene.projectors.size(), 1u);
  const ReportProjectorRow& row = scene.projectors[0];
  EXPECT_EQ(row.label, "P1");
  EXPECT_EQ(row.brand, "Solmira");
  EXPECT_EQ(row.model, "Helio 16");
  EXPECT_EQ(row.resolution_x, 1920);
  EXPECT_EQ(row.resolution_y, 1200);
  EXPECT_EQ(row.lumens, 16500);
  EXPECT_EQ(row.power_w, 1390);
  EXPECT_EQ(row.lens_exit, (Vector3D{100, 200, -500}));
  // The projector's own view is offered among the cameras under the projector's key, here as the
  // last one.
  EXPECT_EQ(scene.cameras.back().key, row.key);
  EXPECT_GT(row.lux, 0);

  // Switched off it stays in the tables, which say so.
  projector_->Data().Set(param::kLamp, false);
  ReportBlock table{.kind = BlockKind::kTable, .table_source = TableSource::kPlacement};
  const ReportTable placement = MakeReportTable(table, CollectReportScene(*document_));
  ASSERT_EQ(placement.rows.size(), 1u);
  EXPECT_THAT(placement.rows[0].cells[0].text, testing::EndsWith(" (off)"));
  EXPECT_EQ(placement.rows[0].cells[1].text, "1,00");
}

TEST_F(ReportDialogTest, WritesTheReportRendersAndExportsIt) {
  const test::TemporaryFolder folder;
  OpenWindow();
  Click("demo");
  Click("field_title");
  // Selecting everything first makes the typed words replace the demo's title instead of adding to
  // it.
  host::PressKey(*dialog_, 'A', host::kCtrl);
  host::Type(*dialog_, "Opening night");
  host::PressKey(*dialog_, host::key::kReturn);
  ReportDocument stored;
  // Read back from the scene and not from the window, which shows that the edit was stored at
  // once, without a save.
  ASSERT_TRUE(ReadReportFromDocument(*document_, stored));
  EXPECT_EQ(stored.title, "Opening night");
  EXPECT_EQ(stored.sections.size(), dialog_->report.sections.size());

  Click("render_all");
  WaitForRenders();
  EXPECT_THAT(dialog_->RenderErrors(), testing::IsEmpty());
  EXPECT_EQ(dialog_->queue.rendered.size(), 3u);

  user_.ChooseFile(folder / "show.pdf");
  Click("export");
  EXPECT_THAT(test::ReadText(folder / "show.pdf"), testing::HasSubstr("/Subtype /Image"));
  // The folder "nowhere" doesn't exist, so this export fails. As the list of messages holds just
  // this one, the export before it was silent.
  user_.ChooseFile(folder / "nowhere/show.pdf");
  Click("export");
  EXPECT_THAT(user_.Messages(), testing::ElementsAre(testing::HasSubstr("could not be written")));

  // The demo content replaces a report only when the user agrees.
  Click("demo");
  EXPECT_EQ(dialog_->report.title, "Opening night");
}

// When the pictures were asked for, by what they show.
std::map<std::string, std::int64_t> PicturesIn(const ReportRenderQueue& queue) {
  std::map<std::string, std::int64_t> pictures;
  // A frame whose render failed has no picture and is left out. The order number tells requests
  // apart: the same number later means the old picture was kept, a higher one that it was asked
  // for again. If two frames show the same source, the later one counts.
  for (const RenderedFrame& frame : queue.rendered) {
    if (frame.picture) pictures[frame.shown.source_key] = frame.shown.order;
  }
  return pictures;
}

TEST_F(ReportDialogTest, PictureShowsAMachineThatHasComeIntoTheBeam) {
  const test::TemporaryFolder folder;
  auto wall = host::NewObject(host::type::kCube);
  wall->SetPosition({100, 200, 600});
  wall->Data().Set(host::param::kCubeSize, host::Vector(2000, 2000, 20));
  document_->InsertObject(std::move(wall));
  ProjectorOnStage other(*document_, kOrion12);
  // Moves the other machine, exports, and returns the bytes of the first projector's own view. The
  // export itself has to notice that the picture is out of date, since nothing here asks for a
  // render.
  const auto picture_with_other_at = [&](const host::Vector& place) {
    other->SetPosition(place);
    user_.ChooseFile(folder / "show.pdf");
    Click("export");
    WaitForRenders();
    // Gives the window time to act on the last finished render after the queue has run empty.
    user_.Advance(20);
    std::vector<std::uint8_t> pixels;
    for (const RenderedFrame& frame : dialog_->queue.rendered) {
      if (frame.shown.source_key != ProjectorKey(*projector_) || !frame.picture) continue;
      for (int y = 0; y < frame.picture->Height(); ++y)
        std::ranges::copy(frame.picture->Row(y), std::back_inserter(pixels));
    }
    return pixels;
  };
  OpenWindow();
  Click("add_section_end");
  Click("add_allvps");
  // With each projector alone in its picture, the other's light can't explain a difference, which
  // leaves its body.
  dialog_->report.sections[0].blocks[0].allsolo = true;
  // The projector stands at z = -500 and the wall at z = 600, both at x = 100 and y = 200. So z =
  // 0 on that line is in the beam, and x = 3000 is far outside it.
  const host::Vector beside(3000, 200, -500), in_the_beam(100, 200, 0);
  const auto free = picture_with_other_at(beside);
  ASSERT_FALSE(free.empty());
  EXPECT_NE(picture_with_other_at(in_the_beam), free);
  // Back at its first place, the machine must leave the very same bytes, so the difference above
  // came from the move and not from chance in the render.
  EXPECT_EQ(picture_with_other_at(beside), free);
}

TEST_F(ReportDialogTest, ExportsTheSceneAsItIsWithAllItsPictures) {
  const test::TemporaryFolder folder;
  const auto add_projector = [&](double x) {
    ProjectorOnStage added(*document_, kOrion12);
    added->SetPosition({x, 0, 0});
    document_->Evaluate();
    return &*added;
  };
  const auto export_report = [&] {
    // The old file is removed first, or its presence would pass for a new export.
    std::filesystem::remove(folder / "show.pdf");
    user_.ChooseFile(folder / "show.pdf");
    Click("export");
    WaitForRenders();
    user_.Advance(20);
    EXPECT_TRUE(std::filesystem::exists(folder / "show.pdf"));
  };
  add_projector(300);
  OpenWindow();
  Click("add_section_end");
  Click("add_allvps");
  ReportBlock& views = dialog_->report.sections[0].blocks[0];
  views.allsolo = true;
  export_report();
  const auto before = PicturesIn(dialog_->queue);
  ASSERT_EQ(before.size(), 2u);
  export_report();
  // Equal maps mean equal order numbers: the second export used the pictures it had and queued
  // none.
  EXPECT_EQ(PicturesIn(dialog_->queue), before) << "nothing has changed";

  // P1 goes and another one comes.
  host::Object* const first = document_->FirstObject();
  ASSERT_NE(first, projector_);
  first->Remove();
  const std::string added = ProjectorKey(*add_projector(600));
  export_report();
  EXPECT_EQ(dialog_->scene.projectors.size(), 2u);
  // The picture of the removed projector must be gone as well, so the keys are compared as a whole
  // set.
  EXPECT_THAT(PicturesIn(dialog_->queue),
              testing::UnorderedElementsAre(testing::Key(ProjectorKey(*projector_)), testing::Key(added)));
  // One is moved: its body or its light may be in the other's picture now, and its own view is another.
  for (const bool solo : {true, false}) {
    // The first export of a round brings the pictures in line with the solo setting and gives the
    // numbers to compare with. The second follows the move. The two rounds use different places,
    // -900 and -800, so that each is a real move.
    views.allsolo = solo;
    export_report();
    const auto now = PicturesIn(dialog_->queue);
    projector_->SetPosition({0, 0, solo ? -900.0 : -800.0});
    export_report();
    // Both pictures must have a higher number than before, not just that of the moved projector. A
    // source missing from the earlier map would make at() throw.
    for (const auto& [shown, asked] : PicturesIn(dialog_->queue)) EXPECT_GT(asked, now.at(shown)) << solo;
  }
  EXPECT_THAT(user_.Messages(), testing::IsEmpty());

  // A camera that is gone, and letters that a PDF hasn't, are spoken of.
  Click("add_frames");
  // Adding a block may move the others in memory, so the block is looked up again instead of
  // through the reference views.
  dialog_->report.sections[0].blocks[0].source_keys = {"cam:gone"};
  dialog_->report.client = "Teatr \u0141\u00f3d\u017a";
  export_report();
  // Both remarks come in a single message, the only one of the whole test.
  EXPECT_THAT(user_.Messages(), testing::ElementsAre(testing::AllOf(
                                    testing::HasSubstr("Frames without a picture: 1."),
                                    testing::HasSubstr("letters that its fonts lack, in:\nTeatr"))));
}

// The script refuses a question until it is told to agree. Three are counted: the demo over a
// typed client, the section with a table refused, and the same section agreed to. Removing an
// empty section adds none.
TEST_F(ReportDialogTest, AsksBeforeWhatWasWrittenIsLost) {
  OpenWindow();
  Click("field_client");
  // No Return follows, so the click on the next control has to take over the text that is still
  // being typed before the report is judged to have content.
  host::Type(*dialog_, "Opera");
  Click("demo");
  EXPECT_EQ(dialog_->report.client, "Opera");
  EXPECT_EQ(user_.Questions().size(), 1u);
  Click("add_section_end");
  Click("add_table");
  Click("sec_remove");
  EXPECT_EQ(dialog_->report.sections.size(), 1u);
  user_.Answer(true);
  Click("sec_remove");
  EXPECT_TRUE(dialog_->report.sections.empty());
  Click("add_section_end");
  Click("sec_remove");  // nothing in it
  EXPECT_TRUE(dialog_->report.sections.empty());
  EXPECT_EQ(user_.Questions().size(), 3u);
}

// A block that is as it was added goes without a question; a typed caption makes it worth one. The
// two questions are the refused and the agreed removal.
TEST_F(ReportDialogTest, AsksBeforeATypedCaptionIsLost) {
  OpenWindow();
  Click("add_section_end");
  Click("add_allvps");
  Click("blk_remove");  // as it came
  EXPECT_TRUE(dialog_->report.sections[0].blocks.empty());
  Click("add_frames");
  Click("field_caption");
  host::Type(*dialog_, "From the balcony");
  Click("blk_remove");
  EXPECT_EQ(dialog_->report.sections[0].blocks.size(), 1u);
  user_.Answer(true);
  Click("blk_remove");
  EXPECT_TRUE(dialog_->report.sections[0].blocks.empty());
  EXPECT_EQ(user_.Questions().size(), 2u);
}

TEST_F(ReportDialogTest, FitsIntoANarrowWindow) {
  OpenWindow();
  Click("demo");
  // Selecting a block brings up its own controls, which have to fit in too.
  Click("blk_select", 1);
  for (const int width : {640, 800, 1332}) {
    ASSERT_TRUE(BeginPageCanvas(dialog_->canvas, width, 2000));
    DrawReportEditor(dialog_->editor, dialog_->canvas, width, 2000, 1);
    EndPageCanvas(dialog_->canvas);
    const std::vector<HitRegion>& regions = dialog_->editor.regions;
    for (std::size_t i = 0; i < regions.size(); ++i) {
      const EditorBox& a = regions[i].box;
      // The check against the window's edges stands before this line, so blocks are held to the
      // width even though they are left out of the overlap check.
      EXPECT_TRUE(a.left >= 0 && a.right <= width) << width;
      // A block holds its own controls.
      if (regions[i].action == EditorAction::kSelectBlock) continue;
      // Comparing with the earlier regions alone covers each pair once. Boxes that share an edge
      // count as apart.
      for (std::size_t k = 0; k < i; ++k) {
        const EditorBox& b = regions[k].box;
        if (regions[k].action == EditorAction::kSelectBlock) continue;
        EXPECT_TRUE(a.left >= b.right || b.left >= a.right || a.top >= b.bottom || b.top >= a.bottom)
            << "control " << i << " over " << k << " at " << width;
      }
    }
  }
}

TEST_F(ReportDialogTest, ScalesAPictureOnlyOnce) {
  OpenWindow();
  Click("demo");
  Click("render_all");
  WaitForRenders();
  // Compares the addresses of the scaled bitmaps after a repaint. The same set means that the
  // bitmaps were kept, where equal pixels could also come from scaling again.
  const auto scaled = [&] {
    dialog_->Paint();
    std::set<const host::Bitmap*> pictures;
    for (const auto& [order, picture] : dialog_->editor.scaled_pictures) pictures.insert(picture.get());
    return pictures;
  };
  const std::set<const host::Bitmap*> before = scaled();
  EXPECT_EQ(before.size(), 3u);
  Click("field_title");
  host::Type(*dialog_, "!");
  EXPECT_EQ(scaled(), before);
  Click("render_all");
  // The scaled copies go as soon as new renders are asked for, before any of them is ready.
  EXPECT_THAT(scaled(), testing::IsEmpty());
  WaitForRenders();
  EXPECT_EQ(scaled().size(), 3u);
}

// A render that began for the old report must not fill a frame of the new one.
TEST(ReportRenderQueue, NeverGivesANumberTwice) {
  const ReportScene scene;
  const ReportBlock block{.kind = BlockKind::kFrames};
  ReportRenderQueue queue;
  QueueBlockFrames(queue, block, scene);
  // A block without sources in an empty scene still queues a frame, which is enough to get a
  // number. Clearing must not start the count again.
  const std::int64_t first = queue.waiting.at(0).order;
  ClearRenderQueue(queue);
  QueueBlockFrames(queue, block, scene);
  EXPECT_NE(queue.waiting.at(0).order, first);
}

TEST_F(ReportDialogTest, AChangedFrameDropsItsPictures) {
  OpenWindow();
  Click("demo");
  Click("render_all");
  WaitForRenders();
  // The demo's three pictures all belong to its frames block, here number 1, so changing that
  // block's layout empties the whole list.
  Click("blk_select", 1);
  Click("layout", 0);
  EXPECT_TRUE(dialog_->queue.rendered.empty());
}

TEST_F(ReportDialogTest, FollowsTheActiveDocument) {
  OpenWindow();
  Click("demo");
  host::Document* const other = host::OpenDocument(std::make_unique<host::Document>());
  host::SetActiveDocument(other);
  // The window learns of the switch from the change event, which is handled once the clock moves
  // on.
  host::PostChangeEvent();
  user_.Advance(10);
  EXPECT_TRUE(dialog_->report.sections.empty());
  Click("add_section_end");
  ReportDocument stored;
  // The new section must be written to the document now active, not to the one the window was
  // opened on.
  EXPECT_TRUE(ReadReportFromDocument(*other, stored));
  EXPECT_EQ(stored.sections.size(), 1u);
  host::CloseDocument(other);
}

TEST_F(ReportDialogTest, SaysWhyAFrameHasNoPicture) {
  const std::string key = ProjectorKey(*projector_);
  // In turn: a request without a size, a camera that isn't in the scene, and a render engine
  // number that can't be used, whose result code is passed on in the text.
  const std::pair<FrameRequest, const char*> cases[] = {
      {{.source_key = key}, "Nothing to render."},
      {{.source_key = "cam:0", .width = 8, .height = 8},
       "The camera of this frame is no longer in the scene."},
      {{.source_key = key, .width = 8, .height = 8, .renderer = 77}, "The render failed (code 3)."},
  };
  std::string error;
  for (const auto& [request, reason] : cases) {
    EXPECT_FALSE(RenderReportFrame(*document_, request, 10, error));
    EXPECT_EQ(error, reason);
  }
  // A render that takes too long is stopped, and its thread is gone before its copy of the scene.
  EXPECT_FALSE(RenderReportFrame(*document_, {.source_key = key, .width = 1000, .height = 1000}, 0, error));
  EXPECT_EQ(error, "The render took longer than 0 s and was stopped.");
  EXPECT_TRUE(RenderReportFrame(*document_, {.source_key = key, .width = 8, .height = 8}, 10, error))
      << error;

  projector_->SetEnabled(false);
  document_->Evaluate();
  EXPECT_FALSE(RenderReportFrame(*document_, {.source_key = key, .width = 8, .height = 8}, 10, error));
  EXPECT_EQ(error, "This projector has no camera yet: select it once so it is built.");
}

}  // namespace
}  // namespace halvo
