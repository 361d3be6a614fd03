// A few projectors whose facts, lenses and gaps are known.
#pragma once

#include <memory>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

// 1 "Alpha" of Acme, 12 500 lm, 24 kg, lenses 10 (1.2 to 1.8, default) and 11 (0.7), accessories 50 and 51
// 2 "beta" of Éclair, 5 000.004 lm, weight unknown, lens 11 (2.0 to 3.0)
// 3 without label, reference "G-3", of acme too, nothing else known, no lens
// 4 "Delta" of Acme, 12 499.6 lm, 9.5 kg, Quad Pixel Drive, lens 12 of no name and no throw ratio
std::shared_ptr<quern::ProjectorDatabase> SearchCatalogue();

}  // namespace halvo
