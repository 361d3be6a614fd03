#include "networkconfig/connection_test.h"

#include <gtest/gtest.h>

#include "catalogue/network/network_fixture.h"
#include "networkconfig/http_get.h"

namespace quern {
namespace {

using Connection = NetworkFixture;

ConnectionTestResult TestConnection() {
  ConnectionTestResult result;
  result.detail = "left over";
  return RunConnectionTest(result);
}

TEST_F(Connection, ReachesAServerWhoseAuthorityIsTrusted) {
  server.Answer("/health", [] { return TestAnswer{200, "fine", 0}; });
  Deploy({{"server", server.Address() + "//"}, {"ca_bundle", "authority.pem"}});
  const ConnectionTestResult result = TestConnection();
  EXPECT_TRUE(result.ok) << result.detail;
  EXPECT_EQ(result.stage, "ok");
  EXPECT_EQ(result.detail, "");
  EXPECT_EQ(result.address, server.Address() + "/health");
  EXPECT_EQ(result.proxy, "");
  EXPECT_EQ(result.proxy_source, "none");
  EXPECT_EQ(result.company_certificate, (folder / "authority.pem").string());
  EXPECT_EQ(result.deployment_file, (folder / "halvo.json").string());
  EXPECT_TRUE(result.deployment_found);
  EXPECT_GT(result.duration_s, 0);
}

TEST_F(Connection, TellsWhereItFails) {
  const std::string address = server.Address();
  const std::string port = std::to_string(server.listener.port);
  Listener closed;
  closed.Stop();
  const std::string nowhere = "127.0.0.1:" + std::to_string(closed.port);
  const struct {
    std::string server, ca_bundle, proxy, stage;
  } cases[] = {
      {address, "authority.pem", "", "http"},  // has no such page
      {address, "", "", "tls"},
      {"https://localhost:" + port, "authority.pem", "", "tls"},  // another name than the certificate's
      {address, "missing.pem", "", "config"},
      {"http://example.invalid", "", "", "config"},
      {"ftp://127.0.0.1", "", "", "config"},
      {"not an address", "", "", "config"},
      {"https://example.invalid", "", "", "dns"},
      {"https://" + nowhere, "", "", "connect"},
      {address, "authority.pem", "http://" + nowhere, "proxy"},
      {address, "authority.pem", "http://example.invalid", "proxy"},
  };
  for (const auto& c : cases) {
    Deploy({{"server", c.server}, {"ca_bundle", c.ca_bundle}, {"proxy", c.proxy}});
    const ConnectionTestResult result = TestConnection();
    EXPECT_FALSE(result.ok);
    EXPECT_EQ(result.stage, c.stage) << c.server << " " << c.proxy << ": " << result.detail;
    EXPECT_NE(result.message, "");
    EXPECT_NE(result.detail, "");
  }
}

TEST_F(Connection, GoesThroughAProxyThatAsksForAPassword) {
  server.Answer("/health", [] { return TestAnswer{}; });
  const TestProxy proxy("dXNlcjpwQHNz");  // user:p@ss
  const std::string port = std::to_string(proxy.listener.port);
  Deploy({{"server", server.Address()}, {"ca_bundle", "authority.pem"}});

  ApplyNetworkPreferences("http://user:p%40ss@127.0.0.1:" + port, "");
  ConnectionTestResult result = TestConnection();
  EXPECT_TRUE(result.ok) << result.detail;
  EXPECT_EQ(result.proxy, "http://127.0.0.1:" + port);
  EXPECT_EQ(result.proxy_source, "preferences");

  ApplyNetworkPreferences("http://user:wrong@127.0.0.1:" + port, "");
  result = TestConnection();
  EXPECT_EQ(result.stage, "proxy");
  EXPECT_EQ(result.detail, "HTTP status 407");
}

TEST_F(Connection, NeverShowsCredentials) {
  for (const char* proxy : {"http://user:secret@127.0.0.1:1", "user:secret@127.0.0.1:1",
                            "odd://user:secret@host", "http://user:se/secret@host", "user:secret://x@host",
                            "http://user:secret@:bad", "http://us@er:secret@[x"}) {
    Deploy({{"server", "https://user:secret@example.invalid/x@y"}, {"proxy", proxy}});
    const ConnectionTestResult result = TestConnection();
    for (const std::string& text : {result.message, result.address, result.proxy, result.detail}) {
      EXPECT_EQ(text.find("secret"), std::string::npos) << text;
    }
    EXPECT_EQ(result.address, "https://example.invalid/x@y/health");
  }
}

TEST_F(Connection, TakesItsSettingsInOrder) {
  SetVariable("HTTPS_PROXY", "https-proxy");
  SetVariable("ALL_PROXY", "all-proxy");
  SetVariable("HTTP_PROXY", "http-proxy");
  SetVariable("SSL_CERT_FILE", "ssl.pem");
  NetworkSettings settings = CurrentNetworkSettings();
  EXPECT_FALSE(settings.deployment_found);
  EXPECT_EQ(settings.proxy, "https-proxy");
  EXPECT_EQ(settings.proxy_source, "HTTPS_PROXY");
  EXPECT_EQ(settings.ca_bundle, "ssl.pem");

  Deploy({{"server", "http://localhost:8080"}});
  EXPECT_EQ(CurrentNetworkSettings().proxy, "http-proxy");
  Deploy({{"server", "https://data.example.org:8080/x"}});
  const std::pair<const char*, const char*> lists[] = {
      {"x.org, example.org", ""},   {".example.org", ""}, {"*", ""},
      {"ample.org", "https-proxy"}, {"", "https-proxy"},  {",", "https-proxy"}};
  for (const auto& [list, expected] : lists) {
    SetVariable("NO_PROXY", list);
    EXPECT_EQ(CurrentNetworkSettings().proxy, expected) << list;
  }

  SetVariable("NO_PROXY", "*");
  Deploy({{"proxy", "company-proxy"}, {"ca_bundle", "/company.pem"}});
  EXPECT_EQ(CurrentNetworkSettings().proxy, "company-proxy");
  EXPECT_EQ(CurrentNetworkSettings().ca_bundle, "/company.pem");
  ApplyNetworkPreferences(" my-proxy ", "my.pem");
  EXPECT_EQ(CurrentNetworkSettings().proxy, "my-proxy");
  EXPECT_EQ(CurrentNetworkSettings().ca_bundle, "my.pem");

  Deploy({{"server", "https://company.example/"}, {"database", "own.db"}, {"public_key", "/updates.pem"}});
  settings = CurrentNetworkSettings();
  EXPECT_EQ(settings.server, "https://company.example");
  EXPECT_EQ(settings.database, folder / "own.db");
  EXPECT_EQ(settings.public_key, "/updates.pem");
  SetVariable("HALVO_SERVER", "https://user:secret@other.example/");
  EXPECT_EQ(CurrentNetworkSettings().server, "https://other.example");
}

TEST_F(Connection, NamesADeploymentFileThatCannotBeRead) {
  const std::string file = "The deployment file " + (folder / "halvo.json").string() + " is not valid JSON";
  const std::pair<const char*, const char*> cases[] = {
      {"{\n\"server\": \"https://example.org\",\n\"proxy\": \"http://user:secret@host\n}", ", line 3."},
      {"", ", line 1."},
      {"[]", "."},
      {"{\"server\": 1e999}", "."}};
  for (const auto& [text, place] : cases) {
    WriteFile(folder / "halvo.json", text);
    EXPECT_FALSE(CurrentNetworkSettings().deployment_found);
    const ConnectionTestResult result = TestConnection();
    EXPECT_EQ(result.stage, "config");
    EXPECT_EQ(result.detail, file + place);
  }
}

TEST_F(Connection, TellsAFullDiskFromAFaultOfTheNetwork) {
  server.Answer("/large", [] { return TestAnswer{200, std::string(1 << 20, 'x'), 0}; });
  Deploy({{"server", server.Address()}, {"ca_bundle", "authority.pem"}});
  std::ofstream full("/dev/full", std::ios::binary);
  const HttpResult result = HttpGet(server.Address() + "/large", CurrentNetworkSettings(), 1 << 20, full);
  EXPECT_EQ(result.Message(), "The download cannot be written to the disk.");
  EXPECT_EQ(result.detail, "No space left on device");
}

TEST_F(Connection, ReadsTheDatabaseKeyFromTheFileThatIsNamed) {
  ClearDatabaseKey();
  EXPECT_FALSE(LoadDatabaseKey());
  Deploy({{"database_key", "key.txt"}});
  const std::string key(64, 'a'), iv(32, '5');
  for (const std::string& text : {std::string(), key, key + "\n" + iv + "5", key.substr(2) + "xy " + iv}) {
    WriteFile(folder / "key.txt", text);
    EXPECT_FALSE(LoadDatabaseKey()) << text;
  }
  WriteFile(folder / "key.txt", key + "\n" + iv + "\n");
  EXPECT_TRUE(LoadDatabaseKey());
  EXPECT_EQ(CopyDatabaseKey(), Bytes(32, 0xAA));
  EXPECT_EQ(CopyDatabaseIv(), Bytes(16, 0x55));
  ClearDatabaseKey();
}

}  // namespace
}  // namespace quern
