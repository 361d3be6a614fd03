// The one place that talks to the network.
#pragma once

#include <cstdint>
#include <functional>
#include <ostream>
#include <string>

#include "networkconfig/settings.h"

namespace quern {

struct HttpResult {
  // Where the request ended: "config", "dns", "proxy", "tls", "connect", "http", "disk" or "ok".
  std::string stage;
  std::string detail;  // never holds credentials

  bool IsOk() const { return stage == "ok"; }
  // For the user.
  std::string Message() const;
};

// Fetches a document of at most so many bytes; a longer one is broken off, without an error, a little after
// that. So is one that comes too slowly, with an error. Addresses must be https, except on this machine, as
// nothing else proves where a document comes from. Tells after each piece how many bytes have come.
HttpResult HttpGet(const std::string& address, const NetworkSettings& settings, std::uint64_t most_bytes,
                   std::ostream& output, const std::function<void(std::uint64_t)>& tell_received = {});

// A text as a part of an address.
std::string EscapedForAddress(const std::string& text);

}  // namespace quern
