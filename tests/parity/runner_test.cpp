#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <vector>

#include "files.h"
#include "headless/program.h"
#include "host/console.h"
#include "parity/replay/calc_parity.h"

namespace halvo::parity {
namespace {

using nlohmann::json;
using testing::HasSubstr;

class RunnerTest : public testing::Test {
 protected:
  // As the host does it: the command line, then the news that it has started.
  bool Run(const std::string& lot, const std::string& cases) {
    test::WriteFile(folder / "cases.json", cases);
    return RunFile(lot, folder / "cases.json");
  }
  bool RunFile(const std::string& lot, const std::string& path) {
    host::ClearConsole();
    const std::vector<const char*> line{"host", "-lv_calc_parity", lot.c_str(), path.c_str(), out.c_str()};
    CalcParityRunner();  // nothing is pending yet, but the host has started
    ParseCalcParityOption(static_cast<int>(line.size()), line.data());
    return std::filesystem::exists(out);
  }
  json Result() const { return json::parse(test::ReadText(out)); }

  const test::TemporaryFolder folder;
  const std::string out = folder / "out.json";
};

TEST_F(RunnerTest, RecordsComparesAndCountsCases) {
  ASSERT_TRUE(Run("adapter", R"({"cases": [
    {"name": "same", "function": "RoundTripDir", "input": {"c4d": [1, 2, 3]}, "expected": {"c4d": [1, 2, 3]}},
    {"function": "RoundTripDir", "input": {"c4d": [1, 2, 3]}, "expected": {"c4d": [1, 2, 4]}},
    {"function": "RoundTripDir", "input": {"c4d": [1, 2, 3]}, "expected": {"c4d": [1, 2, 4]}, "tolerance": 1},
    {"function": "RoundTripDir", "input": {"c4d": [1, 2, 3]}},
    {"name": "odd", "function": "Nothing", "expected": null}]})"));
  const json result = Result();
  EXPECT_EQ(result["passed"], 2);
  EXPECT_EQ(result["failed"], 2);
  EXPECT_EQ(result["recorded"], 1);
  EXPECT_EQ(result["cases"][0], json::parse(R"({"name": "same", "function": "RoundTripDir", "ok": true,
      "output": {"c4d": [1, 2, 3]}, "expected": {"c4d": [1, 2, 3]}, "max_error": 0})"));
  EXPECT_EQ(result["cases"][1]["diffs"], json::array({"c4d[2]: 3.0 instead of 4"}));
  EXPECT_FALSE(result["cases"][3].contains("ok"));
  EXPECT_EQ(result["cases"][4], json::parse(R"({"name": "odd", "function": "Nothing", "ok": false,
                            "error": "unknown function: Nothing"})"));
  EXPECT_EQ(host::ConsoleLines().back().text,
            "lv_calc_parity adapter: 2 passed, 2 failed, 1 recorded -> " + out);
}

TEST_F(RunnerTest, RefusesWhatWouldOverflow) {
  const std::string deep(1'000'000, '[');
  ASSERT_TRUE(Run("adapter", R"({"cases": [{"input": )" + deep + std::string(deep.size(), ']') + "}]}"));
  EXPECT_EQ(Result()["error"], "the cases are nested too deeply");

  ASSERT_TRUE(Run("L11", R"({"cases": [
    {"function": "WhiteIcon", "input": {"which": 0, "size": 2147483648}},
    {"function": "WhiteIcon", "input": {"which": 0, "size": 2147483647, "other": 2147483648}},
    {"function": "BeamFadePrefRows", "input": {"count": 2147483647}}]})"));
  EXPECT_EQ(Result()["cases"][0]["error"], "a whole number has to fit into 32 bits: 2147483648");
  EXPECT_EQ(Result()["cases"][1]["output"]["bitmap"], nullptr);
  EXPECT_EQ(Result()["cases"][2]["error"], "count out of range");
}

