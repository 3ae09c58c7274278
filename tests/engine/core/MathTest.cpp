#include "engine/core/Math.h"

#include <gtest/gtest.h>

TEST(Arithmetic, RoundsAmountsAsTheDamageRulesExpect) {
    EXPECT_EQ(RoundToInt(12.5f), 12);
    EXPECT_EQ(RoundToInt(13.5f), 14);
    EXPECT_EQ(CeilToInt(5 * 0.2f), 1);
    EXPECT_EQ(RoundToInt(305 * 0.1f), 30);
    EXPECT_EQ(FloorToInt(0.3f / 0.1f), 3);
    EXPECT_EQ(CeilToInt(50 * 1.1f), 55);
    EXPECT_EQ(CeilToInt(25 * 1.2f), 31);
}

TEST(Arithmetic, SaturatesInsteadOfWrapping) {
    float infinity = std::numeric_limits<float>::infinity();
    EXPECT_EQ(Saturate<int>(3e10), std::numeric_limits<int>::max());
    EXPECT_EQ(Saturate<int>(-infinity), std::numeric_limits<int>::min());
    EXPECT_EQ(Saturate<int64_t>(1e30), std::numeric_limits<int64_t>::max());
    EXPECT_EQ(Saturate<int>(0 * infinity), 0);
    EXPECT_EQ(Saturate(int64_t{5'000'000'000}), std::numeric_limits<int>::max());
}
