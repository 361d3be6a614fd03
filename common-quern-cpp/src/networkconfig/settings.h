// How the database server is reached: its address, the proxy and the certificates to trust. Preferences win
// over the deployment file of a company, which wins over environment variables; only the server's address is
// taken from the environment first.
#pragma once

#include <filesystem>
#include <string>

namespace quern {

struct NetworkSettings {
  std::string server;        // without credentials and without a "/" at the end; empty when none is set
  std::string proxy;         // empty for a direct connection; it may hold a password, so don't show it
  std::string proxy_source;  // "none" when there is none
  std::string ca_bundle;     // trusted beside the system's own certificates; may be empty
  std::string database;      // a file that the company hands out itself, used before any other; may be empty
  std::string database_key;  // a file with the key of encrypted databases; may be empty
  std::string public_key;    // a PEM file that proves who made a delta package; may be empty
  std::string deployment_file;
  bool deployment_found = false;
  std::string deployment_problem;  // for the user, when the file is there and cannot be read
};

// What the user chose in the preferences. Empty texts mean not set.
void ApplyNetworkPreferences(const std::string& proxy, const std::string& ca_bundle);

// Reads the deployment file anew. Any thread may call.
NetworkSettings CurrentNetworkSettings();

// For messages.
std::string WithoutCredentials(std::string proxy);

// As LoadDatabaseKeyFile, with the file that the deployment file names.
bool LoadDatabaseKey();

}  // namespace quern
