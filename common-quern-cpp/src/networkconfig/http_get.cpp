/*
 * Fetches one document with libcurl into a stream and reports the end as a stage with a detail.
 * HttpGet turns down unusable settings before it connects, then SetOptions sets the proxy, the
 * certificates and the limits for a stalled connection. During the transfer curl hands each piece
 * to Receive, which counts and writes it through the Receiver. Afterwards curl's code and the
 * statuses of server and proxy decide the stage, for which Message has a sentence.
 */
#include "networkconfig/http_get.h"

#include <curl/curl.h>
#include <openssl/ssl.h>
#include <signal.h>

#include <array>
#include <cerrno>
#include <memory>
#include <system_error>

namespace quern {
namespace {

constexpr long kConnectSeconds = 15;
constexpr long kStalledSeconds = 30;
// A transfer slower than this for kStalledSeconds on end is given up.
constexpr long kStalledBytesPerSecond = 1000;
// A whole document may take as long as it needs at this speed.
constexpr std::uint64_t kSlowestBytesPerSecond = 32 << 10;
constexpr std::uint64_t kLeastSeconds = 60;

// Writing to a connection that the other end has closed would end the whole process.
class PipeSignalBlock {
 public:
  PipeSignalBlock() {
    sigemptyset(&pipe_);
    sigaddset(&pipe_, SIGPIPE);
    // Noted before the signal is blocked, so that one which was already waiting is left for
    // whoever it was meant for.
    was_pending_ = IsPending();
    pthread_sigmask(SIG_BLOCK, &pipe_, &before_);
  }
  ~PipeSignalBlock() {
    int signal = 0;
    // A signal raised during the transfer is still waiting. It must be taken away before the old
    // mask returns, or it would be delivered at that moment. As it is known to be there, sigwait
    // does not hang.
    if (!was_pending_ && IsPending()) sigwait(&pipe_, &signal);
    // Puts the former mask back instead of unblocking, so a caller that had blocked the signal
    // keeps it so. The mask belongs to the thread, hence the object must end on the thread that
    // made it.
    pthread_sigmask(SIG_SETMASK, &before_, nullptr);
  }
  PipeSignalBlock(const PipeSignalBlock&) = delete;
  PipeSignalBlock& operator=(const PipeSignalBlock&) = delete;

 private:
  static bool IsPending() {
    sigset_t pending;
    return sigpending(&pending) == 0 && sigismember(&pending, SIGPIPE) == 1;
  }

