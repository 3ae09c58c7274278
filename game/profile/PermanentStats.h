#pragma once

#include "game/profile/OrbPlayData.h"

// Sums and best values over all finished runs, stored as they stand.
struct PermanentStatsValues {
    int totalRuns = 0, totalWins = 0;
    int totalCustomRuns = 0, totalCustomRunWins = 0; // with a loadout or seed of the player's choice
    int mostDamageDealt = 0, mostCoinsEarned = 0, mostCoinsSpent = 0, mostPegsHitInOneTurn = 0;
    int totalDamageDealt = 0, totalDamageNegated = 0;
    int totalPegsHit = 0, totalPegsHitRefresh = 0, totalPegsHitCrit = 0, totalPegsRefreshed = 0;
    int totalCoinsEarned = 0, totalCoinsSpent = 0;
    int totalShotsTaken = 0, totalCritShotsTaken = 0;
    int totalBombsThrown = 0, totalBombsThrownRigged = 0, totalBombsCreated = 0, totalBombsCreatedRigged = 0;
    std::vector<int> runsPerClass, winsPerClass; // by the class's number
    std::vector<int> visitsPerRoomType;          // by the room type's number
};

// The player's statistics over all runs.
class PermanentStats : public PermanentStatsValues {
public:
    static constexpr int MAX_VALUE = 99'999'999; // what one run adds at most

    struct RelicPlayData {
        int amount = 0;               // how often it was gained
        int highestRiredavurBeat = 0; // the hardest run won with it
    };
    struct HistoricEnemyPlayData {
        RECORD(amountFought, meleeDamageReceived, rangedDamageReceived, defeatedByAmount)
        int amountFought = 0, meleeDamageReceived = 0, rangedDamageReceived = 0, defeatedByAmount = 0;
    };
    class PermanentStatsSaveData; // the stored form, in PermanentStatsSaveData.h

    // Since the program started: not stored.
    int totalCoreWins = 0, totalCustomRunCoreWins = 0;
    std::vector<int> coreWinsPerClass;

    OrderedMap<std::string, std::shared_ptr<RunStats::OrbPlayData>> historicOrbPlayData; // by name key
    OrderedMap<std::string, HistoricEnemyPlayData> historicEnemyPlayData;
    OrderedMap<StatusEffectType, int> historicStatusEffectData;
    OrderedMap<RelicEffect, RelicPlayData> historicRelicData;

    PermanentStats();
    explicit PermanentStats(const PermanentStatsSaveData& saved);

    void AddStatsToPermanent(const RunStats& run); // a finished one
    void UpdateOrbs(const RunStats& run);
    void UpdateRelics(const RunStats& run);
    void UpdateRooms(const std::vector<RoomType>& rooms);
    void UpdateEnemies(const OrderedMap<std::string, RunStats::EnemyPlayData>& enemies);
    static int ClampToMax(int value);
    void Clear();
};
