#include "game/battle/PostBattleController.h"
#include "game/battle/ScreenShaker.h"
#include "game/battle/SpecialSlotController.h"

#include <gtest/gtest.h>

TEST(Slots, PreferredOnesBurnFirst) {
    using List = std::vector<int>;
    auto burning = [](int count, int wanted, List preferred, List listed) {
        auto slots = SpecialSlotController::BurningSlots(5, count, wanted, preferred, listed);
        std::sort(slots.begin(), slots.end());
        return slots;
    };
    EXPECT_EQ(burning(0, 0, {}, {}), List());
    EXPECT_EQ(burning(0, 1, {3}, {}), List({3})) << "one always burns with the relic for it";
    EXPECT_EQ(burning(0, 1, {3}, {1, 2}), List({3})) << "what was put out stays out";
    EXPECT_EQ(burning(3, 3, {3, 0}, {0, 4, 1}), List({0, 3, 4}));
    EXPECT_EQ(burning(5, 5, {}, {}), List({0, 1, 2, 3, 4}));
    EXPECT_EQ(burning(9, 9, {1}, {1}), List({0, 1, 2, 3, 4}));
}

TEST(Navigation, EachSlotLeadsToTheRoomAboveIt) {
    constexpr int no = PostBattleController::Nowhere, none = PostBattleController::Nothing;
    int expected[5][5] = {
        {none, none, none, none, none}, {no, 0, 0, 0, no}, {0, 0, no, 1, 1}, {0, 0, 1, 2, 2}, {0, 0, 1, 3, 3}};
    for (int ways = 0; ways < 5; ways++)
        for (int slot = 0; slot < 5; slot++)
            EXPECT_EQ(PostBattleController::ChildOfSlot(slot, ways), expected[ways][slot]) << ways << " " << slot;
}

TEST(Navigation, ABlackHoleLeadsToTheRoomOnItsSide) {
    using Post = PostBattleController;
    EXPECT_EQ(Post::ChildOfBlackHole(1, 3, 0.1f), 2);
    EXPECT_EQ(Post::ChildOfBlackHole(-1, 3, 0.9f), 0);
    EXPECT_EQ(Post::ChildOfBlackHole(0, 3, 0.9f), 1);
    EXPECT_EQ(Post::ChildOfBlackHole(0, 2, 0.99f), 1);
    EXPECT_EQ(Post::ChildOfBlackHole(0, 2, 1), 1);
}

TEST(ScreenShaker, ShakesMoreWithMoreDamage) {
    ScreenShaker shaker;
    struct {
        float damage, duration, strength;
    } cases[] = {{275, 1.1f, 1.65f}, {2750, 1.1f, 3.2f}, {137.5f, 0.9f, 0.825f}};
    for (auto& c : cases) {
        auto shake = shaker.shake.ShakeFor(c.damage, 1);
        EXPECT_FLOAT_EQ(shake.duration, c.duration);
        EXPECT_FLOAT_EQ(shake.strength, c.strength);
    }
}
