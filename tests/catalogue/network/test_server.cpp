/*
 * Runs small blocking servers on the loopback, each on a thread of its own. Listener accepts one
 * connection at a time, hands the descriptor to a handler and closes it afterwards. TestServer's
 * handler speaks TLS with a certificate signed by an authority made on the spot and looks its
 * answer up by path, while TestProxy's handler checks the credentials and then copies bytes both
 * ways. The answers are shared between the test's thread and the server's, so a mutex guards them.
 */
#include "catalogue/network/test_server.h"

#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cstdio>
#include <stdexcept>
#include <utility>

namespace quern {
namespace {

sockaddr_in LoopbackAddress(int port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  address.sin_port = htons(static_cast<std::uint16_t>(port));
  return address;
}

// The certificate is passed as both issuer and subject of the context, which suffices because
// neither value used here refers to the issuer.
void AddExtension(X509* certificate, int kind, const char* value) {
  X509V3_CTX context;
  X509V3_set_ctx(&context, certificate, certificate, nullptr, nullptr, 0);
  X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value);
  X509_add_ext(certificate, extension, -1);
  X509_EXTENSION_free(extension);
}

X509* MakeCertificate(const char* name, EVP_PKEY* key, const X509* issuer, EVP_PKEY* issuer_key) {
  X509* certificate = X509_new();
  X509_set_version(certificate, 2);
  ASN1_INTEGER_set(X509_get_serialNumber(certificate), issuer ? 2 : 1);
  X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
  X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
  X509_set_pubkey(certificate, key);
  X509_NAME* subject = X509_get_subject_name(certificate);
  X509_NAME_add_entry_by_txt(subject, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>(name), -1,
                             -1, 0);
  X509_set_issuer_name(certificate, issuer ? X509_get_subject_name(issuer) : subject);
  AddExtension(certificate, NID_basic_constraints, issuer ? "critical,CA:FALSE" : "critical,CA:TRUE");
  if (issuer) AddExtension(certificate, NID_subject_alt_name, "IP:127.0.0.1");
  X509_sign(certificate, issuer_key, EVP_sha256());
  return certificate;
}

// Takes one byte at a time so that nothing behind the blank line is consumed; in a tunnel those
// bytes belong to the other end. If the peer leaves early, the part received so far is returned.
std::string ReadHead(const std::function<int(char*, int)>& read) {
  std::string head;
  char byte = 0;
  while (!head.ends_with("\r\n\r\n") && read(&byte, 1) == 1) head += byte;
  return head;
}

}  // namespace

Listener::Listener() : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
  // Port 0 lets the system pick a free port, which getsockname then reports.
  sockaddr_in address = LoopbackAddress(0);
  socklen_t size = sizeof address;
  if (::bind(socket_, reinterpret_cast<sockaddr*>(&address), size) || ::listen(socket_, 8) ||
      ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size)) {
    throw std::runtime_error("cannot listen on the loopback");
  }
  port = ntohs(address.sin_port);
}

Listener::~Listener() {
  Stop();
}

void Listener::Start(std::function<void(int)> handler) {
  thread_ = std::jthread([this, handler = std::move(handler)](const std::stop_token& stop) {
    // Writing to a client that has gone raises SIGPIPE, which would end the whole test process.
    // Blocked in this thread, it leaves just a failed write.
    sigset_t pipe;
    sigemptyset(&pipe);
    sigaddset(&pipe, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &pipe, nullptr);
    while (!stop.stop_requested()) {
      pollfd waiting{socket_, POLLIN, 0};
      // Waits at most 20 ms, so a request to stop is noticed even when nobody connects.
      if (::poll(&waiting, 1, 20) != 1) continue;
      const int connection = ::accept(socket_, nullptr, nullptr);
      if (connection < 0) continue;
      ++connections;
      handler(connection);
      ::close(connection);
    }
  });
}

void Listener::Stop() {
  // Assigning an empty thread requests the stop and joins, which waits for a handler still at
  // work. Only then may the socket be closed, as the loop polls it. A second call finds nothing
  // left to do.
  thread_ = {};
  if (socket_ >= 0) ::close(std::exchange(socket_, -1));
}

