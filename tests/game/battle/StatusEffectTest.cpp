#include "game/battle/StatusEffectData.h"
#include "game/battle/StatusEffectIcon.h"

#include <gtest/gtest.h>

using enum StatusEffectType;

TEST(StatusEffect, LargeNumbersAreShortened) {
    for (auto& [intensity, text] : {std::pair(7, "7"), {999, "999"}, {1000, "1K"}, {99000, "99K"}})
        EXPECT_EQ(StatusEffectIcon::IntensityText(intensity), text);
}

TEST(StatusEffect, IsLimitedByTheMaximumOfItsKind) {
    struct {
        StatusEffectType type;
        int given, kept;
    } cases[] = {{Blind, 250, 100},      {Poison, 150000, 99000}, {Strength, 1000, 999},
                 {Ballusion, 1000, 999}, {Strength, -3, -3},      {Strength, 0, 0}};
    for (auto& c : cases) EXPECT_EQ(StatusEffect(c.type, c.given).Intensity, c.kept) << NameOf(c.type);

    StatusEffect raised(Blind, 1);
    raised.Intensity = 300;
    EXPECT_EQ(StatusEffect(raised).Intensity, 300) << "a copy is as its original";
}

TEST(StatusEffect, HasDifferentTextsForPlayerAndEnemies) {
    StatusEffectData data;
    data.BlindLocKey = "blind";
    data.PlayerBlindLocKey = "player_blind";
    data.LifelinkLocKey = "lifelink";
    data.StunnedLocKey = "stunned";
    data.StrengthLocKey = " ";
    struct {
        StatusEffectType type;
        const char *name, *onEnemy, *onPlayer;
    } cases[] = {{Blind, "blind_name", "blind_desc", "player_blind_desc"},
                 {Lifelink, "", "lifelink_desc", ""},
                 {Stunned, "stunned_name", "stunned_desc", ""},
                 {Multiattack, "", "balltiplier_desc", ""},
                 {Strength, "", "", ""},
                 {Slimed, "", "", ""}};
    for (auto& c : cases) {
        EXPECT_EQ(data.GetStatusEffectName(c.type), c.name);
        EXPECT_EQ(data.GetStatusEffectDesc(c.type, false), c.onEnemy);
        EXPECT_EQ(data.GetStatusEffectDesc(c.type, true), c.onPlayer);
    }
}
