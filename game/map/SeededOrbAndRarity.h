#pragma once

#include "engine/Engine.h"
#include "game/orb/OrbKinds.h"

// An orb that was picked in advance, to be offered once the player gets there.
struct SeededOrbAndRarity {
    Ref<Object> orb; // template
    OrbKinds::OrbRarity orbRarity{};
};
