#pragma once

namespace halvo {

// Makes every plug-in of the module known to the host, in a fixed order. Stops at the first that the host
// refuses and returns false; those before it stay registered.
bool RegisterPlugins();

}  // namespace halvo
