/*
 * Feeds bytes to an OpenSSL digest and keeps its first failure: setup, additions and finish share
 * one flag, so after a failed step no later one calls the library, and the text is empty.
 */
#include "projectordatabase/file/sha256.h"

#include <array>

#include "text/hex.h"

namespace quern {

Sha256::Sha256()
    : context_(EVP_MD_CTX_new()),
      is_good_(context_ && EVP_DigestInit_ex(context_.get(), EVP_sha256(), nullptr) == 1) {}

bool Sha256::Add(std::span<const std::uint8_t> bytes) {
  is_good_ = is_good_ && EVP_DigestUpdate(context_.get(), bytes.data(), bytes.size()) == 1;
  return is_good_;
}

std::string Sha256::FinishedHex() {
  std::array<std::uint8_t, 32> digest;
  is_good_ = is_good_ && EVP_DigestFinal_ex(context_.get(), digest.data(), nullptr) == 1;
  return is_good_ ? HexText(digest) : std::string();
}

}  // namespace quern
