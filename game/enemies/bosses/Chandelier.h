#pragma once

#include "game/enemies/Enemy.h"

// Hangs above others and falls on them when it dies. Its death waits until it has landed.
class ChandelierFallOnEnemyBelowOnDeath : public Component {
    FIELDS(ChandelierFallOnEnemyBelowOnDeath, Component, flatDamage, fallingChandelierObject, spawnYOffset)

public:
    int flatDamage = 100;
    void DoFall();

private:
    void Land();
    Ref<Object> fallingChandelierObject; // template
    float spawnYOffset = -0.1f;
    std::vector<Ref<Enemy>> _enemiesBelow; // when it began to fall
};

class FallingChandelier : public Component {
    FIELDS(FallingChandelier, Component, explosion, fallToYPos, fallTime, landTime, fadeTime)

public:
    void SetOnLandAction(std::function<void()> action) { _onLandAction = std::move(action); }
    void Started() override { StartRoutine(Fall()); }

private:
    Routine Fall();
    Ref<Object> explosion; // shown when it lands
    float fallToYPos = 5.797f;
    float fallTime = 0.3f, landTime = 1, fadeTime = 0.4f;
    std::function<void()> _onLandAction;
};
