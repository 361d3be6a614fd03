/*
 * Recognises a packed image by its first four bytes and inflates what follows the header. Version
 * and announced size are checked before the buffer is allocated, so a damaged header can't ask for
 * more than the limit.
 */
#include "projectordatabase/file/packed_database.h"

#include <zlib.h>

#include <algorithm>
#include <string_view>
#include <utility>

#include "projectordatabase/file/fail.h"

namespace quern {
namespace {

constexpr std::string_view kMagic = "HVPZ";
constexpr std::uint8_t kVersion = 1;
constexpr std::size_t kVersionOffset = 4;
constexpr std::size_t kSizeOffset = 8;
constexpr std::size_t kHeaderBytes = 16;
constexpr std::uint64_t kLargestImage = 512 << 20;

std::string InflateErrorText(int status) {
  switch (status) {
    case Z_BUF_ERROR:
      return "buf error";
    case Z_DATA_ERROR:
      return "data error";
    case Z_MEM_ERROR:
      return "out of memory";
    case Z_NEED_DICT:
      return "need dictionary";
    case Z_VERSION_ERROR:
      return "version error";
    default:
      return "stream error";
  }
}

}  // namespace

// The length is tested first, so a true result also means that every header byte can be read by
// index.
bool IsPackedDatabase(const Bytes& image) {
  return image.size() >= kHeaderBytes && std::equal(kMagic.begin(), kMagic.end(), image.begin());
}

bool UnpackDatabaseContainer(const Bytes& container, Bytes* output, std::string* message) {
  if (!output) return Fail(message, "no output buffer");
  if (!IsPackedDatabase(container)) return Fail(message, "not a packed database");
  if (const std::uint8_t version = container[kVersionOffset]; version != kVersion) {
    return Fail(message, "unsupported container version " + std::to_string(version) +
                             " (this build reads version " + std::to_string(kVersion) + ")");
  }
  std::uint64_t size = 0;
  // Little-endian: the loop runs from byte 15 down to byte 8. If byte 9 is 0x10 and the others are
  // 0, the size is 0x10 << 8 = 4096.
  for (std::size_t i = kHeaderBytes; i-- > kSizeOffset;) size = size << 8 | container[i];
  const std::string announced = "container announces " + std::to_string(size) + " bytes";
  if (size > kLargestImage) return Fail(message, announced + ", beyond the accepted maximum");

  Bytes image(size);
  std::uint8_t nothing = 0;  // zlib wants a place to write to, even for no bytes
  // Goes in as the room in the buffer and comes out as the bytes written. A stream that ends early
  // still gives Z_OK, and only the comparison further down catches it.
  uLongf produced = size;
  const int status = uncompress(size ? image.data() : &nothing, &produced, container.data() + kHeaderBytes,
                                container.size() - kHeaderBytes);
  if (status != Z_OK) {
    return Fail(message, "cannot inflate the database container: " + InflateErrorText(status));
  }
  if (produced != size) return Fail(message, announced + " but inflated to " + std::to_string(produced));
  *output = std::move(image);
  return true;
}

}  // namespace quern
