#pragma once

#include <optional>
#include <vector>

#include "host/value.h"

namespace host {

class Document;

// Colours along a line from 0 to 1, as the user edits them in the gradient gadget.
class Gradient final : public CustomData {
 public:
  struct Knot {
    Vector colour{1, 1, 1};
    double brightness = 1;
    double position = 0;
    double bias = 0.5;  // where on the way to the next knot the halfway colour lies
    int32_t interpolation = 0;
    int32_t index = 0;
    friend bool operator==(const Knot&, const Knot&) = default;
  };
  static constexpr int32_t kSmooth = 3;  // every other interpolation runs straight

  int32_t mode = 0;         // entry 1002 of the gadget
  std::vector<Knot> knots;  // in any order

  int TypeId() const override;
  int Compare(const CustomData& other) const override;
  bool Write(SequentialFile& file) const override;
  bool Read(SequentialFile& file, int level) override;
};

// A gradient made ready for many samples. Beyond its outer knots it keeps their colours.
class GradientSampler {
 public:
  // Nothing when the host refuses it, or without a knot.
  static std::optional<GradientSampler> Prepare(const Gradient& gradient, const Document* document);
  Vector Sample(double t) const;

 private:
  explicit GradientSampler(std::vector<Gradient::Knot> knots) : knots_(std::move(knots)) {}
  std::vector<Gradient::Knot> knots_;  // by position
};

}  // namespace host
