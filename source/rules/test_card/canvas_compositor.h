// The finished colour of any point of a test card: its lines, texts and pictures. No channel is limited to
// 0..1.
#pragma once

#include <cstdint>
#include <span>

#include "rules/test_card/canvas_layout.h"
#include "rules/test_card/card_pattern.h"

namespace halvo {

// Bilinear coverage, 0 to 1, of a plane that is empty beyond its edges.
double SampleCoverage(std::span<const std::uint8_t> plane, std::int32_t width, std::int32_t height, double x,
                      double y);

// What lies above the lines, and the switches for the whole card. `colour` comes from the same pattern.
void CompositeLayers(const TestPatternCanvas& canvas, const CardPattern& pattern, double x, double y,
                     Colour& colour);

// `base` are the canvas's own parameters, or those for small cards. `filter` is the footprint of one output
// pixel in card pixels.
Colour CompositeCanvasLayers(const TestPatternCanvas& canvas, const TestPatternCardParams& base, double x,
                             double y, double filter);

// The same averaged over a footprint of any size.
Colour SupersampleCanvas(const TestPatternCanvas& canvas, double x, double y, double footprint);

}  // namespace halvo
