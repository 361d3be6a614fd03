/*
 * Checks the arithmetic that picks a part of the card and a size in pixels for it, and the cache
 * that keeps shared values within a limit of bytes.
 */
#include "rules/test_card/card_window.h"

#include <gtest/gtest.h>

#include "rules/pictures/shared_cache.h"

namespace halvo {
namespace {

TEST(CardWindow, GobosAreSquare) {
  const GoboWindow gobo{.side = 0.5, .u0 = 0.1, .v0 = 0.2};
  // The height is the side divided by the aspect, 0.2 + 0.5 / 2 = 0.45. An aspect of 0 counts as
  // 1.
  EXPECT_EQ(GoboCardWindow(gobo, 2), (CardWindow{0.1, 0.2, 0.6, 0.45}));
  EXPECT_EQ(GoboCardWindow(gobo, 0), (CardWindow{0.1, 0.2, 0.6, 0.7}));
  EXPECT_EQ(GoboEdge(1920, true, 0.25), 480);
  EXPECT_EQ(GoboEdge(100, false, 0.1), 256);
  EXPECT_EQ(GoboEdge(40000, false, 1), 2048);
  EXPECT_EQ(GoboEdge(40000, true, 1e30), 8192);
}

TEST(CardWindow, FitsTheLongerSide) {
  EXPECT_EQ(FitToMaxEdge(1920, 1080, 1024, true), (PixelSize{1024, 576}));
  EXPECT_EQ(FitToMaxEdge(300, 200, 1024, true), (PixelSize{300, 200}));
  // With the flag off small sizes are enlarged: 200 x 1024 / 300 = 682.7, so 683.
  EXPECT_EQ(FitToMaxEdge(300, 200, 1024, false), (PixelSize{1024, 683}));
  EXPECT_EQ(FitToMaxEdge(0, 9000, 1024, true), (PixelSize{1, 1024}));
}

TEST(SharedCache, DropsWhatWasNotUsedForLongest) {
  SharedCache<std::string> cache(10);
  int made = 0;
  const auto get = [&](const std::string& key) {
    return cache.FindOrMake(
        key, [&] { return ++made, std::string(3, 'x'); },
        [](const std::string& value) { return value.size(); });
  };
  const auto a = get("a");
  get("b");
  get("a");
  get("c");  // 12 bytes: b goes
  // An entry counts its key too, 3 + 1 = 4 bytes.
  EXPECT_EQ(made, 3);
  EXPECT_EQ(get("a"), a);
  EXPECT_EQ(made, 3);
  get("b");
  EXPECT_EQ(made, 4);
  get("a key beyond the limit");
  get("a key beyond the limit");
  // The entry is over the limit by itself, yet the second call finds it: the newest one stays.
  EXPECT_EQ(made, 5);
  EXPECT_EQ(a->size(), 3u) << "who holds a value keeps it";
}

}  // namespace
}  // namespace halvo
