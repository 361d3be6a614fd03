// Servers on this machine that behave as badly as a test wants: one that speaks HTTPS, with a certificate
// authority of its own, and a proxy.
#pragma once

#include <openssl/ssl.h>

#include <atomic>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace quern {

// Accepts connections on a free port of this machine, one after another.
class Listener {
 public:
  Listener();
  ~Listener();
  Listener(const Listener&) = delete;
  Listener& operator=(const Listener&) = delete;

  // The handler leaves the connection open: it is closed here.
  void Start(std::function<void(int connection)> handler);
  void Stop();

  int port = 0;
  std::atomic<int> connections = 0;

 private:
  int socket_ = -1;
  std::jthread thread_;
};

struct TestAnswer {
  int status = 200;
  std::string body;
  std::size_t missing = 0;  // bytes at the end that are announced but never sent
};

class TestServer {
 public:
  TestServer();
  ~TestServer();

  std::string Address() const { return "https://127.0.0.1:" + std::to_string(listener.port); }
  // Also in the middle of a run. A path without an answer is 404.
  void Answer(const std::string& path, std::function<TestAnswer()> answer);
  void WriteAuthority(const std::filesystem::path& file) const;

  Listener listener;

 private:
  void Serve(int connection);

  SSL_CTX* tls_;
  X509* authority_;
  std::mutex mutex_;
  std::map<std::string, std::function<TestAnswer()>> answers_;
};

// Opens tunnels for whoever sends these credentials, and sends everyone else away.
class TestProxy {
 public:
  explicit TestProxy(std::string base64_credentials);

  Listener listener;
};

}  // namespace quern