TestServer::TestServer() : tls_(SSL_CTX_new(TLS_server_method())) {
  EVP_PKEY* authority_key = EVP_EC_gen("P-256");
  EVP_PKEY* key = EVP_EC_gen("P-256");
  authority_ = MakeCertificate("Authority of a test", authority_key, nullptr, authority_key);
  X509* certificate = MakeCertificate("Server of a test", key, authority_, authority_key);
  SSL_CTX_use_certificate(tls_, certificate);
  SSL_CTX_use_PrivateKey(tls_, key);
  // The TLS context holds its own references to the certificate and key, so the local ones are
  // released; the authority is kept for WriteAuthority.
  X509_free(certificate);
  EVP_PKEY_free(key);
  EVP_PKEY_free(authority_key);
  listener.Start([this](int connection) { Serve(connection); });
}

TestServer::~TestServer() {
  // The thread uses the TLS context and the answers, so it has to end before either is destroyed.
  listener.Stop();
  X509_free(authority_);
  SSL_CTX_free(tls_);
}

void TestServer::Answer(const std::string& path, std::function<TestAnswer()> answer) {
  const std::scoped_lock lock(mutex_);
  answers_[path] = std::move(answer);
}

void TestServer::WriteAuthority(const std::filesystem::path& file) const {
  std::FILE* out = std::fopen(file.c_str(), "w");
  PEM_write_X509(out, authority_);
  std::fclose(out);
}

void TestServer::Serve(int connection) {
  SSL* tls = SSL_new(tls_);
  SSL_set_fd(tls, connection);
  const auto read = [&](char* data, int size) { return SSL_read(tls, data, size); };
  // A client that doesn't trust the certificate leaves without a request.
  if (const std::string head = SSL_accept(tls) == 1 ? ReadHead(read) : ""; head.starts_with("GET /")) {
    // "GET /a/b HTTP/1.1" yields "/a/b".
    const std::string path = head.substr(head.find('/'), head.find(" HTTP") - head.find('/'));
    std::function<TestAnswer()> make = [] { return TestAnswer{404, "not here", 0}; };
    {
      // The function is copied under the lock but called outside it, so an answer may itself call
      // Answer without a deadlock.
      const std::scoped_lock lock(mutex_);
      if (const auto found = answers_.find(path); found != answers_.end()) make = found->second;
    }
    const TestAnswer answer = make();
    // The announced length is that of the full body: "hello" with 2 missing announces 5 bytes and
    // sends "hel". The missing count must not exceed the body's size.
    const std::string text =
        "HTTP/1.1 " + std::to_string(answer.status) +
        " Answer\r\nConnection: close\r\nContent-Length: " + std::to_string(answer.body.size()) + "\r\n\r\n" +
        answer.body.substr(0, answer.body.size() - answer.missing);
    SSL_write(tls, text.data(), static_cast<int>(text.size()));
    // A cut answer also ends without the TLS closing message, so the client sees the connection
    // break off.
    if (!answer.missing) SSL_shutdown(tls);
  }
  SSL_free(tls);
}

TestProxy::TestProxy(std::string base64_credentials) {
  listener.Start([credentials = std::move(base64_credentials)](int client) {
    const std::string head = ReadHead([&](char* data, int size) {
      return static_cast<int>(::recv(client, data, static_cast<std::size_t>(size), 0));
    });
    const auto send_text = [&](const std::string& text) { ::send(client, text.data(), text.size(), 0); };
    if (head.find("Proxy-Authorization: Basic " + credentials) == std::string::npos) {
      return send_text(
          "HTTP/1.1 407 Who are you\r\nProxy-Authenticate: Basic realm=\"x\"\r\nConnection: close\r\n\r\n");
    }
    const int server = ::socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address = LoopbackAddress(std::stoi(head.substr(head.find(':') + 1)));
    if (::connect(server, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) {
      send_text("HTTP/1.1 200 Go\r\n\r\n");
      std::array<pollfd, 2> ends = {pollfd{client, POLLIN, 0}, pollfd{server, POLLIN, 0}};
      std::array<char, 4096> buffer;
      // What arrives at one end goes to the other, 1 - i. The tunnel ends when either side closes,
      // a send fails or nothing arrives for five seconds.
      for (bool open = true; open && ::poll(ends.data(), 2, 5000) > 0;) {
        for (std::size_t i = 0; i < 2; ++i) {
          if (!ends[i].revents) continue;
          const ssize_t count = ::recv(ends[i].fd, buffer.data(), buffer.size(), 0);
          open = open && count > 0 &&
                 ::send(ends[1 - i].fd, buffer.data(), static_cast<std::size_t>(count), 0) > 0;
        }
      }
    }
    ::close(server);
  });
}

}  // namespace quern