TEST_F(RunnerTest, FileWithoutCasesIsAnEmptyRun) {
  ASSERT_TRUE(Run("L1", "{}"));
  const std::string path = folder / "cases.json";
  EXPECT_EQ(test::ReadText(out), "{\n  \"cases\": [],\n  \"failed\": 0,\n  \"format\": 1,\n  \"in\": \"" +
                                     path +
                                     "\",\n  \"lot\": \"L1\",\n  \"passed\": 0,\n  \"recorded\": 0\n}\n");
}

TEST_F(RunnerTest, RunThatCannotTakePlaceSaysWhy) {
  struct Case {
    std::string lot;
    std::string cases;
    std::string error;
  };
  const Case cases[] = {
      {"L9", "{}", "unknown lot: L9"},
      {"l1", "{}", "unknown lot: l1"},
      {"L1", "{} x", "parse error"},
      {"L1", "[]", "cannot use value() with array"},
      {"L1", R"({"tolerance": "much"})", "type must be number, but is string"},
      {"L1", R"({"cases": [{"name": 1}]})", "type must be string, but is number"},
      {"adapter",
       R"({"cases": [{"function": "RoundTripDir", "input": {"c4d": [0, 0, 0]}, "expected": 0, "tolerance": "x"}]})",
       R"(number expected, got "x")"},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.error);
    ASSERT_TRUE(Run(c.lot, c.cases));
    const json result = Result();
    EXPECT_THAT(result["error"].get<std::string>(), HasSubstr(c.error));
    EXPECT_EQ(result.size(), 4u);
    EXPECT_THAT(host::ConsoleLines().back().text, HasSubstr(": 0 passed, 0 failed, 0 recorded -- "));
  }
}

TEST_F(RunnerTest, UnreadableCaseFileIsReported) {
  for (const std::string& path : {std::string(folder / "none.json"), folder.path.string()}) {
    ASSERT_TRUE(RunFile("L1", path));
    EXPECT_EQ(Result()["error"], "cannot read " + path);
  }
}

// /dev/full takes a file and refuses its contents, as a full disk does.
TEST_F(RunnerTest, FailedWriteKeepsTheEarlierResult) {
  test::WriteFile(out, "earlier");
  std::filesystem::create_symlink("/dev/full", out + ".part");
  Run("L1", "{}");
  EXPECT_EQ(test::ReadText(out), "earlier");
  EXPECT_FALSE(std::filesystem::exists(std::filesystem::symlink_status(out + ".part")));
  EXPECT_THAT(host::ConsoleLines().back().text, HasSubstr("lv_calc_parity L1: "));
}

TEST_F(RunnerTest, FirstSwitchWithAllItsArgumentsCounts) {
  test::WriteFile(folder / "cases.json", "{}");
  const std::string path = folder / "cases.json";
  CalcParityRunner();
  const std::vector<const char*> line{
      nullptr,      "-lv_calc_parity", nullptr,           "a",  "b",          "-lv_calc_parity", "L3",
      path.c_str(), out.c_str(),       "-lv_calc_parity", "L1", path.c_str(), out.c_str()};
  ParseCalcParityOption(static_cast<int>(line.size()), line.data());
  EXPECT_EQ(Result()["lot"], "L3");

  std::filesystem::remove(out);
  EXPECT_FALSE(CalcParityRunner());  // a run takes place once
  const std::vector<const char*> incomplete{"host", "-lv_calc_parity", "L1", path.c_str()};
  EXPECT_FALSE(ParseCalcParityOption(static_cast<int>(incomplete.size()), incomplete.data()));
  const std::vector<const char*> nameless{"-lv_calc_parity", "", path.c_str(), out.c_str()};
  EXPECT_FALSE(ParseCalcParityOption(static_cast<int>(nameless.size()), nameless.data()));
  EXPECT_FALSE(std::filesystem::exists(out));
}

}  // namespace
}  // namespace halvo::parity
