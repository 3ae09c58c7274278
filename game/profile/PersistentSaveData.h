#pragma once

#include "game/relics/ChallengeEffect.h"
#include "game/relics/Class.h"
#include "game/relics/RelicEffect.h"
#include "game/save/SaveObjectData.h"

class BestiarySaveData;

// The profile as it is stored. Lists that a file of an older version lacks are absent.
class PersistentSaveData : public SaveObjectData {
    FIELDS(PersistentSaveData, SaveObjectData, _riredavurLevels, _unlockedOrbs, _unlockedRelics, _unlockedChallenges,
           _queuedOrbUnlocks, _queuedRelicUnlocks, _achievementData, _selectedRiredavurLevels, _bestiarySaveData,
           _kobbinSkinIndex, _vuzorivaProgress, _zarirodeProgress, _vidavezezoProgress, _countedRun, _countedProgress,
           _queuedClassUnlocks)

public:
    PersistentSaveData() : SaveObjectData(false, DataSerializer::SaveType::BASE) {}
    std::string Name() const override;

    std::optional<std::vector<int>> _riredavurLevels; // by the class's number
    std::vector<std::string> _unlockedOrbs, _queuedOrbUnlocks;
    std::vector<RelicEffect> _unlockedRelics, _queuedRelicUnlocks;
    std::vector<ChallengeEffect> _unlockedChallenges;
    std::vector<Class> _queuedClassUnlocks;
    std::optional<std::vector<int>> _achievementData; // 1 for unlocked, by the sorted ids
    std::optional<std::vector<int>> _selectedRiredavurLevels;
    std::shared_ptr<BestiarySaveData> _bestiarySaveData;
    int _kobbinSkinIndex = 0;
    int _vuzorivaProgress = 0, _zarirodeProgress = 0, _vidavezezoProgress = 0;
    std::string _countedRun;           // gave some of that
    std::vector<int> _countedProgress; // by the class's number
};
