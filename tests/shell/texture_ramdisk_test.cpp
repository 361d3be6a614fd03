/*
 * Takes textures through their life on the RAM disk: written from a bitmap, found by name, deleted
 * one by one or released all together. Refusal objects make the headless host deny one resource
 * for as long as they live, which shows what the module does without it and what it tells the
 * console. Clearing former textures out of an ordinary folder is tested apart from the disk.
 */
#include "shell/texture_ramdisk.h"

#include <gmock/gmock.h>

#include "files.h"
#include "headless/program.h"
#include "headless/refusals.h"
#include "host/console.h"

namespace halvo {
namespace {

constexpr host::ImageFormat kPng = host::ImageFormat::kPng;

class TextureRamDiskTest : public testing::Test {
 protected:
  // The disk is shared by the whole program, so it is released even after a test that stopped at a
  // failed assertion.
  ~TextureRamDiskTest() override { ReleaseTextureRamDisk(); }
  std::unique_ptr<host::Bitmap> bitmap_ = host::Bitmap::Create(2, 2);
  host::Location written_;
};

TEST_F(TextureRamDiskTest, KeepsTexturesUntilReleased) {
  ASSERT_TRUE(WriteRamDiskTexture(bitmap_.get(), "gobo_1.png", kPng, written_));
  EXPECT_TRUE(host::Bitmap::Load(written_));
  EXPECT_TRUE(RamDiskTextureExists("gobo_1.png"));
  EXPECT_FALSE(RamDiskTextureExists(""));

  DeleteRamDiskTexture("gobo_1.png");
  EXPECT_FALSE(RamDiskTextureExists("gobo_1.png"));

  ASSERT_TRUE(WriteRamDiskTexture(bitmap_.get(), "gobo_2.png", kPng, written_));
  ReleaseTextureRamDisk();
  // A location handed out earlier is dead after the release, even if the caller still holds it.
  EXPECT_FALSE(host::Bitmap::Load(written_));
  EXPECT_FALSE(RamDiskTextureExists("gobo_2.png"));
}

TEST_F(TextureRamDiskTest, NamesCannotLeaveTheDisk) {
  // The leading slash doesn't count: the texture is found below under the same name without it.
  ASSERT_TRUE(WriteRamDiskTexture(bitmap_.get(), "/folder/gobo.png", kPng, written_));
  EXPECT_TRUE(RamDiskTextureExists("folder/gobo.png"));
  EXPECT_FALSE(RamDiskTextureExists("folder")) << "a folder is no texture";
}

TEST_F(TextureRamDiskTest, DoesWithoutItsIdWhenTheHostRefusesIt) {
  const host::Refusal refusal(host::Resource::kRamDiskById);
  EXPECT_TRUE(WriteRamDiskTexture(bitmap_.get(), "gobo.png", kPng, written_));
}

TEST(DeleteFormerTextures, LeavesWhatElseIsInTheFolder) {
  const test::TemporaryFolder folder;
  // Both gobo files go whatever their extension. The folder made below shares their prefix and
  // must stay, as only files are textures.
  for (const char* name : {"gobo_7.tif", "gobo_render_1.png", "notes.txt"}) {
    test::WriteFile(folder / name, "x");
  }
  std::filesystem::create_directory(folder / "gobo_folder");
  DeleteFormerTextures(folder.path);
  std::vector<std::string> left;
  for (const auto& entry : std::filesystem::directory_iterator(folder.path)) {
    left.push_back(entry.path().filename());
  }
  EXPECT_THAT(left, testing::UnorderedElementsAre("notes.txt", "gobo_folder"));
  // A folder that doesn't exist is passed over quietly; an exception here would fail the test.
  DeleteFormerTextures(folder / "nowhere");
}

TEST_F(TextureRamDiskTest, ReportsOnlyTheFirstFailure) {
  host::ClearConsole();
  // A missing bitmap fails without a message, and so does the question below whether a texture
  // exists. Neither may use up the one report.
  EXPECT_FALSE(WriteRamDiskTexture(nullptr, "gobo.png", kPng, written_));
  EXPECT_TRUE(host::ConsoleLines().empty());
  {
    const host::Refusal refusal(host::Resource::kRamDisk);
    EXPECT_FALSE(RamDiskTextureExists("gobo.png"));
    EXPECT_TRUE(host::ConsoleLines().empty());
    EXPECT_FALSE(WriteRamDiskTexture(bitmap_.get(), "gobo.png", kPng, written_));
  }
  // The disk is available again after the block above, and now saving fails instead. This second
  // failure adds no line, so the console still holds just the one from the refused disk.
  const host::Refusal refusal(host::Resource::kSaving);
  EXPECT_FALSE(WriteRamDiskTexture(bitmap_.get(), "gobo.png", kPng, written_));
  ASSERT_EQ(host::ConsoleLines().size(), 1u);
  EXPECT_TRUE(host::ConsoleLines()[0].text.starts_with("[Projector] texture RAM disk unavailable: "));
  EXPECT_EQ(host::ConsoleLines()[0].source, "texture_ramdisk");
}

}  // namespace
}  // namespace halvo
