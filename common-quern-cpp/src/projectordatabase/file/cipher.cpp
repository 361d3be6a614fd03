/*
 * Runs a stream through OpenSSL's cipher in either direction and passes the output on as it comes,
 * so that neither side has to be in memory as a whole.
 */
#include "projectordatabase/file/cipher.h"

#include <openssl/evp.h>

#include <array>
#include <memory>

#include "projectordatabase/file/fail.h"
#include "projectordatabase/file/file_chunks.h"

namespace quern {

bool RunCipher(CipherDirection direction, std::istream& input, const Bytes& key, const Bytes& iv,
               const std::function<bool(std::span<const std::uint8_t>)>& take, std::string* message) {
  if (!IsDatabaseKeyUsable(key, iv)) return Fail(message, kWrongKeyLength);
  const auto free_context = [](EVP_CIPHER_CTX* context) { EVP_CIPHER_CTX_free(context); };
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(free_context)> context(EVP_CIPHER_CTX_new(), free_context);
  if (!context) return Fail(message, "unable to create OpenSSL cipher context");

  Bytes result;
  int count = 0;
  const auto update = [&](std::span<const std::uint8_t> chunk) {
    // Bytes held back from the last chunk can come out with this one: 15 waiting and 17 new ones
    // make 32, more than came in. One block of extra room covers that.
    result.resize(chunk.size() + EVP_MAX_BLOCK_LENGTH);
    return EVP_CipherUpdate(context.get(), result.data(), &count, chunk.data(),
                            static_cast<int>(chunk.size())) &&
           take(std::span(result.data(), static_cast<std::size_t>(count)));
  };
  std::array<std::uint8_t, EVP_MAX_BLOCK_LENGTH> last;
  // OpenSSL takes 1 for encrypting and 0 for decrypting, which are the enum's values. The final
  // call gives the padded last block or, when decrypting, checks and strips the padding.
  const bool done = EVP_CipherInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, key.data(), iv.data(),
                                      static_cast<int>(direction)) &&
                    ReadInChunks(input, update) && EVP_CipherFinal_ex(context.get(), last.data(), &count) &&
                    take(std::span(last.data(), static_cast<std::size_t>(count)));
  return done || Fail(message, CipherFailure(direction));
}

}  // namespace quern
