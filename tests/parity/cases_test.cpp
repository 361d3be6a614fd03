// Replays every file of the folder "cases". A file bears the name of its lot.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <nlohmann/json.hpp>

#include "parity/lot_test.h"
#include "parity/replay/calc_parity.h"
#include "paths.h"

namespace halvo::parity {
namespace {

using nlohmann::json;

std::vector<std::string> LotsWithCases() {
  std::vector<std::string> lots;
  for (const auto& file : std::filesystem::directory_iterator(HALVO_SOURCE_DIR "/tests/parity/cases")) {
    lots.push_back(file.path().stem().string());
  }
  // The order of a directory iterator is unspecified; sorting keeps the order of the tests the
  // same everywhere.
  std::sort(lots.begin(), lots.end());
  return lots;
}

class CasesTest : public LotTest, public testing::WithParamInterface<std::string> {};

TEST_P(CasesTest, AllPass) {
  const std::string cases = HALVO_SOURCE_DIR "/tests/parity/cases/" + GetParam() + ".json";
  const std::string out = folder / "out.json";
  const char* line[] = {"-lv_calc_parity", GetParam().c_str(), cases.c_str(), out.c_str()};
  // The runner takes no arguments: it works on what this call has parsed, so the order matters.
  // The strings behind the pointers live until the test ends.
  ParseCalcParityOption(4, line);
  CalcParityRunner();
  const json result = json::parse(test::ReadText(out));
  ASSERT_FALSE(result.contains("error")) << result["error"];
  for (const json& test : result["cases"]) {
    // A case without "ok" counts as failed. All failures are listed, not just the first.
    if (!test.value("ok", false)) ADD_FAILURE() << test.dump(2);
  }
  EXPECT_EQ(result["passed"], result["cases"].size());
}

// The file name becomes part of the test name, so it may hold only letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Lot, CasesTest, testing::ValuesIn(LotsWithCases()),
                         [](const auto& lot) { return lot.param; });

}  // namespace
}  // namespace halvo::parity
