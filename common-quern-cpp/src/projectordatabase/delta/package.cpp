/*
 * Packs a document of row changes into a ZIP archive and gets it out again. Writing encrypts the
 * document, signs the encrypted bytes and stores both as two entries. Reading takes the steps in
 * the opposite order, so the cipher runs only on bytes whose signature has been verified. The
 * initialisation vector travels as the first kDatabaseIvBytes of the encrypted entry, and the
 * signature therefore covers it too. The cipher uses the database key, the signature an Ed25519
 * key pair read from PEM files.
 */
#include "projectordatabase/delta/package.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <zip.h>

#include <cstdio>
#include <memory>
#include <sstream>
#include <string_view>

#include "projectordatabase/file/cipher.h"
#include "projectordatabase/file/fail.h"

namespace quern {
namespace {

constexpr const char* kChangesEntry = "delta.enc";
constexpr const char* kSignatureEntry = "delta.sig";
// The fixed length of an Ed25519 signature. It is the buffer's size when signing and the largest
// entry accepted when reading.
constexpr std::size_t kSignatureBytes = 64;

using Archive = std::unique_ptr<zip_t, decltype([](zip_t* archive) { zip_discard(archive); })>;
using Entry = std::unique_ptr<zip_file_t, decltype([](zip_file_t* entry) { zip_fclose(entry); })>;
using Key = std::unique_ptr<EVP_PKEY, decltype([](EVP_PKEY* key) { EVP_PKEY_free(key); })>;
using Context = std::unique_ptr<EVP_MD_CTX, decltype([](EVP_MD_CTX* context) { EVP_MD_CTX_free(context); })>;

// Null unless the file holds an Ed25519 key.
template <class ReadPem>
Key ReadKey(const std::filesystem::path& path, ReadPem read) {
  const std::unique_ptr<std::FILE, decltype(&std::fclose)> file(std::fopen(path.c_str(), "rb"), std::fclose);
  Key key(file ? read(file.get(), nullptr, nullptr, nullptr) : nullptr);
  // PEM also carries other kinds of key, such as RSA. One of those loads but is freed here,
  // because signing and verifying below pass no digest, which suits Ed25519.
  return key && EVP_PKEY_get_id(key.get()) == EVP_PKEY_ED25519 ? std::move(key) : nullptr;
}

// No digest is named, as Ed25519 does its own hashing and takes the whole message in one call.
// OpenSSL answers 1 for a match, 0 for a mismatch and possibly a negative number for an error, so
// a plain test for truth would let errors pass.
bool IsSigned(const Bytes& bytes, const Bytes& signature, EVP_PKEY* public_key) {
  const Context context(EVP_MD_CTX_new());
  return context && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, public_key) == 1 &&
         EVP_DigestVerify(context.get(), signature.data(), signature.size(), bytes.data(), bytes.size()) == 1;
}

// Empty when that fails.
Bytes Signature(const Bytes& bytes, EVP_PKEY* private_key) {
  Bytes signature(kSignatureBytes);
  // Goes in as the room in the buffer and comes out as the length written.
  std::size_t size = signature.size();
  const Context context(EVP_MD_CTX_new());
  const bool done = context &&
                    EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, private_key) == 1 &&
                    EVP_DigestSign(context.get(), signature.data(), &size, bytes.data(), bytes.size()) == 1;
  return done ? signature : Bytes();
}

// Empty when there is no such entry, or when it is larger than it may be, whatever size it announces.
Bytes ReadEntry(zip_t* archive, const char* name, std::uint64_t most_bytes) {
  zip_stat_t facts;
  // The announced size is checked before it decides how much memory is taken: with a limit of 64,
  // an entry that announces 65 bytes is refused here. An entry of 0 bytes comes back empty, which
  // callers treat like a missing one.
  if (zip_stat(archive, name, 0, &facts) != 0 || !(facts.valid & ZIP_STAT_SIZE) || facts.size > most_bytes)
    return {};
  const Entry entry(zip_fopen(archive, name, 0));
  Bytes bytes(facts.size);
  if (!entry || zip_fread(entry.get(), bytes.data(), bytes.size()) != static_cast<zip_int64_t>(bytes.size()))
    return {};
  return bytes;
}

