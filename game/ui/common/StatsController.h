#pragma once

#include "engine/Engine.h"

class Enemy;

// Counts killed enemies, from scene to scene.
class StatsController : public Component {
    FIELDS(StatsController, Component)

public:
    int NumEnemiesKilled = 0;
    void IncrementKills() { NumEnemiesKilled++; }
    void Enabled() override;
    void Started() override;

private:
    void EnemyDestroyed(Ref<Enemy>) { IncrementKills(); }
};

class UpdateEnemiesKilledText : public Component {
    FIELDS(UpdateEnemiesKilledText, Component)

public:
    void Enabled() override;
};
