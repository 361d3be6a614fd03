// The test card of a "Test Pattern" shader with its texts and pictures, ready to be drawn.
#pragma once

#include "host/document.h"
#include "rules/test_card/canvas_layout.h"

namespace halvo {

// Pictures are looked for beside the document too, which may be null. What can't be loaded is left out.
TestPatternCanvas PrepareTestPattern(const host::Container& shader, const host::Document* document,
                                     bool linear_pictures);

}  // namespace halvo
