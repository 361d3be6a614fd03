/*
 * Evaluates the lens formulas of a catalogue-like text: arithmetic, brackets, roots and a few
 * named variables. The constructor parses the text once into a flat list of steps, and Evaluate
 * runs that list on one running value, with a small stack for left operands that have to wait. A
 * formula that doesn't parse but contains a variable name is kept as text; each evaluation then
 * writes the numbers into it and parses again. Widths and distances are rounded to six decimals
 * beforehand, so both ways calculate with the same values.
 */
#include "engine/lens/lens_formula.h"

#include <array>
#include <cmath>
#include <cstddef>
#include <optional>
#include <string>

#include "text/numbers.h"
#include "text/utf8.h"

namespace halvo {
namespace {

using Operand = LensFormula::Operand;
using Operation = LensFormula::Operation;
using Step = LensFormula::Step;

// Formulas come from a file; without a limit, enough brackets would exhaust the stack.
constexpr int kDeepestBracket = 256;
constexpr double kSmallestDivisor = 1e-12;

struct Variable {
  std::string_view name;
  Operand operand;
};
// A name that contains another one stands before it.
constexpr std::array<Variable, 6> kVariables{{{"RMH", Operand::kMatrixH},
                                              {"RMV", Operand::kMatrixV},
                                              {"MH", Operand::kMatrixH},
                                              {"MV", Operand::kMatrixV},
                                              {"SW", Operand::kWidth},
                                              {"L", Operand::kDistance}}};

constexpr bool IsBlank(char c) {
  return c == ' ' || (c >= '\t' && c <= '\r');
}
constexpr bool StartsNumber(char c) {
  return c == '.' || (c >= '0' && c <= '9');
}

// Recursive descent that writes the steps of the calculation. What it emits for an expression always begins
// with a load; that is how a right operand finds the place where the left one has to be put aside.
class Parser {
 public:
  explicit Parser(std::string_view text) : rest_(text) { steps_.reserve(16); }

  // Good for one call, since it gives the steps away. Text left over after a complete expression
  // counts as a failure.
  std::optional<std::vector<Step>> Parse() {
    if (!Expression()) return std::nullopt;
    SkipBlanks();
    if (!rest_.empty()) return std::nullopt;
    return std::move(steps_);
  }

 private:
  // The loop groups from the left: 8-3-2 is 3. Term binds tighter because each operand here is a
  // whole term.
  bool Expression() {
    if (!Term()) return false;
    for (;;) {
      if (Accept('+')) {
        if (!RightOperand(Operation::kAdd, Operation::kAddAside, &Parser::Term)) return false;
      } else if (Accept('-')) {
        if (!RightOperand(Operation::kSubtract, Operation::kSubtractAside, &Parser::Term)) return false;
      } else {
        return true;
      }
    }
  }

  bool Term() {
    if (!SignedFactor()) return false;
    for (;;) {
      if (Accept('*')) {
        if (!RightOperand(Operation::kMultiply, Operation::kMultiplyAside, &Parser::SignedFactor))
          return false;
      } else if (Accept('/')) {
        if (!RightOperand(Operation::kDivide, Operation::kDivideAside, &Parser::SignedFactor)) return false;
      } else {
        return true;
      }
    }
  }

  // In 2+3 the load of 3 simply becomes an addition. In 2+3*4 the right side takes two steps, so
  // its load first puts the 2 aside; the product of 12 is then added to it, which gives 14.
  bool RightOperand(Operation operation, Operation with_aside, bool (Parser::*parse)()) {
    const std::size_t start = steps_.size();
    if (!(this->*parse)()) return false;
    if (steps_.size() == start + 1) {
      steps_[start].operation = operation;  // a single value needs no load of its own
    } else {
      steps_[start].operation = Operation::kPutAsideAndLoad;
      steps_.push_back({with_aside, Operand::kConstant, 0});
    }
    return true;
  }

  // The sign belongs to a single factor, so it may also follow an operator, as in 2*-3.
  bool SignedFactor() {
    const bool negative = Accept('-');
    if (!negative) Accept('+');
    if (!Factor()) return false;
    if (negative) steps_.push_back({Operation::kNegate, Operand::kConstant, 0});
    return true;
  }

  bool Factor() {
    SkipBlanks();
    if (quern::AsciiLower(rest_.substr(0, 4)) == "sqrt") {
      rest_.remove_prefix(4);
      // Accept skips blanks, so there may be some before the bracket. Nothing is put back on
      // failure, as the whole parse fails with it.
      if (!Accept('(') || !Bracket()) return false;
      steps_.push_back({Operation::kRoot, Operand::kConstant, 0});
      return true;
    }
    if (Accept('(')) return Bracket();
    return VariableName() || Number();
  }

  // After the opening bracket.
  bool Bracket() {
    // This limit also bounds the stack in Run, whose size is derived from the same constant.
    if (depth_ == kDeepestBracket) return false;
    ++depth_;
    const bool complete = Expression() && Accept(')');
    --depth_;
    return complete;
  }

  // Names are matched in capitals and need no separator after them. In LMH the L is read, and the
  // rest then makes Parse fail.
  bool VariableName() {
    for (const Variable& variable : kVariables) {
      if (!rest_.starts_with(variable.name)) continue;
      rest_.remove_prefix(variable.name.size());
      steps_.push_back({Operation::kLoad, variable.operand, 0});
      return true;
    }
    return false;
  }

  // A number may bring a sign of its own, beside that of the factor: "--3" is 3.
  bool Number() {
    const std::size_t digits = rest_.starts_with('-') || rest_.starts_with('+') ? 1 : 0;
    // Checked first, so that the number reader gets only text that begins with a digit or a point,
    // after at most one sign.
    if (rest_.size() <= digits || !StartsNumber(rest_[digits])) return false;
    const auto number = quern::ReadLeadingNumber(rest_);
    if (!number) return false;
    rest_.remove_prefix(number->length);
    steps_.push_back({Operation::kLoad, Operand::kConstant, number->value});
    return true;
  }