  sigset_t pipe_;
  sigset_t before_;
  bool was_pending_ = false;
};

// Holds references to the arguments of HttpGet and so lives no longer than that call.
struct Receiver {
  std::ostream& output;
  std::uint64_t most_bytes;
  const std::function<void(std::uint64_t)>& tell_received;
  std::uint64_t received = 0;
  int disk_error = 0;
};

// By curl's convention the unnamed size is 1, so the last number is the count of bytes. An answer
// other than that count makes curl stop with CURLE_WRITE_ERROR.
std::size_t Receive(char* data, std::size_t, std::size_t size, void* target) {
  Receiver& receiver = *static_cast<Receiver*>(target);
  if (receiver.received > receiver.most_bytes) return 0;
  receiver.received += size;
  if (!receiver.output.write(data, static_cast<std::streamsize>(size))) {
    // Kept at once, before another call can change errno; HttpGet makes the detail of the "disk"
    // stage from it.
    receiver.disk_error = errno;
    return 0;
  }
  if (receiver.tell_received) receiver.tell_received(receiver.received);
  return size;
}

// The system's certificates, as far as it has any, and the company's own.
CURLcode ChooseTrust(CURL*, void* tls_context, void* settings) {
  // The store still belongs to the context and is not freed here.
  X509_STORE* const store = SSL_CTX_get_cert_store(static_cast<SSL_CTX*>(tls_context));
  const std::string& ca_bundle = static_cast<const NetworkSettings*>(settings)->ca_bundle;
  X509_STORE_set_default_paths(store);
  if (ca_bundle.empty() || X509_STORE_load_file(store, ca_bundle.c_str())) return CURLE_OK;
  // Ends the transfer before a connection is made in trust; StageOf files this code under
  // "config".
  return CURLE_SSL_CACERT_BADFILE;
}

// Whether TLS proves the origin, or the server is this machine.
bool IsTrustworthy(const std::string& address) {
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
  // Without a flag for guessing, curl refuses an address that has no scheme, and so does this
  // function.
  if (!url || curl_url_set(url.get(), CURLUPART_URL, address.c_str(), 0) != CURLUE_OK) return false;
  const auto part = [&](CURLUPart which) {
    char* text = nullptr;
    curl_url_get(url.get(), which, &text, 0);
    // A part that is absent leaves the pointer null and becomes an empty text. The copy is made
    // before curl's own memory is freed.
    const std::string copy = text ? text : "";
    curl_free(text);
    return copy;
  };
  const std::string host = part(CURLUPART_HOST);
  const std::string scheme = part(CURLUPART_SCHEME);
  // The whole host is compared, so a longer name that merely begins with "localhost" does not
  // pass.
  return scheme == "https" ||
         (scheme == "http" && (host == "localhost" || host == "127.0.0.1" || host == "[::1]"));
}

const char* StageOf(CURLcode code, long proxy_status, bool has_proxy) {
  // Asked first: a proxy that answers 407 is the cause, whatever code curl gives for it.
  if (proxy_status >= 300) return "proxy";
  switch (code) {
    case CURLE_UNSUPPORTED_PROTOCOL:
    case CURLE_URL_MALFORMAT:
    case CURLE_SSL_CACERT_BADFILE:
      return "config";
    case CURLE_COULDNT_RESOLVE_PROXY:
    case CURLE_PROXY:
      return "proxy";
    case CURLE_COULDNT_RESOLVE_HOST:
      return "dns";
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_PEER_FAILED_VERIFICATION:
      return "tls";
    case CURLE_COULDNT_CONNECT:
      // With a proxy, the connection that failed was the one to the proxy.
      return has_proxy ? "proxy" : "connect";
    default:
      return "connect";
  }
}

void SetOptions(CURL* request, const std::string& address, const NetworkSettings& settings) {
  curl_easy_setopt(request, CURLOPT_URL, address.c_str());
  // Keeps curl from using signals for its timeouts, which would not do in a program with several
  // threads.
  curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(request, CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
  curl_easy_setopt(request, CURLOPT_LOW_SPEED_LIMIT, kStalledBytesPerSecond);
  curl_easy_setopt(request, CURLOPT_LOW_SPEED_TIME, kStalledSeconds);
  // Both are always set, or curl would read the environment itself.
  curl_easy_setopt(request, CURLOPT_PROXY, settings.proxy.c_str());
  curl_easy_setopt(request, CURLOPT_NOPROXY, "");
  curl_easy_setopt(request, CURLOPT_PROXYAUTH, CURLAUTH_BASIC | CURLAUTH_DIGEST);
  // Left to itself, curl refuses to connect where the system has no certificates.
  curl_easy_setopt(request, CURLOPT_CAINFO, nullptr);
  curl_easy_setopt(request, CURLOPT_CAPATH, nullptr);
  curl_easy_setopt(request, CURLOPT_SSL_CTX_FUNCTION, ChooseTrust);
  // Only the pointer is kept, so the settings must live until the transfer ends.
  curl_easy_setopt(request, CURLOPT_SSL_CTX_DATA, &settings);
}

}  // namespace

std::string HttpResult::Message() const {
  const struct {
    std::string_view stage;
    const char* message;
  } messages[] = {{"ok", "The database server can be reached."},
                  {"config", "The network settings cannot be used."},
                  {"dns", "The name of the database server cannot be found."},
                  {"proxy", "The proxy cannot be reached or refuses the connection."},
                  {"tls", "No trusted connection to the database server can be made."},
                  {"connect", "The database server cannot be reached, or the connection was cut."},
                  {"http", "The database server answers with an error."},
                  {"disk", "The download cannot be written to the disk."}};
  for (const auto& m : messages) {
    if (m.stage == stage) return m.message;
  }
  return "";
}

HttpResult HttpGet(const std::string& address, const NetworkSettings& settings, std::uint64_t most_bytes,
                   std::ostream& output, const std::function<void(std::uint64_t)>& tell_received) {
  // A static, so that the library is started once, even when several threads come here first
  // together.
  static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
  const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> request(curl_easy_init(), curl_easy_cleanup);
  if (ready != CURLE_OK || !request) return {"config", "The network library cannot be started."};
  // Comes before the test for a missing server, so that a faulty deployment is named as the cause
  // and not its result.
  if (!settings.deployment_problem.empty()) return {"config", settings.deployment_problem};
  if (settings.server.empty()) return {"config", "No database server has been set."};
  if (!IsTrustworthy(address)) return {"config", "The address of the server must begin with https://."};

  Receiver receiver{output, most_bytes, tell_received};
  std::array<char, CURL_ERROR_SIZE> reason{};
  SetOptions(request.get(), address, settings);
  // The limit grows with the size allowed: 64 KiB give 60 + 2 = 62 seconds, 1 GiB gives 60 +
  // 32,768.
  curl_easy_setopt(request.get(), CURLOPT_TIMEOUT,
                   static_cast<long>(kLeastSeconds + most_bytes / kSlowestBytesPerSecond));
  curl_easy_setopt(request.get(), CURLOPT_WRITEFUNCTION, Receive);
  curl_easy_setopt(request.get(), CURLOPT_WRITEDATA, &receiver);
  curl_easy_setopt(request.get(), CURLOPT_ERRORBUFFER, reason.data());
  const PipeSignalBlock block;
  const CURLcode code = curl_easy_perform(request.get());

  long status = 0, proxy_status = 0;
  curl_easy_getinfo(request.get(), CURLINFO_RESPONSE_CODE, &status);
  // Stays 0 when no proxy has answered a CONNECT, so the tests for 300 and above do not apply
  // then.
  curl_easy_getinfo(request.get(), CURLINFO_HTTP_CONNECTCODE, &proxy_status);
  if (code == CURLE_OK || receiver.received > most_bytes) {
    if (status == 200) return {"ok", ""};
    return {"http", "HTTP status " + std::to_string(status)};
  }
  if (code == CURLE_WRITE_ERROR) return {"disk", std::generic_category().message(receiver.disk_error)};
  const std::string stage = StageOf(code, proxy_status, !settings.proxy.empty());
  if (proxy_status >= 300) return {stage, "HTTP status " + std::to_string(proxy_status)};
  // The library's own sentence may quote the proxy with its password; only that about certificates cannot.
  return {stage, stage == "tls" && reason[0] ? reason.data() : curl_easy_strerror(code)};
}

std::string EscapedForAddress(const std::string& text) {
  // Letters, digits and - . _ ~ stay, the rest becomes % codes: "a b/c" turns into "a%20b%2Fc".
  const std::unique_ptr<char, decltype(&curl_free)> escaped(
      curl_easy_escape(nullptr, text.data(), static_cast<int>(text.size())), curl_free);
  // Curl returns null when it fails, which becomes an empty text.
  return escaped ? escaped.get() : "";
}

}  // namespace quern
