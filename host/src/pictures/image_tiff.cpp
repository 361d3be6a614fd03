/*
 * Reads and writes TIFF pictures through libtiff, with a byte vector in place of a file on disk.
 * Open hands libtiff the callbacks that read, write and seek in a MemoryFile. DecodeTiff copies
 * plain 8-bit RGB or RGBA rows as they are and leaves other layouts to libtiff's RGBA conversion;
 * EncodeTiff writes LZW rows and then gives the vector away. The MemoryFile has to stay in place
 * and outlive the handle, because closing can still call back into it.
 */
#include <tiffio.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "image_files.h"

namespace host {
namespace {

// A TIFF file in memory, as libtiff wants to see one.
struct MemoryFile {
  std::vector<std::uint8_t> bytes;
  std::uint64_t position = 0;
};

MemoryFile& FileOf(thandle_t handle) {
  return *static_cast<MemoryFile*>(handle);
}

tmsize_t Read(thandle_t handle, void* to, tmsize_t size) {
  MemoryFile& file = FileOf(handle);
  if (file.position >= file.bytes.size()) return 0;
  const std::size_t count = std::min<std::size_t>(size, file.bytes.size() - file.position);
  std::memcpy(to, &file.bytes[file.position], count);
  file.position += count;
  return static_cast<tmsize_t>(count);
}

tmsize_t Write(thandle_t handle, void* from, tmsize_t size) {
  MemoryFile& file = FileOf(handle);
  // Grows the file only when the write ends past it, because libtiff also goes back to patch
  // earlier bytes. With 100 bytes, 20 written at position 90 make it 110, while 4 at position 4
  // leave it at 100.
  file.bytes.resize(std::max<std::size_t>(file.bytes.size(), file.position + size));
  std::memcpy(&file.bytes[file.position], from, size);
  file.position += size;
  return size;
}

toff_t Seek(thandle_t handle, toff_t offset, int whence) {
  MemoryFile& file = FileOf(handle);
  // The position may land past the end: Read then gives 0 bytes, and Write fills the gap with
  // zeros.
  const std::uint64_t base = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? file.position : file.bytes.size();
  return file.position = base + offset;
}

toff_t Size(thandle_t handle) {
  return FileOf(handle).bytes.size();
}
int Close(thandle_t) {
  return 0;
}

struct TiffCloser {
  void operator()(TIFF* tiff) const { TIFFClose(tiff); }
};
using Tiff = std::unique_ptr<TIFF, TiffCloser>;

Tiff Open(MemoryFile& file, const char* mode) {
  // The handlers are global to libtiff, so they are switched off once, at the first call.
  [[maybe_unused]] static const auto quiet =
      std::pair(TIFFSetErrorHandler(nullptr), TIFFSetWarningHandler(nullptr));
  return Tiff(TIFFClientOpen("picture", mode, &file, Read, Write, Seek, Close, Size, nullptr, nullptr));
}

// 8-bit RGB or RGBA in plain rows, as `EncodeTiff` writes it: the one kind that libtiff's own conversion
// would not give back unchanged, since that multiplies alpha into the colours.
bool HasPlainRows(TIFF* tiff) {
  std::uint16_t bits = 0, channels = 0, planes = 0, colours = 0;
  TIFFGetFieldDefaulted(tiff, TIFFTAG_BITSPERSAMPLE, &bits);
  TIFFGetFieldDefaulted(tiff, TIFFTAG_SAMPLESPERPIXEL, &channels);
  TIFFGetFieldDefaulted(tiff, TIFFTAG_PLANARCONFIG, &planes);
  // Without the tag this stays 0, which is not PHOTOMETRIC_RGB, so the file goes through
  // ReadConverted.
  TIFFGetField(tiff, TIFFTAG_PHOTOMETRIC, &colours);
  return bits == 8 && (channels == 3 || channels == 4) && planes == PLANARCONFIG_CONTIG &&
         colours == PHOTOMETRIC_RGB && !TIFFIsTiled(tiff);
}

bool ReadPlainRows(TIFF* tiff, Bitmap& bitmap) {
  // Holds only after HasPlainRows: with 8-bit samples side by side, 10 pixels take 30 or 40 bytes,
  // which gives 3 or 4 channels.
  const int channels = static_cast<int>(TIFFScanlineSize(tiff) / bitmap.Width());
  if (channels == 4 && !bitmap.AddAlpha()) return false;
  std::vector<std::uint8_t> row(TIFFScanlineSize(tiff));
  for (int y = 0; y < bitmap.Height(); ++y) {
    if (TIFFReadScanline(tiff, row.data(), y) < 0) return false;
    ReadPixels(bitmap, y, row.data(), channels);
  }
  return true;
}

bool ReadConverted(TIFF* tiff, Bitmap& bitmap) {
  const std::size_t width = bitmap.Width();
  std::vector<std::uint32_t> pixels(width * bitmap.Height());
  if (!TIFFReadRGBAImageOriented(tiff, bitmap.Width(), bitmap.Height(), pixels.data(), ORIENTATION_TOPLEFT,
                                 1)) {
    return false;
  }
  for (int y = 0; y < bitmap.Height(); ++y) {
    for (int x = 0; x < bitmap.Width(); ++x) {
      // libtiff packs red into the lowest byte: 0xFF332211 gives red 0x11, green 0x22 and blue
      // 0x33. The alpha in the top byte is not carried over.
      const std::uint32_t pixel = pixels[y * width + x];
      bitmap.SetPixel(x, y,
                      {static_cast<std::uint8_t>(TIFFGetR(pixel)), static_cast<std::uint8_t>(TIFFGetG(pixel)),
                       static_cast<std::uint8_t>(TIFFGetB(pixel))});
    }
  }
  return true;
}

}  // namespace

std::unique_ptr<Bitmap> DecodeTiff(std::span<const std::uint8_t> bytes) {
  MemoryFile file{{bytes.begin(), bytes.end()}};
  const Tiff tiff = Open(file, "rm");
  if (!tiff) return nullptr;
  std::uint32_t width = 0, height = 0;
  TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width);
  TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height);
  auto bitmap = Bitmap::Create(static_cast<int>(width), static_cast<int>(height));
  if (!bitmap) return nullptr;
  const bool read =
      HasPlainRows(tiff.get()) ? ReadPlainRows(tiff.get(), *bitmap) : ReadConverted(tiff.get(), *bitmap);
  return read ? std::move(bitmap) : nullptr;
}

