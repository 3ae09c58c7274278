#include "game/enemies/EnemyManager.h"
#include "game/map/MapController.h"
#include "tests/game/battle/BattleGame.h"

namespace {

// What a battle is like at higher difficulties.
class HardBattle : public BattleGame {
protected:
    ~HardBattle() override { MapController::instance = nullptr; }
    // One shot, and all that follows until the next orb can be aimed.
    void Turn() {
        hits.clear();
        auto aiming = [] { return BattleController::CurrentBattleState() == State::AWAITING_SHOT; };
        Until([&] { return !aiming(); });
        ASSERT_TRUE(Until(aiming));
    }
    std::vector<float> hits; // by enemies
    Subscription listening =
        Enemy::OnEnemyAttack.Add([this](float damage, bool, Ref<Enemy>, auto...) { hits.push_back(damage); });
};

TEST_F(HardBattle, EnemiesGetASecondTurnWhileThePlayerReloads) {
    for (auto [level, turns] : {std::pair(14, 2u), {15, 3u}}) {
        difficulty = level;
        BeginToAim("mines_4", {}, {"StoneOrb-Lvl1"}); // there are two turrets
        Turn();
        EXPECT_EQ(hits.size(), 2 * turns) << "at difficulty " << level;
    }
}

TEST_F(HardBattle, ElitesHitHarderTheFurtherTheRunHasCome) {
    difficulty = 17;
    for (int act = 1; act <= 4; act++) {
        MapController::instance = nullptr;
        BeginToAim("mines_elite_1");
        Battle()->enemyManager()->Enemies.front()->DamagePerRangedAttack = 10;
        auto map = Object::Make("Map");
        map->SetActive(false);
        MapController::instance = map->Add<MapController>();
        MapController::instance->Act = act;
        Turn();
        ASSERT_FALSE(hits.empty());
        EXPECT_EQ(hits.front(), 10 + act) << "in act " << act;
    }
}

}
