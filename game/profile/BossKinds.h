#pragma once

#include "engine/core/Type.h"

// The bosses that end acts, for code that needs nothing else of the run's statistics.
struct BossKinds {
    NESTED_ENUM(BossType, NONE = 0, SLIME = 1, MOLE = 2, ROZUZ = 3, BALLISTA = 4, DEMON_WALL = 5, DRAGON = 6,
                SUPER_SAPPER = 7, RUINS = 8, PAINTER = 9, MIVOMI = 10, SPIRIT_OF_RADIA = 11)
};
