#include "game/battle/PlayerHealthController.h"
#include "game/battle/PlayerStatusEffectController.h"
#include "game/enemies/EnemyManager.h"
#include "game/run/FloatVariable.h"
#include "tests/game/battle/ShotGame.h"

using HitsWithRelics = ShotGame;

TEST_F(HitsWithRelics, CostWhatStatesAndRelicsLeaveOfThem) {
    using enum StatusEffectType;
    struct {
        std::vector<const char*> relics;
        std::vector<StatusEffect> states;
        const char *first, *second; // what two hits of 8 change, unless the second depends on luck
    } const hits[] = {
        {{}, {}, "health -8", "health -8"},
        {{}, {{Ballwark, 5}}, "health -3, own Ballwark -5", "health -8"},
        {{}, {{Ballwark, 20}}, "own Ballwark -8", "own Ballwark -8"},
        {{}, {{Intangiball, 3}}, "health -3", "health -3"},
        {{}, {{Intangiball, 3}, {Ballwark, 4}}, "own Ballwark -3", "health -2, own Ballwark -1"},
        {{}, {{Ballusion, 200}}, "own Ballusion -100", "own Ballusion -50"},
        {{"halve_incoming_damage"}, {{Ballwark, 2}}, "health -2, own Ballwark -2", "health -4"},
        {{"halve_incoming_damage", "reduce_lost_health"}, {}, "health -3", "health -3"},
        {{"reduce_lost_health"}, {{Ballwark, 7}}, "own Ballwark -7", "health -7"},
        {{"prevent_first_damage"}, {}, "", "health -8"},
        {{"prevent_first_damage"}, {{Ballwark, 8}}, "own Ballwark -8", ""},
        {{"prevent_first_damage", "damage_return"}, {}, "", "damage 112, health -8"},
        {{"damage_return"}, {{Ballwark, 5}}, "damage 42, health -3, own Ballwark -5", "damage 112, health -8"},
        {{"damage_return", "halve_incoming_damage"}, {}, "damage 56, health -4", "damage 56, health -4"},
        {{"ballwark_counter"}, {{Ballwark, 10}}, "damage 10, own Ballwark -8", "health -6, own Ballwark -2"},
        {{"ballwark_counter"}, {{Ballwark, 8}}, "own Ballwark -8", "health -8"},
        {{"lose_ballwark_gain_ballance"}, {{Ballwark, 8}}, "own Balance 1, own Ballwark -8", "health -8"},
        {{"lose_ballwark_gain_ballance", "increase_positive_status"},
         {{Ballwark, 3}},
         "health -4, own Balance 2, own Ballwark -4",
         "health -8"},
        {{"gain_ballusion_from_enemy_dmg"}, {}, "health -8, own Ballusion 16", nullptr},
        {{"gain_ballusion_from_enemy_dmg", "ballusion_double_gain_and_loss"},
         {{Ballwark, 6}},
         "health -2, own Ballusion 8, own Ballwark -6",
         nullptr},
        {{"damage_creates_coins"}, {}, "coins 4, health -8", "coins 4, health -8"},
        {{"damage_creates_coins"}, {{Ballwark, 7}}, "health -1, own Ballwark -7", "coins 4, health -8"},
        {{"lightning_slime_on_damage"}, {}, "health -8, slimed 4", "health -8, slimed 4"},
        {{"lightning_slime_on_damage"}, {{Ballwark, 5}}, "health -3, own Ballwark -5, slimed 1", "health -8, slimed 4"},
        {{"ballusion_double_max"}, {{Ballusion, 200}}, "own Ballusion -80", "own Ballusion -48"},
        {{"ballusion_double_gain_and_loss"}, {{Ballusion, 200}}, "own Ballusion -400", "health -8"},
        {{"evade_counter"}, {{Ballusion, 200}}, "damage 200, own Ballusion -100", "damage 200, own Ballusion -50"},
        {{"spinesse_when_dodging", "increase_positive_status"},
         {{Ballusion, 200}},
         "own Ballusion -101, own Finesse 2",
         "own Ballusion -50, own Finesse 2"},
        {{"ballusion_dodge_create_crit"},
         {{Ballusion, 200}},
         "crit pegs 2, own Ballusion -100",
         "crit pegs 2, own Ballusion -50"},
        {{"ballusion_on_dodge"}, {{Ballusion, 200}}, "own Ballusion -87", "own Ballusion -44"},
        {{"dodge_puppet"}, {{Ballusion, 200}}, "", "own Ballusion -100"},
    };
    for (auto& [relics, states, first, second] : hits) {
        std::string trace;
        for (auto relic : relics) trace += std::string(relic) + " ";
        for (auto& state : states) trace += std::string(NameOf(state.EffectType)) + " ";
        SCOPED_TRACE(trace);
        Prepare({"StoneOrb-Lvl1"}, relics);
        for (auto& state : states) Battle()->playerStatusEffectController()->UpdateStatusEffect(state);
        auto enemy = Battle()->enemyManager()->Enemies.front();
        auto hit = [&] {
            return Changes([&] {
                Enemy::OnEnemyAttack(8, true, enemy, PlayerHealthController::DamageSource::ENEMY_ATTACK, false);
                Wait(1);
            });
        };
        EXPECT_EQ(hit(), first);
        if (second) {
            EXPECT_EQ(hit(), second);
        }
    }
}