// The archive doesn't copy the bytes: libzip reads them only in zip_close, so they must stay alive
// and unchanged until then. After a successful add the archive owns the source; after a failed one
// it is still ours to free.
bool AddEntry(zip_t* archive, const char* name, const Bytes& bytes) {
  zip_source_t* const source = zip_source_buffer(archive, bytes.data(), bytes.size(), 0);
  if (source && zip_file_add(archive, name, source, 0) >= 0) return true;
  zip_source_free(source);
  return false;
}

}  // namespace

// Versions 1.2 and 1.3 give 1.2-to-1.3.zip. The versions go in as they are, so a caller that makes
// a path of the name has to rule out slashes first.
std::string DeltaPackageName(const std::string& from_version, const std::string& to_version) {
  return from_version + "-to-" + to_version + ".zip";
}

bool ReadDeltaPackage(const std::filesystem::path& path, const std::filesystem::path& public_key,
                      const Bytes& database_key, std::string* document, std::string* message) {
  const Key key = ReadKey(public_key, PEM_read_PUBKEY);
  if (!key) return Fail(message, "no Ed25519 public key in " + public_key.string());
  const Archive archive(zip_open(path.c_str(), ZIP_RDONLY, nullptr));
  if (!archive) return Fail(message, "not a ZIP archive");
  const Bytes encrypted = ReadEntry(archive.get(), kChangesEntry, kLargestDeltaPackage);
  const Bytes signature = ReadEntry(archive.get(), kSignatureEntry, kSignatureBytes);
  if (encrypted.empty() || signature.empty())
    return Fail(message, "the archive lacks an entry of usable size");
  if (!IsSigned(encrypted, signature, key.get())) return Fail(message, "the signature is wrong");

  // The iterator below would run past the end of a shorter entry. One that holds the vector alone
  // gets through here, and fails in RunCipher for want of a last block.
  if (encrypted.size() < kDatabaseIvBytes) return Fail(message, "there is nothing to decrypt");
  const auto text_begin = encrypted.begin() + kDatabaseIvBytes;
  std::istringstream input(std::string(text_begin, encrypted.end()));
  // From here on a failure can leave part of the text in the document, so it counts only when this
  // function returns true.
  document->clear();
  const auto append = [&](std::span<const std::uint8_t> piece) {
    document->append(piece.begin(), piece.end());
    return true;
  };
  return RunCipher(CipherDirection::kDecrypt, input, database_key, Bytes(encrypted.begin(), text_begin),
                   append, message);
}

bool WriteDeltaPackage(const std::filesystem::path& path, const std::filesystem::path& private_key,
                       const Bytes& database_key, const std::string& document, std::string* message) {
  const Key key = ReadKey(private_key, PEM_read_PrivateKey);
  if (!key) return Fail(message, "no Ed25519 private key in " + private_key.string());

  // Every package has an initialisation vector of its own, as equal beginnings would show otherwise.
  Bytes encrypted(kDatabaseIvBytes);
  if (RAND_bytes(encrypted.data(), static_cast<int>(encrypted.size())) != 1)
    return Fail(message, "no random numbers");
  std::istringstream input(document);
  const auto append = [&](std::span<const std::uint8_t> piece) {
    encrypted.insert(encrypted.end(), piece.begin(), piece.end());
    return true;
  };
  // The vector is passed as a copy, because append makes the same buffer grow while the cipher
  // runs. The output lands right behind the vector, which is the layout that ReadDeltaPackage
  // takes apart.
  if (!RunCipher(CipherDirection::kEncrypt, input, database_key, Bytes(encrypted), append, message))
    return false;
  // The reader applies the same limit to the same bytes, vector included: 64 << 20 is 67,108,864.
  // A larger package could be written but not read.
  if (encrypted.size() > kLargestDeltaPackage)
    return Fail(message, "the changes are too large for a package");
  const Bytes signature = Signature(encrypted, key.get());
  if (signature.empty()) return Fail(message, "the changes cannot be signed");

  // An archive already at this path is replaced. The entries are written out by zip_close, which
  // frees the archive when it succeeds; after a failure it is still open and the deleter discards
  // it.
  Archive archive(zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr));
  const bool written = archive && AddEntry(archive.get(), kChangesEntry, encrypted) &&
                       AddEntry(archive.get(), kSignatureEntry, signature) && zip_close(archive.get()) == 0;
  if (written) archive.release();  // closed already
  return written || Fail(message, "unable to write " + path.string());
}

}  // namespace quern
