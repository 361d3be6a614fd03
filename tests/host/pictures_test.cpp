/*
 * Checks bitmaps in memory and in files, shapes and text on a canvas, and the shader that samples
 * a picture. Files go to a RAM disk, which each test that needs one makes for itself and holds
 * while it uses locations on it. Pictures are compared exactly where the format keeps every value,
 * and by counted or averaged pixels where edges or filtering make them approximate.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <numbers>

#include <jpeglib.h>

#include "host/bitmap.h"
#include "host/canvas.h"
#include "host/font.h"
#include "host/ids.h"
#include "host/material.h"
#include "host/plugin.h"

namespace host {
namespace {

std::unique_ptr<Bitmap> MakeSample(bool alpha) {
  auto bitmap = Bitmap::Create(5, 3);
  if (alpha) bitmap->AddAlpha();
  for (int y = 0; y < 3; ++y) {
    for (int x = 0; x < 5; ++x) {
      // The largest values, 50 * 4 = 200, 100 * 2 = 200 and 60 * 4 + 2 = 242, fit in a byte. Each
      // pixel gets its own colour, so swapped rows or columns would show.
      bitmap->SetPixel(x, y, {static_cast<std::uint8_t>(50 * x), static_cast<std::uint8_t>(100 * y), 7});
      bitmap->SetAlpha(x, y, static_cast<std::uint8_t>(60 * x + y));
    }
  }
  return bitmap;
}

std::shared_ptr<RamDisk> MakeDisk() {
  // std::get throws if Create returned its other alternative, so a test never goes on without a
  // disk.
  return std::get<std::shared_ptr<RamDisk>>(RamDisk::Create(std::nullopt));
}

TEST(Bitmap, ComesBackFromAFileWithEveryPixel) {
  const auto disk = MakeDisk();
  for (const ImageFormat format : {ImageFormat::kPng, ImageFormat::kTiff}) {
    for (const bool alpha : {false, true}) {
      SCOPED_TRACE(testing::Message() << static_cast<int>(format) << " alpha " << alpha);
      const auto saved = MakeSample(alpha);
      // The name has no extension and serves for each format in turn, so Load has to recognise the
      // format by the contents.
      const Location location = disk->Root() / "picture";
      ASSERT_TRUE(saved->Save(location, format));
      const auto loaded = Bitmap::Load(location);
      ASSERT_TRUE(loaded);
      EXPECT_EQ(loaded->HasAlpha(), alpha);
      // Asserted, because the loop below asks for three rows.
      ASSERT_EQ(loaded->Height(), 3);
      for (int y = 0; y < 3; ++y) {
        EXPECT_THAT(loaded->Row(y), testing::ElementsAreArray(saved->Row(y)));
        for (int x = 0; x < 5; ++x) EXPECT_EQ(loaded->Alpha(x, y), saved->Alpha(x, y));
      }
    }
  }
}

// Compresses a square of one grey level in memory. libjpeg needs the error handler before
// jpeg_create_compress, and the colour space before jpeg_set_defaults, which chooses its settings
// by it.
std::vector<std::uint8_t> MakeGreyJpeg(int size, std::uint8_t level) {
  jpeg_compress_struct info{};
  jpeg_error_mgr errors;
  info.err = jpeg_std_error(&errors);
  jpeg_create_compress(&info);
  unsigned char* file = nullptr;
  unsigned long length = 0;
  jpeg_mem_dest(&info, &file, &length);
  info.image_width = info.image_height = size;
  info.input_components = 1;
  info.in_color_space = JCS_GRAYSCALE;
  jpeg_set_defaults(&info);
  jpeg_start_compress(&info, TRUE);
  std::vector<std::uint8_t> row(size, level);
  // All rows are alike, so the same one is handed over for every scanline.
  std::uint8_t* rows[] = {row.data()};
  while (info.next_scanline < info.image_height) jpeg_write_scanlines(&info, rows, 1);
  jpeg_finish_compress(&info);
  jpeg_destroy_compress(&info);
  // The buffer was allocated by jpeg_mem_dest and belongs to the caller, so it is copied and then
  // freed. Its address and length are final only after jpeg_finish_compress.
  const std::vector<std::uint8_t> bytes(file, file + length);
  std::free(file);
  return bytes;
}

TEST(Bitmap, ReadsAGreyJpegAsColours) {
  const auto bitmap = Bitmap::Load(MakeGreyJpeg(8, 128));
  ASSERT_TRUE(bitmap);
  EXPECT_EQ(bitmap->Width(), 8);
  // JPEG subtracts 128 from each sample before its transform, so this level becomes 0 and rounding
  // loses nothing. Other levels could come back slightly changed.
  EXPECT_EQ(bitmap->Pixel(7, 7), (Rgb8{128, 128, 128}));
}

TEST(Bitmap, DamagedFilesGiveNoPicture) {
  const auto disk = MakeDisk();
  for (const ImageFormat format : {ImageFormat::kPng, ImageFormat::kTiff}) {
    const Location location = disk->Root() / "picture";
    ASSERT_TRUE(MakeSample(true)->Save(location, format));
    auto file = *ReadFile(location);
    // Half a file keeps its beginning, so it still looks like a picture of its format and has to
    // fail further on.
    file.resize(file.size() / 2);
    EXPECT_FALSE(Bitmap::Load(file));
  }
  const std::uint8_t only_the_start_of_a_jpeg[] = {0xFF, 0xD8, 0xFF, 0xE0, 0, 16};
  EXPECT_FALSE(Bitmap::Load(only_the_start_of_a_jpeg));
  EXPECT_FALSE(Bitmap::Load(std::span<const std::uint8_t>{}));
  EXPECT_FALSE(Bitmap::Load(disk->Root() / "nothing there"));
}

TEST(Bitmap, RefusesSizesThatNoPictureHas) {
  EXPECT_FALSE(Bitmap::Create(0, 4));
  EXPECT_FALSE(Bitmap::Create(4, -1));
  // Each side fits an int, but their product, 4e18, is far beyond 32 bits, so the size must be
  // checked without overflow.
  EXPECT_FALSE(Bitmap::Create(2'000'000'000, 2'000'000'000));
}

TEST(Bitmap, IgnoresPixelsOutside) {
  const auto bitmap = MakeSample(true);
  const auto before = MakeSample(true);
  // One step past each edge of the 5 by 3 picture. In a flat array (5, 0) would land on (0, 1),
  // which the comparison of the rows below would catch.
  for (const auto& [x, y] : {std::pair{-1, 0}, {5, 0}, {0, -1}, {0, 3}}) {
    bitmap->SetPixel(x, y, {1, 2, 3});
    bitmap->SetAlpha(x, y, 9);
    EXPECT_EQ(bitmap->Pixel(x, y), Rgb8{});
  }
  for (int y = 0; y < 3; ++y) EXPECT_THAT(bitmap->Row(y), testing::ElementsAreArray(before->Row(y)));
}

int CountPixels(const Canvas& canvas, int size, Rgb8 colour) {
  int count = 0;
  for (int y = 0; y < size; ++y) {
    for (int x = 0; x < size; ++x) count += canvas.Pixel(x, y) == colour;
  }
  return count;
}

TEST(Canvas, FillsShapesWithoutBlending) {
  constexpr int kSize = 128;
  constexpr Rgb8 kColour{169, 174, 214};
  const struct {
    const char* name;
    void (*draw)(Canvas&);
    // Corners are inclusive: 12 to 43 is 32 pixels and 24 to 59 is 36. The ellipse spans 76
    // pixels, a radius of 38, and the triangle is 48 wide and 72 high. The tolerance is for pixels
    // that a slanting or curved edge cuts; straight edges get none.
    double area, tolerance;
  } shapes[] = {
      {"rectangle, corners inclusive",
       [](Canvas& c) {
         c.FillRectangle({12, 24}, {43, 59});
       },
       32 * 36, 0},
      {"rectangle from its far corner",
       [](Canvas& c) {
         c.FillRectangle({43, 59}, {12, 24});
       },
       32 * 36, 0},
      {"ellipse",
       [](Canvas& c) {
         c.FillEllipse({16, 16}, {91, 91});
       },
       std::numbers::pi * 38 * 38, 60},
      {"triangle",
       [](Canvas& c) {
         constexpr Canvas::Point kPoints[] = {{76, 72}, {124, 36}, {124, 108}};
         c.FillPolygon(kPoints);
       },
       48 * 72 / 2, 80},
  };
  for (const auto& shape : shapes) {
    SCOPED_TRACE(shape.name);
    const auto canvas = Canvas::Create(kSize, kSize);
    canvas->SetColour(kColour);
    shape.draw(*canvas);
    const int filled = CountPixels(*canvas, kSize, kColour);
    EXPECT_NEAR(filled, shape.area, shape.tolerance);
    // Pixels in the colour and untouched ones must add up to all 16384; a blended edge pixel would
    // be neither and leave the sum short.
    EXPECT_EQ(filled + CountPixels(*canvas, kSize, {}), kSize * kSize);
  }
}

TEST(BitmapShader, BlendsThePixelsThatAreSeenAsOne) {
  const auto disk = MakeDisk();
  const auto grille = Bitmap::Create(64, 64);
  for (int y = 0; y < 64; ++y) {
    // Every second column is white, so single pixels are 0 or 1 while a wide average is 0.5.
    for (int x = 0; x < 64; x += 2) grille->SetPixel(x, y, {255, 255, 255});
  }
  ASSERT_TRUE(grille->Save(disk->Root() / "grille", ImageFormat::kPng));
  const auto shader = NewShader(type::kBitmapShader);
  shader->Data().Set(param::kShaderValue, FileName{(disk->Root() / "grille").string()});
  auto& plugin = *shader->PluginAs<ShaderPlugin>();
  // InitRender has to succeed before Sample is called, and ReleaseRender ends what it began.
  ASSERT_EQ(plugin.InitRender(*shader, {}), ShaderPlugin::kOk);
  // 0.5 * 64 is column 32, an even and therefore white one.
  EXPECT_EQ(plugin.Sample(*shader, {.u = 0.5, .v = 0.5}).x, 1) << "one pixel";
  // 0.25 of the width is 16 columns, half of them white. The tolerance allows for unequal weights
  // at the rim.
  EXPECT_NEAR(plugin.Sample(*shader, {.u = 0.5, .v = 0.5, .du = 0.25, .dv = 0.25}).x, 0.5, 0.01);
  plugin.ReleaseRender(*shader);
}

TEST(Canvas, MeasuresTextInWholePixels) {
  EXPECT_EQ(Canvas::TextWidth("0000000000"), 70);
  EXPECT_EQ(Canvas::TextWidth(""), 0);
  // The accented letter takes two bytes in UTF-8 but must be measured as one character.
  EXPECT_EQ(Canvas::TextWidth("\u00e9"), Canvas::TextWidth("e"));
  EXPECT_EQ(Canvas::TextHeight(), 13);
}

}  // namespace
}  // namespace host
