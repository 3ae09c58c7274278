#pragma once

#include "game/attacks/Attack.h"

// Heals the player instead, and may hurt enemies with what was gained.
class HealAction : public Attack {
    FIELDS(HealAction, Attack, damageTargetedEnemyMultiplier, damageAllEnemiesMultiplier)

public:
    float damageTargetedEnemyMultiplier = 0, damageAllEnemiesMultiplier = 0;

    void Fire(Ref<AttackManager> attackManager, const AttackData& shot) override;
    void DoHealAction(Ref<PlayerHealthController> player, int64_t amount);
    void SetParameters() override;
};
