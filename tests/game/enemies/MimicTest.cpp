#include "game/enemies/MimicEnemy.h"
#include "game/relics/ChallengeManager.h"
#include "game/run/StaticGameData.h"
#include "tests/game/enemies/EnemyGame.h"
#include "tests/game/map/IdleMap.h"

namespace {

class Mimics : public EnemyGame {
protected:
    ~Mimics() override { MapController::instance = nullptr; }
};

TEST_F(Mimics, HaveMoreHealthInEachAct) {
    float before = 0;
    for (int act = 1; act <= 4; act++) {
        MakeIdleMap(act);
        float health = Put("mimic_miniboss", act, EnemyManager::SlotType::STATIONARY)->maxHealth();
        EXPECT_GT(health, before) << "act " << act;
        before = health;
    }
}

TEST_F(Mimics, AreStrongerWithTheChallengeThatMakesThemCommon) {
    struct {
        int act, met;
        bool common;
        int ballwark, strength;
    } cases[] = {{1, 2, true, 68, 2}, {3, 2, true, 136, 2}, {3, 2, false, 0, 0}, {1, 0, true, 0, 0}};
    for (auto& [act, met, common, ballwark, strength] : cases) {
        MakeIdleMap(act);
        ChallengeManager::Instance().Reset();
        if (common) ChallengeManager::Instance().AddChallenge(ChallengeEffect::MIMICS_ARE_MORE_COMMON, act);
        StaticGameData.mimicsBattled = met;
        auto mimic = As<MimicEnemy>(Put("mimic_miniboss", act, EnemyManager::SlotType::STATIONARY));
        mimic->OpenMimic();
        EXPECT_EQ(mimic->GetEffectIntensity(StatusEffectType::Ballwark), ballwark) << "act " << act;
        EXPECT_EQ(mimic->GetEffectIntensity(StatusEffectType::Strength), strength) << "act " << act;
        line->RemoveEnemy(mimic);
    }
}

}
