// The shader "Test Pattern", which shows a projector's test card, and what the rest of the module makes of
// such a card.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "host/bitmap.h"
#include "host/material.h"
#include "rules/test_card/card_params.h"
#include "rules/test_card/card_window.h"

namespace halvo {

bool RegisterTestPatternShader();

// All of these give nothing for another kind of shader. They prepare the card anew, so they must not run
// while the same shader is rendered.

// A window of the card in sRGB, over the whole bitmap.
bool RenderTestPattern(host::Shader& shader, host::Bitmap& bitmap, const CardWindow& window);
// The whole card as the viewport shows it.
bool RenderTestPatternPreview(host::Shader& shader, host::Bitmap& bitmap, bool linear_workflow);
// Of the picture in the viewport, whose longest edge is 2^edge_exponent; `keep` asks for the card's own size.
std::optional<PixelSize> TestPatternBakeSize(host::Shader& shader, std::int32_t edge_exponent, bool keep);
std::optional<TestPatternCardParams> RenderedTestPatternSettings(host::Shader& shader);

// A place on the card and the width over which it is averaged, in card pixels.
struct CardPoint {
  double x = 0;
  double y = 0;
  double footprint = 0;
};
// As a render sees it or, as a preview, with lines that don't get too thin.
std::optional<std::vector<Colour>> SampleTestPattern(host::Shader& shader, std::span<const CardPoint> points,
                                                     bool preview);

}  // namespace halvo
