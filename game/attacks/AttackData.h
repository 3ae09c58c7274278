#pragma once

#include "engine/Engine.h"

class Enemy;

// A shot's count, from the first peg that it hits to its attack.
struct AttackData {
    Ref<Enemy> Target; // may be none
    int PegMultipliersTally = 0;
    int NumPegsHit = 0;
    float DmgMult = 1;
    int64_t DmgBonus = 0;
    int CriticalHitCount = 0;
};
