#pragma once

#include "game/orb/PachinkoBall.h"

// An orb that was picked in advance, to be offered once the player gets there.
struct SeededOrbAndRarity {
    Ref<Object> orb; // template
    PachinkoBall::OrbRarity orbRarity{};
};
