#include "game/rooms/PurchasableItems.h"
#include "game/rooms/ShopServices.h"

#include <gtest/gtest.h>

namespace {

using enum PachinkoBall::OrbRarity;

TEST(Shop, OrbsCostWhatTheirRaritySays) {
    struct {
        PachinkoBall::OrbRarity rarity;
        bool stone, higherPrices;
        int price;
    } orbs[] = {{COMMON, true, false, 0},    {COMMON, true, true, 5},       {COMMON, false, false, 10},
                {UNCOMMON, false, true, 25}, {RARE, false, false, 30},      {SPECIAL, false, false, 10},
                {SPECIAL, true, false, 0},   {NOT_PRESENT, false, true, 15}};
    for (auto& orb : orbs)
        EXPECT_EQ(PurchasableOrb::BasePrice(orb.rarity, orb.stone, orb.higherPrices), orb.price)
            << NameOf(orb.rarity) << orb.stone << orb.higherPrices;
}

TEST(Shop, WhatIsNotSoldBarsTheWay) {
    auto places = [](int slots, bool evenly) { return SpawnBlocksToMatchShopItems::Places(slots, 2, 16, evenly); };
    using Places = std::vector<float>;
    EXPECT_EQ(places(5, false), Places({-7, -3.5f, 0, 3.5f, 7}));
    EXPECT_EQ(places(5, true), Places({-6, -3, 0, 3, 6}));
    EXPECT_EQ(places(1, false), Places({-7}));
}

}
