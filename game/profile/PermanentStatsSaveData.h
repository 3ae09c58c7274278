#pragma once

#include "game/profile/PermanentStats.h"
#include "game/save/SaveObjectData.h"

class PermanentStats::PermanentStatsSaveData : public SaveObjectData, public PermanentStatsValues {
    FIELDS(PermanentStatsSaveData, SaveObjectData, totalRuns, totalWins, totalCustomRuns, totalCustomRunWins,
           mostDamageDealt, mostCoinsEarned, mostCoinsSpent, mostPegsHitInOneTurn, totalDamageDealt, totalDamageNegated,
           totalPegsHit, totalPegsHitRefresh, totalPegsHitCrit, totalPegsRefreshed, totalCoinsEarned, totalCoinsSpent,
           totalShotsTaken, totalCritShotsTaken, totalBombsThrown, totalBombsThrownRigged, totalBombsCreated,
           totalBombsCreatedRigged, runsPerClass, winsPerClass, historicOrbPlayData, historicEnemyPlayData,
           historicStatusEffectData, historicRelicData, historicRelicRiredavurData, visitsPerRoomType)

public:
    static constexpr const char* KEY = "PermanentStats";
    PermanentStatsSaveData() : SaveObjectData(false, DataSerializer::SaveType::BASE) {}
    explicit PermanentStatsSaveData(const PermanentStats& live);
    std::string Name() const override { return KEY; }

    std::vector<std::shared_ptr<RunStats::OrbPlayData>> historicOrbPlayData;
    std::vector<HistoricEnemyPlayData> historicEnemyPlayData;
    std::vector<int> historicStatusEffectData;                  // by the effect's number
    std::vector<int> historicRelicData;                         // amounts by the relic's number
    std::optional<std::vector<int>> historicRelicRiredavurData; // difficulties, likewise
};
