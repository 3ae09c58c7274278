#pragma once

#include "engine/Engine.h"

class Attack;

// All levels of an orb, to leaf through and to compare. Its own level is the orb itself, the others are templates.
struct UpgradeOrbInfo {
    struct OrbData {
        int level = 0; // 0 is the first
        Ref<Attack> attack;
    };
    std::vector<OrbData> orderedOrbUpgradesList;
    int currentLevel = 0, maxLevel = 0; // places in the list

    UpgradeOrbInfo() = default;
    explicit UpgradeOrbInfo(const Ref<Object>& orb);
    const Ref<Attack>& At(int level) const { return orderedOrbUpgradesList[size_t(level)].attack; }
};
