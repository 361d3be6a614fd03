#pragma once

#include <string>

namespace quern {

struct ConnectionTestResult {
  bool ok = false;
  std::string stage;  // where the test ended: "config", "dns", "proxy", "tls", "connect", "http" or "ok"
  std::string message;
  std::string address;
  std::string proxy;  // without credentials; empty for a direct connection
  std::string proxy_source;
  std::string detail;
  std::string company_certificate;
  std::string deployment_file;
  bool deployment_found = false;
  double duration_s = 0;
};

// Asks the database server whether it is well, the way an update would reach it. Blocks.
ConnectionTestResult& RunConnectionTest(ConnectionTestResult& result);

}  // namespace quern
