/*
 * Drives the report self-test through its command line switch and checks its result lines and
 * picture hash. Parsing before the first run only records the request, and ReportSelfTest then
 * carries it out once. That state outlasts the calls, so the steps of the first test depend on
 * their order.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "files.h"
#include "selftest/report_self_test.h"
#include "selftest/results.h"

namespace halvo {
namespace {

bool Parse(std::vector<const char*> arguments) {
  return ParseReportTestOptions(static_cast<int>(arguments.size()), arguments.data());
}

TEST(ReportSelfTest, WaitsForTheProgramThenRunsOnce) {
  const test::TemporaryFolder folder;
  const std::string inside = folder / "new/folder";
  // A null argument is skipped, and switches that differ by one letter don't count.
  EXPECT_FALSE(Parse({"program", nullptr, "-lv_report_tests", "-lv_report_test"}));
  EXPECT_TRUE(Parse({"program", "-lv_report_test", inside.c_str()}));
  EXPECT_FALSE(std::filesystem::exists(inside));
  EXPECT_TRUE(ReportSelfTest());
  const std::string text = test::ReadText(inside + "/report_test.txt");
  EXPECT_THAT(text, testing::EndsWith("\n\nALL PASSED\n")) << text;
  EXPECT_FALSE(std::filesystem::exists(inside + "/report_progress.txt"));
  // The request was used up by the first run.
  EXPECT_FALSE(ReportSelfTest());

  // The program runs by now: the switch itself starts the next one.
  const std::string late = "-lv_report_test=" + (folder / "late").string();
  EXPECT_TRUE(Parse({late.c_str()}));
  EXPECT_TRUE(std::filesystem::exists(folder / "late/demo_page1@2x.png"));
}

TEST(ReportSelfTest, CountsFailures) {
  SelfTestResults results;
  AppendCheckLine(results, true, "a");
  AppendCheckLine(results, false, "b");
  AppendNoteLine(results, "c");
  AppendSummary(results);
  // A note counts neither as passed nor as failed.
  EXPECT_EQ(results.text, "PASS  a\nFAIL  b\n      c\n\n1 FAILURE(S)\n");
  // -0.04 rounds to zero and must print without a minus sign.
  EXPECT_EQ(FormatTriplet(0, -0.04, 4200), "0.0 / 0.0 / 4200.0");
}

TEST(ReportSelfTest, HashesEveryThirdPixel) {
  const auto bitmap = host::Bitmap::Create(7, 7);
  const std::uint64_t black = PictureHash(*bitmap);
  // Column 4 is no multiple of 3, so this pixel isn't sampled, whereas (3, 3) is.
  bitmap->SetPixel(4, 3, {255, 0, 0});
  EXPECT_EQ(PictureHash(*bitmap), black);
  bitmap->SetPixel(3, 3, {0, 0, 1});
  EXPECT_NE(PictureHash(*bitmap), black);
}

}  // namespace
}  // namespace halvo
