/*
 * Gives each test a running HTTPS server and settings that the machine's own environment cannot
 * influence. The constructor clears the proxy and certificate variables, points HALVO_CONFIG into
 * a temporary folder and leaves the server's authority certificate there; Deploy writes the
 * settings file that the variable names.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <nlohmann/json.hpp>
#include <string>

#include "catalogue/network/test_server.h"
#include "catalogue/sample_database.h"
#include "networkconfig/settings.h"

namespace quern {

// A server, and settings that are the test's alone.
class NetworkFixture : public testing::Test {
 protected:
  NetworkFixture() {
    for (const char* name :
         {"HTTPS_PROXY", "https_proxy", "HTTP_PROXY", "http_proxy", "ALL_PROXY", "all_proxy", "NO_PROXY",
          "no_proxy", "HALVO_SERVER", "HALVO_CA_BUNDLE", "SSL_CERT_FILE"}) {
      ::unsetenv(name);
    }
    SetVariable("HALVO_CONFIG", (folder / "halvo.json").string());
    ApplyNetworkPreferences("", "");
    server.WriteAuthority(folder / "authority.pem");
  }

  static void SetVariable(const char* name, const std::string& value) { ::setenv(name, value.c_str(), 1); }

  void Deploy(const nlohmann::json& settings) { WriteFile(folder / "halvo.json", settings.dump()); }

  // Declared before the server, so the folder is constructed first and destroyed last.
  TemporaryFolder folder;
  TestServer server;
};

}  // namespace quern
