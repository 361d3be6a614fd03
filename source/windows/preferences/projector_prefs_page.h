#pragma once

namespace halvo {

// The page "Halvo Engine" in the host's preferences window.
bool RegisterProjectorPrefs();

// Hands the proxy and the company certificate to the network layer.
void PushNetworkPreferences();

}  // namespace halvo
