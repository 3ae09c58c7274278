#pragma once

#include "engine/Engine.h"

class ChallengeSet;
class LoadoutIcon;
class RunStats;

// The challenges that a run took on.
class ChallengesDisplay : public Component {
    FIELDS(ChallengesDisplay, Component, globalChallenges, challengeCapsulePrefab)

public:
    Ref<ChallengeSet> globalChallenges;
    Ref<LoadoutIcon> challengeCapsulePrefab;
    void SetChallenges(const RunStats& run);
};