std::vector<std::uint8_t> EncodeTiff(const Bitmap& bitmap) {
  MemoryFile file;
  Tiff tiff = Open(file, "wm");
  if (!tiff) return {};
  const int channels = ChannelsOf(bitmap);
  TIFFSetField(tiff.get(), TIFFTAG_IMAGEWIDTH, bitmap.Width());
  TIFFSetField(tiff.get(), TIFFTAG_IMAGELENGTH, bitmap.Height());
  TIFFSetField(tiff.get(), TIFFTAG_BITSPERSAMPLE, 8);
  TIFFSetField(tiff.get(), TIFFTAG_SAMPLESPERPIXEL, channels);
  TIFFSetField(tiff.get(), TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
  TIFFSetField(tiff.get(), TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
  TIFFSetField(tiff.get(), TIFFTAG_COMPRESSION, COMPRESSION_LZW);
  // The strip size is derived from the size of a row, so width, bits and channels must be set
  // before.
  TIFFSetField(tiff.get(), TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(tiff.get(), 0));
  if (channels == 4) {
    // Marks the fourth channel as alpha that is not multiplied into the colours.
    const std::uint16_t straight = EXTRASAMPLE_UNASSALPHA;
    TIFFSetField(tiff.get(), TIFFTAG_EXTRASAMPLES, 1, &straight);
  }
  std::vector<std::uint8_t> row(static_cast<std::size_t>(channels) * bitmap.Width());
  for (int y = 0; y < bitmap.Height(); ++y) {
    WritePixels(bitmap, y, row.data());
    if (TIFFWriteScanline(tiff.get(), row.data(), y) < 0) return {};
  }
  // TIFFClose returns nothing, so a failed write has to be caught here.
  if (!TIFFFlush(tiff.get())) return {};
  // Closes before the bytes are moved out, as libtiff may still write to them while closing.
  tiff.reset();
  return std::move(file.bytes);
}

}  // namespace host
