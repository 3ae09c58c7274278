#pragma once

#include "engine/Engine.h"
#include "game/orb/OrbKinds.h"
#include "game/relics/Class.h"

// On an orb's template: how rare it is for one class.
class ClassOrbRarityOverride : public Component {
    FIELDS(ClassOrbRarityOverride, Component, _class, orbRarityOverride)

public:
    Class _class{};
    OrbKinds::OrbRarity orbRarityOverride{};
};
