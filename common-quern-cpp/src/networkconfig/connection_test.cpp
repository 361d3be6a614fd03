/*
 * Asks the server's health address once with the current network settings, and puts into the
 * caller's result both how that ended and the settings it was done with, so that a failure can be
 * explained from the result alone.
 */
#include "networkconfig/connection_test.h"

#include <chrono>
#include <sstream>

#include "networkconfig/http_get.h"

namespace quern {

ConnectionTestResult& RunConnectionTest(ConnectionTestResult& result) {
  constexpr std::uint64_t kEnough = 64 << 10;
  // Taken before the settings are read, so the duration includes that.
  const auto start = std::chrono::steady_clock::now();
  const NetworkSettings settings = CurrentNetworkSettings();

  result = {};
  result.address = settings.server + "/health";
  std::ostringstream answer;
  const HttpResult reached = HttpGet(result.address, settings, kEnough, answer);
  result.ok = reached.IsOk();
  result.stage = reached.stage;
  result.message = reached.Message();
  result.detail = reached.detail;
  result.proxy = WithoutCredentials(settings.proxy);
  result.proxy_source = settings.proxy_source;
  result.company_certificate = settings.ca_bundle;
  result.deployment_file = settings.deployment_file;
  result.deployment_found = settings.deployment_found;
  result.duration_s = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  return result;
}

}  // namespace quern
