#pragma once

#include "game/profile/RunStats.h"

// What one kind of orb did in a run, or in all runs.
class RunStats::OrbPlayData : public Described {
    FIELDS(OrbPlayData, Described, id, name, damageDealt, timesFired, timesDiscarded, timesRemoved, starting,
           amountInDeck, levelInstances, highestRiredavurBeat)

public:
    std::string id;   // name key
    std::string name; // of the template
    int damageDealt = 0, timesFired = 0, timesDiscarded = 0, timesRemoved = 0;
    bool starting = false;
    int amountInDeck = 0;
    std::array<int, 3> levelInstances{}; // copies at level 1, 2 and 3
    int highestRiredavurBeat = 0;        // over all runs only

    virtual void AddLevelInstance(Ref<Attack> orb);
    virtual void UpgradeLevel(Ref<Attack> orb); // after the upgrade
    virtual void AddTimesRemoved(Ref<Attack> orb);
};

// The orb that is put together from parts.
class RunStats::VezudorivPlayData : public OrbPlayData {
    FIELDS(VezudorivPlayData, OrbPlayData, types)

public:
    std::array<int, 5> types{}; // parts of each kind in the deck

    void ApplyVezudorivType(VezudorivType part);
    void AddTimesRemoved(Ref<Attack> orb) override;
};

// An orb that can be upgraded again and again.
class RunStats::UnlimitedUpgradesPlayData : public OrbPlayData {
    FIELDS(UnlimitedUpgradesPlayData, OrbPlayData, levelsPerOrb)

public:
    std::vector<int> levelsPerOrb; // of every copy

    void AddOrb(int level) { levelsPerOrb.push_back(level); }
    void UpgradeLevel(Ref<Attack> orb) override;
    void AddTimesRemoved(Ref<Attack> orb) override;
};
