#pragma once

#include <string>

#include "networkconfig/connection_test.h"

namespace halvo {

// The page "Halvo Engine" in the host's preferences window.
bool RegisterProjectorPrefs();

// What the user reads after a test of the connection. Never shows the proxy's user name or password.
std::string ConnectionReport(const quern::ConnectionTestResult& result);

// Hands the proxy and the company certificate to the network layer.
void PushNetworkPreferences();

}  // namespace halvo
