#include <csetjmp>
#include <cstdio>

#include <jpeglib.h>

#include "image_files.h"

namespace host {
namespace {

// libjpeg reports an error through a function that may not return: it jumps back out of the library.
struct JpegErrors : jpeg_error_mgr {
  std::jmp_buf jump;
};

[[noreturn]] void JumpOut(j_common_ptr info) {
  std::longjmp(static_cast<JpegErrors*>(info->err)->jump, 1);
}

class JpegReader {
 public:
  explicit JpegReader(std::span<const std::uint8_t> file) : file_(file) {
    info_.err = jpeg_std_error(&errors_);
    errors_.error_exit = JumpOut;
    errors_.output_message = [](j_common_ptr) {};
  }
  ~JpegReader() { jpeg_destroy_decompress(&info_); }

  // The jumps cross only frames without destructors: each of these functions holds plain values alone.
  bool Start() {
    if (setjmp(errors_.jump)) return false;
    jpeg_create_decompress(&info_);
    jpeg_mem_src(&info_, file_.data(), file_.size());
    jpeg_read_header(&info_, TRUE);
    info_.out_color_space = JCS_RGB;
    return jpeg_start_decompress(&info_);
  }
  bool ReadRow(std::uint8_t* row) {
    if (setjmp(errors_.jump)) return false;
    return jpeg_read_scanlines(&info_, &row, 1) == 1;
  }
  int Width() const { return static_cast<int>(info_.output_width); }
  int Height() const { return static_cast<int>(info_.output_height); }

 private:
  std::span<const std::uint8_t> file_;
  jpeg_decompress_struct info_{};
  JpegErrors errors_;
};

}  // namespace

std::unique_ptr<Bitmap> DecodeJpeg(std::span<const std::uint8_t> file) {
  JpegReader reader(file);
  if (!reader.Start()) return nullptr;
  auto bitmap = Bitmap::Create(reader.Width(), reader.Height());
  for (int y = 0; bitmap && y < bitmap->Height(); ++y) {
    if (!reader.ReadRow(bitmap->Row(y).data())) return nullptr;
  }
  return bitmap;
}

}  // namespace host
