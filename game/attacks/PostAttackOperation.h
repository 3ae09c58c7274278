#pragma once

#include "engine/Engine.h"

class Enemy;
class PlayerStatusEffectController;

// What components of an orb can take part in, besides its attack. They are asked in their order on the orb.

class PostAttackOperation { // once, when the attack is over
public:
    virtual ~PostAttackOperation() = default;
    virtual void HandleAttackFinished(Ref<PlayerStatusEffectController> statusController) = 0;
};

class IAffectEnemyOnHit { // for every enemy hit, after its damage
public:
    virtual ~IAffectEnemyOnHit() = default;
    virtual void AffectEnemy(Ref<Enemy> enemy, int critCount) = 0;
};

class IModifiesBattleStats { // of the orb in the battle's deck, whenever it is fired
public:
    virtual ~IModifiesBattleStats() = default;
    virtual void ModifyStatsOnFire() = 0;
};

class IModifiesPermanentStats { // of the orb in the run's deck
public:
    virtual ~IModifiesPermanentStats() = default;
    virtual void ModifyStatsOnFire() = 0;
};
