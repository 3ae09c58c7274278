#pragma once

#include "game/enemies/Enemy.h"

// Never leaves its place, half a slot behind those who walk.
class StationaryEnemy : public Enemy {
    FIELDS(StationaryEnemy, Enemy, spawnOffset)

public:
    Vec2 spawnOffset; // from the slot
    bool Move(Vec3, int) override { return false; }
};
