#pragma once

#include "game/enemies/Enemy.h"

class BattleController;
class BombLob;

// Swallows the player and moves the point from which orbs are shot.
class SlimeBoss : public Component {
    FIELDS(SlimeBoss, Component, regularAimPositions, eatenAimPosition, goblinEatTime, goblinOffset, goblinRotation)

public:
    std::vector<Vec2> regularAimPositions; // one after another
    Vec2 eatenAimPosition;                 // while it holds the player

    void Enabled() override;
    void Started() override;
    void TriggerEntered(const Contact& contact) override;

protected:
    virtual void Swallow(Object& player);
    virtual void ListenForBombs();

private:
    void HandleEnemyDamaged(Ref<Enemy> enemy, int64_t damage, Enemy::EnemyDamageSource damageSource);
    void OnBombLobFinished(Ref<BombLob> bomb);
    void UpdatePachinkoPos();
    void Release();

    float goblinEatTime = 0.6f;
    Vec3 goblinOffset{0.8f, 1.2f, 0}, goblinRotation{0, 25, 0};
    int _lastRegularPositionIndex = -1;
    float _originalY = 0;
    Ref<Enemy> _enemy;
    Ref<BattleController> _battleController;
    bool _dead = false, _eatingPlayer = false;
};

// The player shows through this one.
class MivomiBoss : public SlimeBoss {
    FIELDS(MivomiBoss, SlimeBoss)

protected:
    void Swallow(Object& player) override;
    void ListenForBombs() override {}
};
