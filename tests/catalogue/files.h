// Files for tests of the catalogue: a folder that goes away again, and databases in each of their forms.
#pragma once

#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <zlib.h>

#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "paths.h"
#include "projectordatabase/database_key.h"

namespace quern {

inline const std::filesystem::path kSampleDatabase =
    HALVO_SOURCE_DIR "/common-quern-cpp/data/db/projectors.db";

class TemporaryFolder {
 public:
  TemporaryFolder() {
    // mkdtemp replaces the six X in this buffer, so it needs a string of its own that can be
    // written to.
    std::string name = (std::filesystem::temp_directory_path() / "halvo-XXXXXX").string();
    path = ::mkdtemp(name.data());
  }
  ~TemporaryFolder() {
    std::error_code error;
    // The overload with an error code keeps a failed removal from throwing out of the destructor.
    std::filesystem::remove_all(path, error);
  }
  // A copy would remove the folder while the original still uses it.
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;

  std::filesystem::path operator/(const std::string& name) const { return path / name; }

  std::filesystem::path path;
};

inline Bytes ReadBytes(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

inline std::string ReadText(const std::filesystem::path& path) {
  const Bytes bytes = ReadBytes(path);
  return {bytes.begin(), bytes.end()};
}

template <class Characters>
void WriteFile(const std::filesystem::path& path, const Characters& content) {
  // Replaces earlier content. The temporary stream closes at the end of the statement, so the file
  // can be read right afterwards.
  std::ofstream(path, std::ios::binary)
      .write(reinterpret_cast<const char*>(std::data(content)),
             static_cast<std::streamsize>(std::size(content)));
}

inline const Bytes kTestKey(kDatabaseKeyBytes, 0x5A);
inline const Bytes kTestIv(kDatabaseIvBytes, 0xC3);

inline Bytes Encrypted(const Bytes& plain, const Bytes& key = kTestKey) {
  // Leaves room for the padding of 1 to 16 bytes: 4096 bytes become 4112, and none become 16.
  Bytes result(plain.size() + 32);
  int count = 0, rest = 0;
  EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
  EVP_EncryptInit_ex(context, EVP_aes_256_cbc(), nullptr, key.data(), kTestIv.data());
  EVP_EncryptUpdate(context, result.data(), &count, plain.data(), static_cast<int>(plain.size()));
  // Adds the last, padded block behind the bytes written so far.
  EVP_EncryptFinal_ex(context, result.data() + count, &rest);
  EVP_CIPHER_CTX_free(context);
  result.resize(static_cast<std::size_t>(count + rest));
  return result;
}

inline Bytes Packed(const Bytes& plain) {
  Bytes result(16 + compressBound(plain.size()));
  // Goes in as the space behind the 16-byte header and comes back as the length used, to which the
  // result is then cut.
  uLongf size = result.size() - 16;
  compress(result.data() + 16, &size, plain.data(), plain.size());
  result.resize(16 + size);
  // Four letters and the version byte. Bytes 5 to 7 stay 0.
  const std::string magic("HVPZ\x01", 5);
  std::copy(magic.begin(), magic.end(), result.begin());
  // Stores the unpacked size with the lowest byte first: 1000 becomes E8 03 and six zeros.
  for (int i = 0; i < 8; ++i)
    result[8 + static_cast<std::size_t>(i)] = static_cast<std::uint8_t>(plain.size() >> 8 * i);
  return result;
}

}  // namespace quern
