#pragma once

#include "game/orb/PachinkoBall.h"
#include "game/relics/Class.h"

// On an orb's template: how rare it is for one class.
class ClassOrbRarityOverride : public Component {
    FIELDS(ClassOrbRarityOverride, Component, _class, orbRarityOverride)

public:
    Class _class{};
    PachinkoBall::OrbRarity orbRarityOverride{};
};
