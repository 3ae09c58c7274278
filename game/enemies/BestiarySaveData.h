#pragma once

#include "game/enemies/EnemyData.h"
#include "game/save/SaveObjectData.h"

// What the player has done to one kind of enemy.
class EnemySaveData : public Described {
    FIELDS(EnemySaveData, Described, LocKey, Seen, Killed, KilledBy, CardDrop, LootDrop, ResearchProgress,
           SeenInBestiary)

public:
    EnemySaveData() = default;
    explicit EnemySaveData(const EnemyData& data) { Update(data); }
    explicit EnemySaveData(std::string locKey) : LocKey(std::move(locKey)) {}
    void Update(const EnemyData& data);
    void Update(const EnemySaveData& data) { *this = data; }
    void Reset() { *this = EnemySaveData(LocKey); }
    std::string TableKey() const { return LocKey + EnemyData::NAME_SUFFIX; }

    std::string LocKey;
    bool Seen = false;
    int Killed = 0, KilledBy = 0, CardDrop = 0, LootDrop = 0, ResearchProgress = 0;
    bool SeenInBestiary = false;
};

class BestiarySaveData : public SaveObjectData {
    FIELDS(BestiarySaveData, SaveObjectData, EnemyData)

public:
    static constexpr const char* KEY = "BestiarySaveData";
    explicit BestiarySaveData(std::vector<std::shared_ptr<EnemySaveData>> enemyData = {})
        : SaveObjectData(false, DataSerializer::SaveType::BASE), EnemyData(std::move(enemyData)) {}
    std::string Name() const override { return KEY; }

    std::vector<std::shared_ptr<EnemySaveData>> EnemyData; // one for each kind
};
