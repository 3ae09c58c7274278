#pragma once

#include "game/map/SeededTreasureNodeData.h"
#include "game/relics/RelicManager.h"
#include "game/save/SaveObjectData.h"

struct RelicManager::RelicSaveObject {
    RECORD(RelicEffect, OrderOfAcquisition)
    ::RelicEffect RelicEffect{};
    int OrderOfAcquisition = 0;
};

struct RelicManager::RelicCountdownStatus {
    RECORD(RelicEffect, RelicCountdown)
    ::RelicEffect RelicEffect{};
    int RelicCountdown = 0;
};

struct RelicManager::RelicPoolSaveObject {
    RECORD(RelicEffects)
    std::vector<RelicEffect> RelicEffects;
};

struct RelicManager::RelicQueueSaveObject {
    RECORD(RelicEffects)
    std::vector<RelicEffect> RelicEffects; // the front first
};

struct RelicManager::DuzuvisStorySaveObject {
    RECORD(duzuvisTreasureData)
    std::vector<std::shared_ptr<SeededTreasureNodeSaveData>> duzuvisTreasureData;
};

// The relics' part of a saved run.
class RelicManager::RelicManagerSaveData : public SaveObjectData {
    FIELDS(RelicManagerSaveData, SaveObjectData, _relics, _startingRelics, _relicCountdowns, _commonRelicPool,
           _rareRelicPool, _bossRelicPool, _selectedClass, _commonRelicQueue, _rareRelicQueue, _bossRelicQueue,
           _shopRelicQueue, _duzuvisStorySeededTresureData)

public:
    static constexpr const char* KEY = "RelicManager";
    RelicManagerSaveData() : SaveObjectData(true, DataSerializer::SaveType::RUN) {}
    std::string Name() const override { return KEY; }

    std::vector<RelicSaveObject> _relics;
    std::vector<RelicEffect> _startingRelics;
    std::vector<RelicCountdownStatus> _relicCountdowns;                   // also the uses left in the run
    RelicPoolSaveObject _commonRelicPool, _rareRelicPool, _bossRelicPool; // what can still be offered
    Class _selectedClass{};
    RelicQueueSaveObject _commonRelicQueue, _rareRelicQueue, _bossRelicQueue;
    RelicPoolSaveObject _shopRelicQueue;
    DuzuvisStorySaveObject _duzuvisStorySeededTresureData;
};
