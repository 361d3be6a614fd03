// From the settings of a test card to a canvas that can be sampled and rendered.
#pragma once

#include <functional>
#include <memory>

#include "rules/test_card/canvas_layout.h"

namespace halvo {

// The picture of a slot (0 to 2), at least as wide as asked for; null when there is none.
using PictureOfSlot =
    std::function<std::shared_ptr<const TestPatternPicture>(std::size_t slot, std::int32_t target_width)>;

// Texts are kept and shared between the cards of the process. Without a font a card has no texts.
TestPatternCanvas PrepareCanvas(const TestPatternSettings& settings, bool linear_pictures, FontBytes font,
                                const PictureOfSlot& picture_of_slot = {});

}  // namespace halvo
