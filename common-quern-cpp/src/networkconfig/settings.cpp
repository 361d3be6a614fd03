/*
 * Merges what the user chose, a JSON deployment file and environment variables into one
 * NetworkSettings. ApplyNetworkPreferences stores the user's part in a shared object behind a
 * mutex, and CurrentNetworkSettings copies it out under the same mutex before it touches a file.
 * Each call then builds a fresh Deployment, so an edited file counts from the next call on. The
 * sources of a setting are listed in order of precedence and the first text that isn't empty wins,
 * so an empty value counts as not set.
 */
#include "networkconfig/settings.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <initializer_list>
#include <iterator>
#include <mutex>
#include <nlohmann/json.hpp>
#include <system_error>
#include <utility>

#include "projectordatabase/file/database_key.h"
#include "text/utf8.h"

namespace quern {
namespace {

constexpr const char* kDeploymentFile = "/Library/Application Support/Halvo/halvo.json";

struct Preferences {
  std::mutex mutex;
  std::string proxy;
  std::string ca_bundle;
};

// Never destroyed: the update check runs on a detached thread.
Preferences& SharedPreferences() {
  static Preferences& preferences = *new Preferences;
  return preferences;
}

std::string Environment(const char* name) {
  const char* const value = std::getenv(name);
  return value ? value : "";
}

// Where a setting came from, and its value.
struct Choice {
  // Stays empty where the caller uses only the value.
  std::string source;
  std::string value;
};

Choice FirstSet(std::initializer_list<Choice> choices) {
  for (const Choice& choice : choices) {
    if (!choice.value.empty()) return choice;
  }
  return {"none", ""};
}

// The source is the variable's own name, so that a user can be told which variable set the proxy.
Choice FirstVariable(std::initializer_list<const char*> names) {
  for (const char* name : names) {
    if (std::string value = Environment(name); !value.empty()) return {name, std::move(value)};
  }
  return {"none", ""};
}

// A missing file leaves the document null, which is no problem to report. A file that is there but
// holds no JSON object sets the problem text; in both cases every lookup gives an empty text.
class Deployment {
 public:
  explicit Deployment(std::filesystem::path path) : path_(std::move(path)) {
    std::error_code error;
    if (!std::filesystem::exists(path_, error)) return;
    std::ifstream file(path_, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    std::string place;
    try {
      document_ = nlohmann::json::parse(text);
    } catch (const nlohmann::json::parse_error& fault) {
      // The library's own sentence quotes the text, which may hold the proxy's password.
      const std::size_t before = std::min(std::max<std::size_t>(fault.byte, 1) - 1, text.size());
      const auto end = text.begin() + static_cast<std::ptrdiff_t>(before);
      place = ", line " + std::to_string(1 + std::count(text.begin(), end, '\n'));
    } catch (const nlohmann::json::exception&) {
      // A number that is too large.
    }
    if (!Found()) problem_ = "The deployment file " + path_.string() + " is not valid JSON" + place + ".";
  }

  bool Found() const { return document_.is_object(); }
  const std::string& Problem() const { return problem_; }

  std::string Text(const char* key) const {
    const auto value = document_.find(key);
    return Found() && value != document_.end() && value->is_string() ? value->get<std::string>() : "";
  }

  // A file may be named relative to the deployment file.
  std::string File(const char* key) const {
    const std::string name = Text(key);
    // An absolute name replaces the folder, as the path operator does by itself.
    return name.empty() ? name : (path_.parent_path() / name).string();
  }

 private:
  std::filesystem::path path_;
  nlohmann::json document_;
  std::string problem_;
};

// A "://" further on may belong to a password.
std::size_t AfterScheme(std::string_view address) {
  const std::size_t scheme = address.find("://");
  return scheme == std::string_view::npos || scheme != address.find(':') ? 0 : scheme + 3;
}

std::string_view HostOf(std::string_view server) {
  server.remove_prefix(AfterScheme(server));
  return server.substr(0, server.find_first_of(":/?#"));
}

// Whether a list such as "localhost, .example.org" holds the host, or a domain that it belongs to.
bool IsListed(std::string_view host, std::string_view list) {
  while (!list.empty()) {
    std::string_view entry = Trimmed(list.substr(0, list.find(',')));
    // Drops the entry and its comma. Without a comma, find gives npos and the minimum makes this
    // the whole rest, which ends the loop.
    list.remove_prefix(std::min(list.find(','), list.size() - 1) + 1);
    if (entry == "*") return true;
    if (entry.starts_with('.')) entry.remove_prefix(1);
    // The character before the match must be a dot: "example.org" covers "db.example.org" but not
    // "myexample.org".
    if (!entry.empty() && host.ends_with(entry) &&
        (host.size() == entry.size() || host[host.size() - entry.size() - 1] == '.')) {
      return true;
    }
  }
  return false;
}

std::string ServerAddress(std::string address) {
  const std::size_t host = AfterScheme(address);
  const std::size_t end = std::min(address.find_first_of("/?#", host), address.size());
  const std::size_t at = address.rfind('@', end);
  if (at != std::string::npos && at >= host) address.erase(host, at + 1 - host);
  while (address.ends_with('/')) address.pop_back();
  return address;
}

}  // namespace

void ApplyNetworkPreferences(const std::string& proxy, const std::string& ca_bundle) {
  Preferences& preferences = SharedPreferences();
  const std::scoped_lock lock(preferences.mutex);
  preferences.proxy = std::string(Trimmed(proxy));
  preferences.ca_bundle = ca_bundle;
}

NetworkSettings CurrentNetworkSettings() {
  std::string preferred_proxy, preferred_ca;
  {
    Preferences& preferences = SharedPreferences();
    const std::scoped_lock lock(preferences.mutex);
    preferred_proxy = preferences.proxy;
    preferred_ca = preferences.ca_bundle;
  }
  const std::string file = FirstSet({{"", Environment("HALVO_CONFIG")}, {"", kDeploymentFile}}).value;
  const Deployment deployment(file);

  NetworkSettings settings;
  settings.deployment_file = file;
  settings.deployment_found = deployment.Found();
  settings.deployment_problem = deployment.Problem();
  settings.server =
      ServerAddress(FirstSet({{"", Environment("HALVO_SERVER")}, {"", deployment.Text("server")}}).value);
  settings.database = deployment.File("database");
  settings.database_key = deployment.File("database_key");
  settings.public_key = deployment.File("public_key");

  Choice proxy = FirstSet({{"preferences", preferred_proxy}, {"deployment file", deployment.Text("proxy")}});
  if (proxy.value.empty()) {
    // An address without a scheme, or none at all, counts as encrypted.
    const bool encrypted = !settings.server.starts_with("http://");
    proxy = encrypted ? FirstVariable({"HTTPS_PROXY", "https_proxy", "ALL_PROXY", "all_proxy"})
                      : FirstVariable({"HTTP_PROXY", "http_proxy", "ALL_PROXY", "all_proxy"});
    // The exception list is asked only for a proxy from the environment; one from the preferences
    // or the deployment file stays whatever the list says.
    if (IsListed(HostOf(settings.server), FirstVariable({"NO_PROXY", "no_proxy"}).value))
      proxy = {"none", ""};
  }
  settings.proxy = proxy.value;
  settings.proxy_source = proxy.source;

  settings.ca_bundle = FirstSet({{"", preferred_ca},
                                 {"", deployment.File("ca_bundle")},
                                 {"", FirstVariable({"HALVO_CA_BUNDLE", "SSL_CERT_FILE"}).value}})
                           .value;
  return settings;
}

std::string WithoutCredentials(std::string proxy) {
  // Everything up to the last "@" goes, since a password may hold any character.
  const std::size_t at = proxy.rfind('@');
  if (at == std::string::npos) return proxy;
  const std::size_t scheme = AfterScheme(proxy);
  const std::size_t begin = scheme <= at ? scheme : 0;
  return proxy.erase(begin, at + 1 - begin);
}

bool LoadDatabaseKey() {
  return LoadDatabaseKeyFile(CurrentNetworkSettings().database_key);
}

}  // namespace quern
