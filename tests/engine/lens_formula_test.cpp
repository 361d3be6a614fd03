/*
 * Checks the evaluator of lens formulas, which puts the decimal text of the variables into the
 * formula and then calculates. Most cases go through ValueOf, which turns a failed result into an
 * empty optional. Besides arithmetic, the cases fix the effects of text substitution, the limit on
 * nested brackets and the independence from the process locale.
 */
#include "engine/lens/lens_formula.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cstdlib>
#include <optional>
#include <string>
#include <vector>

#include "files.h"

namespace halvo {
namespace {

// The matrix is fixed at 1920 by 1200, hence RMH/RMV = 1.6. A failed evaluation must also carry
// the value 0.
std::optional<double> ValueOf(const std::string& formula, double width = 2, double distance = 3) {
  const FormulaValue result = EvaluateLensFormula(formula, 1920, 1200, width, distance);
  if (result.ok) return result.value;
  EXPECT_EQ(result.value, 0) << formula;
  return std::nullopt;
}

std::string Nested(int depth) {
  return std::string(depth, '(') + "1" + std::string(depth, ')');
}

TEST(LensFormula, CalculatesWhatTheTextSays) {
  const std::vector<std::pair<std::string, double>> cases{
      {"RACINE(4)", 2},    {"SQRT(4)", 2},
      {"Sqrt ( 4 )", 2},   {"1,5*SW", 3},
      {"RMH/RMV", 1.6},    {"MH/MV", 1.6},
      {"2-3", -1},         {"2*-3", -6},
      {"-(2)", -2},        {"--3", 3},
      {"2--3", 5},         {"10-4-3", 3},
      {"2+3*4", 14},       {"24/4/3", 2},
      {"10-(4-(3-1))", 8}, {"2*(1+SW*(L-1))-sqrt(L+1)/4", 9.5},
      {" \t1 + 1\n", 2},   {"1/1e-11", 1 / 1e-11},
  };
  for (const auto& [formula, value] : cases) EXPECT_EQ(ValueOf(formula), value) << formula;
}

// RACINE is known in capitals only. Divisors near zero count as zero: 1e-13 is refused, while
// 1e-11 above still divides.
TEST(LensFormula, HasNoValueWhenTheTextIsNoCalculation) {
  for (const std::string formula : {"", "  ", "racine(4)", "2 3", "sqrt(-1)", "sqrt 4", "(1+2", "1+2)",
                                    "1/1e-13", "L/0", "width", "nan", "inf", "1+", "*2", "+-+3"}) {
    EXPECT_EQ(ValueOf(formula), std::nullopt) << formula;
  }
  EXPECT_EQ(ValueOf("L/SW", 0), std::nullopt);
}

// Variables stand for their decimal text, wherever their letters occur.
TEST(LensFormula, VariablesAreTheirTextWithSixDecimals) {
  // The text becomes 12.500000, not a product of 1 and 2.5.
  EXPECT_EQ(ValueOf("1SW", 2.5), 12.5);
  EXPECT_EQ(ValueOf("SWe1", 2.5), 25);
  EXPECT_EQ(ValueOf("MH.5"), 1920.5);
  EXPECT_EQ(ValueOf("SW", 1.23456789), 1.234568);
  EXPECT_EQ(ValueOf("SW", 0.0000005), 0);  // the double lies just below the tie
  EXPECT_EQ(ValueOf("SW", 0.5000005), 0.5);
  // The minus of the value follows the minus of the formula, and 3--2.000000 is 5.
  EXPECT_EQ(ValueOf("3-SW", -2), 5);
  // Two adjoining values give 2.0000003.000000, which is no number.
  EXPECT_EQ(ValueOf("SWL"), std::nullopt);
}

TEST(LensFormula, BracketsAreCountedBeforeTheStackIsExhausted) {
  EXPECT_EQ(ValueOf(Nested(256)), 1);
  // 256 open brackets are the limit. One more must give an ordinary failure, as must a million,
  // which could otherwise exhaust the stack.
  EXPECT_EQ(ValueOf(Nested(257)), std::nullopt);
  EXPECT_EQ(ValueOf(std::string(1'000'000, '(')), std::nullopt);

  // As many intermediate results as brackets can leave waiting.
  std::string formula = "1";
  // Each pass adds 1 and leaves a sum and a product waiting outside the bracket, so 256 passes end
  // at 257.
  for (int i = 0; i < 256; ++i) formula = "1+1*(" + formula + ")";
  EXPECT_EQ(ValueOf(formula), 257);
}

TEST(LensFormula, DoesNotFollowTheLocale) {
  // A locale with a decimal comma, in case that none is installed.
  const test::TemporaryFolder folder;
  const std::string compile =
      "localedef -i de_DE -f UTF-8 " + (folder.path / "de_DE.UTF-8").string() + " > /dev/null 2>&1";
  ASSERT_EQ(std::system(compile.c_str()), 0);
  // The C library searches this folder for locales, so it has to be set before setlocale.
  setenv("LOCPATH", folder.path.c_str(), 1);
  ASSERT_TRUE(std::setlocale(LC_ALL, "de_DE.UTF-8"));

  // Without a decimal comma really in force, the checks below would prove nothing.
  EXPECT_STREQ(std::localeconv()->decimal_point, ",");
  EXPECT_EQ(ValueOf("1.5*SW+0,25", 2.5), 4);
  EXPECT_EQ(ValueOf("1SW", 2.5), 12.5);
  // The locale belongs to the whole process, so it is put back for the tests that follow.
  std::setlocale(LC_ALL, "C");
  unsetenv("LOCPATH");
}

}  // namespace
}  // namespace halvo
