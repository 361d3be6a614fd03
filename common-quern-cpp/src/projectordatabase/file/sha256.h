#pragma once

#include <openssl/evp.h>

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace quern {

// A digest of bytes that come one after another.
class Sha256 {
 public:
  Sha256();

  // False when the library fails; the digest is then empty.
  bool Add(std::span<const std::uint8_t> bytes);
  // Lower case. Nothing can be added afterwards.
  std::string FinishedHex();

 private:
  struct FreeContext {
    void operator()(EVP_MD_CTX* context) const { EVP_MD_CTX_free(context); }
  };
  std::unique_ptr<EVP_MD_CTX, FreeContext> context_;
  bool is_good_;
};

}  // namespace quern
