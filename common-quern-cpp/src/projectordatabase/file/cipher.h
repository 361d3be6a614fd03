// AES-256-CBC with the usual padding.
#pragma once

#include <cstdint>
#include <functional>
#include <istream>
#include <span>
#include <string>

#include "projectordatabase/file/database_key.h"

namespace quern {

enum class CipherDirection { kDecrypt = 0, kEncrypt = 1 };

// What there is to say of a failure, whatever caused it.
constexpr const char* CipherFailure(CipherDirection direction) {
  return direction == CipherDirection::kDecrypt ? "AES decryption failed" : "AES encryption failed";
}

// Hands over what comes of the input, from where it stands to its end, piece by piece. Whatever has been
// handed over counts only once this has returned true: the last piece proves the padding.
bool RunCipher(CipherDirection direction, std::istream& input, const Bytes& key, const Bytes& iv,
               const std::function<bool(std::span<const std::uint8_t>)>& take,
               std::string* message = nullptr);

}  // namespace quern
