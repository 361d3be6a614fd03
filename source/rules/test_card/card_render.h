// A prepared test card, or a window of it, as bytes.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "rules/test_card/canvas_layout.h"
#include "rules/test_card/card_window.h"

namespace halvo {

struct CardRenderRequest {
  std::int32_t width = 0;
  std::int32_t height = 0;
  bool bake = false;          // for a viewport or a texture, whose lines must not get too thin
  bool encode = false;        // from linear light to sRGB
  CardWindow window;          // what lies outside of the card is black
  std::int32_t channels = 3;  // or 4, with an alpha of 255

  std::size_t RowBytes() const { return static_cast<std::size_t>(width) * (channels == 3 ? 3 : 4); }
};

// Fills the rows from `first` up to `end`; `output` is where the first of them goes. Rows beyond the picture
// are left out.
void RenderCardRows(const TestPatternCanvas& canvas, const CardRenderRequest& request, std::int32_t first,
                    std::int32_t end, std::uint8_t* output);

// The whole picture, on all cores. `cancelled` is asked now and then, from any thread; then there is no
// picture.
std::optional<std::vector<std::uint8_t>> RenderCard(const TestPatternCanvas& canvas,
                                                    const CardRenderRequest& request,
                                                    const std::function<bool()>& cancelled = {});

}  // namespace halvo
