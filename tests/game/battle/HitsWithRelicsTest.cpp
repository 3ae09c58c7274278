#include "engine/interface/Label.h"
#include "engine/motion/Animator.h"
#include "engine/text/Numbers.h"
#include "engine/view/Camera.h"
#include "game/battle/PlayerHealthController.h"
#include "game/battle/PlayerStatusEffectController.h"
#include "game/battle/SpecialSlotController.h"
#include "game/enemies/EnemyManager.h"
#include "game/profile/RunStats.h"
#include "game/relics/Relic.h"
#include "game/relics/RelicManager.h"
#include "game/run/FloatVariable.h"
#include "game/run/StaticGameData.h"
#include "game/ui/effects/FloatingText.h"
#include "tests/game/battle/ShotGame.h"

using HitsWithRelics = ShotGame;

TEST_F(HitsWithRelics, AreReducedByStatusEffectsAndRelics) {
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

// The numbers that rise from the player, with their colors, and the sound
TEST_F(HitsWithRelics, EachKindOfHitHasItsOwnNumberAndSound) {
    using enum StatusEffectType;
    using Source = PlayerHealthController::DamageSource;
    auto attack = [](float damage, Source source = Source::ENEMY_ATTACK, bool ofMaximum = false) {
        return
            [=] { Enemy::OnEnemyAttack(damage, true, Battle()->enemyManager()->Enemies.front(), source, ofMaximum); };
    };
    auto unblockable = [](bool ofMaximum) {
        return [=] { Battle()->PlayerHealthController->DealUnblockableDamage(8, true, false, ofMaximum); };
    };
    auto burn = [] { World::Find<SpecialSlotController>()->BurnPlayer(2, Battle()->PlayerHealthController); };
    struct {
        std::vector<StatusEffect> states;
        std::function<void()> hit;
        const char* seen;
        bool shakes;
    } const hits[] = {{{}, attack(8), "red 8, player_hit ", true},
                      {{}, attack(0), "white Miss, player_dodge ", false},
                      {{{Ballusion, 200}}, attack(8), "white Dodge, player_dodge ", false},
                      {{{Ballusion, 200}}, burn, "white Dodge, player_dodge ", false},
                      {{{Ballusion, 200}}, attack(8, Source::STATUS_EFFECT), "red 8, player_poison ", true},
                      {{}, burn, "red 2, player_hit ", true},
                      {{{Ballwark, 9}}, attack(8), "white 8, armour_block ", false},
                      {{{Ballwark, 3}}, attack(8), "white 3, red 5, armour_break ", true},
                      {{{Ballwark, 3}}, attack(8, Source::STATUS_EFFECT), "red 8, player_poison ", true},
                      {{{Ballwark, 3}}, attack(8, Source::ENEMY_ATTACK, true), "purple -8, max_health_down ", true},
                      {{{Ballwark, 3}}, unblockable(false), "red 8, player_hit ", true},
                      {{{Ballwark, 3}}, unblockable(true), "purple -8, max_health_down ", true},
                      {{}, [] { Battle()->PlayerHealthController->Heal(8); }, "green 8, heal ", false}};
    for (auto& [states, hit, expected, shakes] : hits) {
        SCOPED_TRACE(expected);
        Prepare({"StoneOrb-Lvl1"});
        for (auto& state : states) Battle()->playerStatusEffectController()->UpdateStatusEffect(state);
        Battle()->PlayerHealthController->Heal(1); // which writes it beside the bar
        Wait(1.1f);                                // until its number is gone
        sounds.clear();
        hit();
        EXPECT_EQ(Tween::Any(Camera::Main()->object), shakes);
        std::string seen;
        auto player = Battle()->PlayerHealthController->object;
        for (auto& number : player->GetAllInChildren<FloatingText>()) {
            Color color = number->Text()->color;
            const char* name = color.r == color.g  ? "white "
                               : color.g > color.r ? "green "
                               : color.b > color.r ? "purple "
                                                   : "red ";
            seen += name + number->Text()->text + ", ";
        }
        Frame();
        EXPECT_EQ(seen + sounds, expected);
        std::string health = NumberText(PlayerHealthController::CurrentHealth()),
                    most = NumberText(PlayerHealthController::MaxHealth());
        EXPECT_EQ(player->Child("Interface/Bar/Health")->Get<Label>()->text, health + "/" + most);
        auto& stats = *StaticGameData.CurrentRunStats;
        EXPECT_EQ(NumberText(stats.finalHp) + "/" + NumberText(stats.maxHp), health + "/" + most);
    }
}

TEST_F(HitsWithRelics, TheHealthBarFollowsTheMaximum) {
    Prepare({"StoneOrb-Lvl1"});
    auto player = Battle()->PlayerHealthController;
    auto seen = [&] {
        Wait(0.1f);
        return player->object->Child("Interface/Bar/Health")->Get<Label>()->text;
    };
    auto real = [] {
        return NumberText(PlayerHealthController::CurrentHealth()) + "/" +
               NumberText(PlayerHealthController::MaxHealth());
    };
    for (auto relic : {"max_health_small", "max_health_medium", "max_health_large"}) {
        float before = PlayerHealthController::MaxHealth();
        Relics()->AddRelic(Content::Get<Relic>(relic));
        EXPECT_GT(PlayerHealthController::MaxHealth(), before);
        EXPECT_EQ(seen(), real()) << relic;
    }
    FloatVariable::MaxHealth()->Add(-20); // as events do
    EXPECT_EQ(seen(), real());
}

TEST_F(HitsWithRelics, LowHealthDarkensTheEdgesAndWorriesThePlayer) {
    Prepare({"StoneOrb-Lvl1"});
    auto player = Battle()->PlayerHealthController;
    float before = 0;
    for (auto& [health, looks] : {std::pair{60, "idle"}, {30, "worries"}, {5, "worries"}}) {
        player->HealToFull();
        player->DealUnblockableDamage(float(100 - health));
        float darkest = 0;
        for (int frame = 0; frame < 60 * 6; frame++) {
            Frame();
            darkest = std::max(darkest, Camera::Main()->vignette);
        }
        EXPECT_GT(darkest, before + 0.05f) << health;
        EXPECT_EQ(player->object->GetInChildren<Animator>()->State(), looks) << health;
        before = darkest;
    }
    player->HealToFull();
    Wait(6);
    EXPECT_EQ(Camera::Main()->vignette, 0);
    EXPECT_EQ(player->object->GetInChildren<Animator>()->State(), "idle");
}
