/*
 * Fixes how the typed getters of a container treat what was stored: numbers convert into each
 * other, other mismatches give the caller's fallback, and equality compares nested containers by
 * content.
 */
#include "host/container.h"

#include <gmock/gmock.h>

#include <limits>

namespace host {
namespace {

TEST(Container, NumbersStandInForEachOther) {
  struct Case {
    Value value;
    bool as_bool;
    int32_t as_int;
    int64_t as_int64;
    double as_real;
  };
  // Values out of range stop at the limit: 2^40 reads as the largest int32_t, not as its low bits,
  // which are zero. 0.4 is true although it is 0 as an integer.
  const Case cases[] = {
      {true, true, 1, 1, 1.0},
      {int32_t{-7}, true, -7, -7, -7.0},
      {int64_t{1} << 40, true, std::numeric_limits<int32_t>::max(), int64_t{1} << 40, 1099511627776.0},
      {0.4, true, 0, 0, 0.4},
      {-1e300, true, std::numeric_limits<int32_t>::min(), std::numeric_limits<int64_t>::min(), -1e300},
  };
  for (const Case& c : cases) {
    Container container;
    container.Set(1, c.value);
    EXPECT_EQ(container.GetBool(1), c.as_bool);
    EXPECT_EQ(container.GetInt(1), c.as_int);
    EXPECT_EQ(container.GetInt64(1), c.as_int64);
    EXPECT_EQ(container.GetReal(1), c.as_real);
  }
}

TEST(Container, AnotherTypeGivesTheFallback) {
  Container container;
  container.Set(1067157, Link());
  container.Set(2, "text");
  EXPECT_EQ(container.GetInt(1067157, 5), 5);
  EXPECT_EQ(container.GetReal(2, 0.5), 0.5);
  EXPECT_EQ(container.GetFileName(2, "none"), "none");
  EXPECT_EQ(container.GetText(3, "absent"), "absent");
  EXPECT_FALSE(container.Has(3));
}

TEST(Container, EqualityLooksInside) {
  Container inner, a, b;
  inner.Set(1, 1.5);
  a.Set(7, inner);
  b.Set(7, inner);
  EXPECT_EQ(a, b);
  // The containers hold copies, so a keeps 1.5 while b gets 2.5.
  inner.Set(1, 2.5);
  b.Set(7, inner);
  EXPECT_NE(a, b);
  // On the shared key 7 the value of b wins.
  a.Merge(b);
  EXPECT_EQ(a, b);
}

}  // namespace
}  // namespace host
