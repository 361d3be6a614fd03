// The throw formulas of the catalogue: arithmetic texts such as "1,2*SW/(SW+0,1)" or "RACINE(L)/2".
// A formula is parsed once and evaluated often.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace halvo {

struct FormulaValue {
  double value = 0;  // 0 when not ok
  bool ok = false;
};

// What a formula may refer to. Widths and distances count to the micrometre: formulas see them rounded to
// six decimals.
class FormulaVariables {
 public:
  FormulaVariables(std::int32_t matrix_h, std::int32_t matrix_v, double width_m, double distance_m);

 private:
  friend class LensFormula;
  std::array<double, 5> values_;  // by LensFormula::Operand; the first is unused
};

class LensFormula {
 public:
  LensFormula() = default;  // without a value, as an empty text
  explicit LensFormula(std::string_view text);

  FormulaValue Evaluate(const FormulaVariables& variables) const;

  // The calculation runs on an accumulator. A step combines it with an operand, or (Aside) combines the value
  // that was last put aside with it.
  enum class Operation : std::uint8_t {
    kLoad,
    kPutAsideAndLoad,
    kAdd,
    kAddAside,
    kSubtract,
    kSubtractAside,
    kMultiply,
    kMultiplyAside,
    kDivide,
    kDivideAside,
    kNegate,
    kRoot
  };
  enum class Operand : std::uint8_t { kConstant, kMatrixH, kMatrixV, kWidth, kDistance };
  struct Step {
    Operation operation;
    Operand operand;
    double constant;
  };

 private:
  std::vector<Step> steps_;
  // Only of a formula whose variables touch other characters ("2SW" is 21.500000 for a width of 1.5): their
  // values have to be written into the text before it can be parsed.
  std::string text_;
};

// For a single evaluation. Width and distance in metres.
FormulaValue EvaluateLensFormula(std::string_view formula, std::int32_t matrix_h, std::int32_t matrix_v,
                                 double width_m, double distance_m);

}  // namespace halvo
