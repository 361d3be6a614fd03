#pragma once

#include <string>

#include "networkconfig/connection_test.h"

namespace halvo {

// What the user reads after a test of the connection. Never shows the proxy's user name or password.
std::string ConnectionReport(const quern::ConnectionTestResult& result);

}  // namespace halvo
