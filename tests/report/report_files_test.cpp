// What the report leaves on the disk and in scenes.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "files.h"
#include "host/document.h"
#include "report/document/report_storage.h"
#include "report/pages/pdf_report.h"
#include "rules/report/demo_report.h"
#include "selftest/output_checks.h"
#include "selftest/sample_scene.h"

namespace halvo {
namespace {

// Writes the demo report to the file and returns its bytes. Each frame is reported as rendered and
// gets the same 3 by 2 bitmap, so the file holds images without a render. The title has the
// characters that a PDF string must escape.
std::string WriteDemo(const host::Location& file) {
  const ReportScene scene = MakeSampleScene();
  ReportDocument report = MakeDemoReport(scene);
  report.title = "Brackets (and \\ slashes)";
  const auto picture = host::Bitmap::Create(3, 2);
  std::string error;
  const auto rendered = [](std::int32_t, std::int32_t) { return kRendered; };
  const auto pictures = [&](std::int32_t, std::int32_t) { return picture.get(); };
  EXPECT_TRUE(WritePdfReport(file, ComposeReportPages(report, scene, rendered), report, pictures, error))
      << error;
  return test::ReadText(file);
}

TEST(PdfReport, IsWellFormedWithItsPictures) {
  const test::TemporaryFolder folder;
  const std::string file = WriteDemo(folder / "report.pdf");
  const PdfStructure structure = CheckPdfStructure(file);
  EXPECT_TRUE(structure.well_formed) << structure.detail;
  EXPECT_THAT(file, testing::HasSubstr("/Subtype /Image /Width 3 /Height 2"));
  // Inside a PDF string, parentheses and backslashes each get a backslash before them. The C++
  // literal doubles those once more.
  EXPECT_THAT(file, testing::HasSubstr("(Brackets \\(and \\\\ slashes\\))"));
}

TEST(PdfReport, StructureChecksFindWhatIsBroken) {
  const test::TemporaryFolder folder;
  const std::string good = WriteDemo(folder / "report.pdf");
  // Changes the last occurrence in a copy of the good file, so each case has one fault. Text that
  // isn't there makes replace throw instead of leaving the file intact.
  const auto replaced = [&](const std::string& what, const std::string& by) {
    std::string file = good;
    return file.replace(file.rfind(what), what.size(), by);
  };
  // "startxref\n" is 10 characters long, so this takes the first three digits of the offset after
  // it.
  const std::string digits = good.substr(good.rfind("startxref\n") + 10, 3);
  // Most replacements keep the length, so the offsets in the table stay right and just the
  // intended check fails. A damaged end mark is found without a detail. In the last case the
  // header line is 9 bytes long, so offset 9 does point at xref, and the check gets as far as the
  // missing entries.
  const std::pair<std::string, const char*> cases[] = {
      {"", "no header"},
      {"\n" + good, "no header"},
      {replaced("startxref\n", "startxref\r"), "no startxref"},
      {replaced("startxref\n" + digits, "startxref\n999"), "startxref does not point at xref"},
      {replaced("startxref\n" + digits, "startxref\nxyz"), "startxref does not point at xref"},
      {replaced("\n3 0 obj", "\n9 0 obj"), "xref entry 3 is off"},
      {replaced("%%EOF", "%%EO"), ""},
      {"%PDF-1.4 xref\n0 9", "no startxref"},
      {"%PDF-1.4\nxref\n0 5\nstartxref\n9", "xref entry 1 is off"},
  };
  for (const auto& [file, detail] : cases) {
    const PdfStructure structure = CheckPdfStructure(file);
    EXPECT_FALSE(structure.well_formed);
    EXPECT_EQ(structure.detail, detail);
  }
}

TEST(PdfReport, LeavesTheOldFileWhenItCannotWrite) {
  const test::TemporaryFolder folder;
  std::string error;
  // The picture function may be null here: there is no page at first, and then a page without
  // items, so no picture is asked for.
  EXPECT_FALSE(WritePdfReport(folder / "report.pdf", {}, {}, nullptr, error));
  EXPECT_EQ(error, "The report has no page.");
  EXPECT_FALSE(WritePdfReport(folder / "missing/report.pdf", {.pages = {{}}}, {}, nullptr, error));
  EXPECT_EQ(error, "The file could not be written. Is it open in another application?");
  // Neither a part of a file nor the missing folder may be left behind.
  EXPECT_TRUE(std::filesystem::is_empty(folder.path));
}

TEST(ReportStorage, BringsADamagedReportIntoItsBounds) {
  host::Document scene;
  ReportDocument report;
  EXPECT_FALSE(ReadReportFromDocument(scene, report));

  ReportDocument stored;
  // The damaged values are out of range on either side: layout 900 comes back as 2, vpcols 0 as 1,
  // and a ratio that doesn't exist as the projector's own.
  stored.next_id = -5;
  stored.sections.push_back({.id = 40});
  stored.sections[0].blocks.push_back({.id = 50,
                                       .kind = BlockKind::kAllProjectors,
                                       .layout = 900,
                                       .ratio = static_cast<FrameRatio>(-3),
                                       .vpcols = 0,
                                       .table_source = static_cast<TableSource>(77)});
  // A block of a kind that doesn't exist can't be brought into bounds and is dropped whole.
  stored.sections[0].blocks.push_back({.id = 51, .kind = static_cast<BlockKind>(4)});
  WriteReportToDocument(scene, stored);
  ASSERT_TRUE(ReadReportFromDocument(scene, report));
  ASSERT_EQ(report.sections.at(0).blocks.size(), 1u);
  const ReportBlock& block = report.sections[0].blocks[0];
  EXPECT_EQ(block.layout, 2);
  EXPECT_EQ(block.ratio, FrameRatio::kFromProjector);
  EXPECT_EQ(block.vpcols, 1);
  EXPECT_EQ(block.table_source, TableSource::kRigs);
  // One more than 50, the highest id still in use. The id 51 went with the dropped block, so
  // giving it out again makes no duplicate.
  EXPECT_EQ(report.next_id, 51);

  scene.Data().Set(kInstallationReport, 3);  // no container at all
  // Unlike the fresh scene above, this one counts as having a report, an empty one. The sections
  // read before must not stay in the result.
  EXPECT_TRUE(ReadReportFromDocument(scene, report));
  EXPECT_TRUE(report.sections.empty());
}

}  // namespace
}  // namespace halvo
