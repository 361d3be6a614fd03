/*
 * Checks where icons come from and how they are scaled. LoadCommandIcon prefers the image file in
 * the module's icon folder and falls back on a smaller drawn icon, which not every command has.
 * ReduceIcon turns a larger drawing and its coverage into an icon with alpha, and LoadThemedIcon
 * picks the nearest of a few fixed sizes.
 */
#include "drawing/command_icons.h"

#include <gtest/gtest.h>

#include "drawing/drawn_icons.h"
#include "shell/module_folder.h"

namespace halvo {
namespace {

constexpr host::Rgb8 kMid{127, 134, 200};

TEST(CommandIcons, EveryRegistrationHasItsFile) {
  // Counts through the enum by number, so an icon added after ic_db_texture would go unchecked.
  for (int icon = 0; icon <= static_cast<int>(CommandIconId::ic_db_texture); ++icon) {
    const auto bitmap = LoadCommandIcon(static_cast<CommandIconId>(icon));
    ASSERT_TRUE(bitmap) << icon;
    EXPECT_EQ(bitmap->Width(), 64) << icon;
  }
  EXPECT_FALSE(LoadCommandIcon(static_cast<CommandIconId>(99)));
}

TEST(CommandIcons, AreDrawnWhenTheirFileIsMissingOrDamaged) {
  const ModuleFolder module;
  const auto icons = module.Path() / "res" / "icons";
  std::filesystem::create_directories(icons);
  // Three bytes are no PNG, so this file is found but cannot be decoded. The other icons have no
  // file at all, which covers both ways to the fallback.
  ASSERT_TRUE(host::WriteFile(icons / "ic_catalog.png", std::vector<std::uint8_t>{1, 2, 3}));

  const auto catalog = LoadCommandIcon(CommandIconId::ic_catalog);
  ASSERT_TRUE(catalog);
  EXPECT_EQ(catalog->Width(), 32);
  // Inside the second card, between the cards, and in the first card's lens.
  EXPECT_EQ(catalog->Pixel(16, 10), kMid);
  EXPECT_EQ(catalog->Alpha(16, 10), 255);
  EXPECT_EQ(catalog->Alpha(11, 10), 0);
  EXPECT_EQ(catalog->Pixel(6, 10), (host::Rgb8{30, 28, 46}));

  const struct {
    CommandIconId icon;
    bool drawn;
  } cases[] = {{CommandIconId::ic_search, true},          {CommandIconId::ic_db_update, true},
               {CommandIconId::ic_configure, true},       {CommandIconId::ic_manager, true},
               {CommandIconId::ic_viewport_setup, false}, {CommandIconId::ic_report, false},
               {CommandIconId::ic_generator, true},       {CommandIconId::ic_stack, false},
               {CommandIconId::ic_sonde, true},           {CommandIconId::ic_lux_meter, true},
               {CommandIconId::ic_test_pattern, false},   {CommandIconId::ic_db_texture, false}};
  for (const auto& [icon, drawn] : cases) {
    EXPECT_EQ(LoadCommandIcon(icon) != nullptr, drawn) << static_cast<int>(icon);
  }
}

TEST(CommandIcons, KeepTheirColourAtTheEdges) {
  const struct {
    int covered_rows;
    host::Rgb8 paint;
    std::uint8_t coverage;
    host::Rgb8 colour;
    int alpha;
  } cases[] = {
      {2, kMid, 255, {126, 134, 200}, 127},
      {4, {160, 139, 93}, 170, {240, 208, 139}, 170},
      {0, kMid, 255, {0, 0, 0}, 0},
  };
  // Colour is averaged over all 16 pixels and then divided by the average coverage, so empty
  // pixels do not darken an edge. With two rows covered, red averages 63 and coverage 127, and 63
  // * 255 / 127 gives 126. No coverage must give clear black, not a division by zero.
  for (const auto& c : cases) {
    const auto colours = host::Bitmap::Create(4, 4), coverage = host::Bitmap::Create(4, 4);
    for (int i = 0; i < 4 * c.covered_rows; ++i) {
      colours->SetPixel(i % 4, i / 4, c.paint);
      coverage->SetPixel(i % 4, i / 4, {c.coverage, c.coverage, c.coverage});
    }
    const auto icon = ReduceIcon(*colours, *coverage);
    EXPECT_EQ(icon->Pixel(0, 0), c.colour);
    EXPECT_EQ(icon->Alpha(0, 0), c.alpha);
  }
}

TEST(ThemedIcon, ComesInTheNearestSize) {
  // Ties go to the smaller size: 20 lies midway between 16 and 24 and gives 16. The largest
  // request does not fit a signed 32-bit integer and must still give 64.
  const struct {
    std::uint32_t asked;
    int given;
  } cases[] = {{0, 16}, {20, 16}, {21, 24}, {28, 24}, {30, 32}, {40, 32}, {56, 48}, {4'000'000'000, 64}};
  for (const auto& [asked, given] : cases) {
    const host::Bitmap* icon = LoadThemedIcon(true, asked);
    ASSERT_TRUE(icon);
    EXPECT_EQ(icon->Width(), given) << asked;
  }
  // Both round to 32 and give the same bitmap, so callers share it and must not free it.
  EXPECT_EQ(LoadThemedIcon(true, 30), LoadThemedIcon(true, 33));
  EXPECT_NE(LoadThemedIcon(true, 30), LoadThemedIcon(false, 30));
}

}  // namespace
}  // namespace halvo
