#pragma once

namespace halvo {

// The gadgets of a projector's attribute page, each with the type of data that it shows.
bool RegisterProjectorGadgets();

}  // namespace halvo