  void SkipBlanks() {
    while (!rest_.empty() && IsBlank(rest_.front())) rest_.remove_prefix(1);
  }

  bool Accept(char c) {
    SkipBlanks();
    if (!rest_.starts_with(c)) return false;
    rest_.remove_prefix(1);
    return true;
  }

  std::string_view rest_;
  std::vector<Step> steps_;
  int depth_ = 0;
};

FormulaValue Run(const std::vector<Step>& steps, const std::array<double, 5>& variables) {
  // Each bracket can leave two values waiting: the left side of a sum and that of a product.
  std::array<double, 2 * (kDeepestBracket + 1)> put_aside;
  std::size_t waiting = 0;
  double value = 0;
  for (const Step& step : steps) {
    const double right =
        *(step.operand == Operand::kConstant ? &step.constant
                                             : &variables[static_cast<std::size_t>(step.operand)]);
    switch (step.operation) {
      case Operation::kPutAsideAndLoad:
        // Puts the running value aside, then loads the new one like an ordinary load. The matching
        // step with an aside operand takes it back, last in, first out.
        put_aside[waiting++] = value;
        [[fallthrough]];
      case Operation::kLoad:
        value = right;
        break;
      case Operation::kAdd:
        value += right;
        break;
      case Operation::kAddAside:
        value = put_aside[--waiting] + value;
        break;
      case Operation::kSubtract:
        value -= right;
        break;
      case Operation::kSubtractAside:
        value = put_aside[--waiting] - value;
        break;
      case Operation::kMultiply:
        value *= right;
        break;
      case Operation::kMultiplyAside:
        value = put_aside[--waiting] * value;
        break;
      case Operation::kDivide:
        // A divisor at or near zero ends the calculation with an empty result instead of a huge or
        // infinite value.
        if (std::abs(right) <= kSmallestDivisor) return {};
        value /= right;
        break;
      case Operation::kDivideAside:
        // Here the running value is the divisor, and the dividend is waiting.
        if (std::abs(value) <= kSmallestDivisor) return {};
        value = put_aside[--waiting] / value;
        break;
      case Operation::kNegate:
        value = -value;
        break;
      case Operation::kRoot:
        // A negative number has no real root, so the formula has no result.
        if (value < 0) return {};
        value = std::sqrt(value);
        break;
    }
  }
  return {value, true};
}

constexpr int kDecimals = 6;

// The value that its text with six decimals has.
double RoundedToText(double value) {
  if (value == 0) return value;
  // Away from a tie, and while millionths are exact, plain arithmetic finds the same number.
  const double millionths = value * 1e6;
  // 1.2345678 becomes 1234567.8 millionths, then 1234568, then 1.234568. Negative, tiny and large
  // values, and those close to a tie, go through the text below.
  if (millionths >= 1 && millionths < 1e12) {
    const auto whole = static_cast<double>(static_cast<std::int64_t>(millionths + 0.5));
    if (std::abs(millionths - whole) < 0.499) return whole / 1e6;
  }
  const auto number = quern::ReadLeadingNumber(quern::FixedText(value, kDecimals));
  return number ? number->value : value;
}

}  // namespace

// The order of the values must match the numbers of Operand, which Run uses as indices. The first
// place belongs to no variable.
FormulaVariables::FormulaVariables(std::int32_t matrix_h, std::int32_t matrix_v, double width_m,
                                   double distance_m)
    : values_{0, static_cast<double>(matrix_h), static_cast<double>(matrix_v), RoundedToText(width_m),
              RoundedToText(distance_m)} {}

LensFormula::LensFormula(std::string_view text) {
  // The French name for a root becomes the one that the parser knows, and decimal commas become
  // points. The parser only views this string, so it has to outlive the parse.
  std::string prepared = quern::ReplaceAll(quern::ReplaceAll(text, "RACINE(", "sqrt("), ",", ".");
  if (auto steps = Parser(prepared).Parse()) {
    steps_ = std::move(*steps);
    return;
  }
  for (const Variable& variable : kVariables) {
    // Without a variable there is nothing to fill in, and a second parse would fail in the same
    // way.
    if (prepared.find(variable.name) != std::string::npos) text_ = prepared;
  }
}

FormulaValue LensFormula::Evaluate(const FormulaVariables& variables) const {
  // A successful parse writes at least one load, so an empty list means that it failed.
  if (!steps_.empty()) return Run(steps_, variables.values_);
  if (text_.empty()) return {};

  std::string text = text_;
  // Filling in numbers can make a text valid: 1MH with a matrix of 920 becomes 1920. RMH has to be
  // replaced before MH, or its R would be left standing.
  for (const Variable& variable : kVariables) {
    const bool whole = variable.operand == Operand::kMatrixH || variable.operand == Operand::kMatrixV;
    const double value = variables.values_[static_cast<std::size_t>(variable.operand)];
    text = quern::ReplaceAll(text, variable.name, quern::FixedText(value, whole ? 0 : kDecimals));
  }
  const auto steps = Parser(text).Parse();
  return steps ? Run(*steps, variables.values_) : FormulaValue{};
}

// Parses anew on each call; to evaluate one formula repeatedly, keep a LensFormula.
FormulaValue EvaluateLensFormula(std::string_view formula, std::int32_t matrix_h, std::int32_t matrix_v,
                                 double width_m, double distance_m) {
  return LensFormula(formula).Evaluate({matrix_h, matrix_v, width_m, distance_m});
}

}  // namespace halvo
