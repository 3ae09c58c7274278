#pragma once

#include "game/profile/OrbPlayData.h"
#include "game/relics/ChallengeEffect.h"
#include "game/relics/Class.h"
#include "game/relics/RelicEffect.h"
#include "game/save/SaveObjectData.h"

// A run as it is stored: within the run file while it goes on, within the history once it is over.
class RunStats::RunStatsSaveData : public SaveObjectData, public RunStatsValues {
    FIELDS(RunStatsSaveData, SaveObjectData, runId, hasWon, hasWonCore, isCustomRun, selectedClass, riredavurLevel,
           defeatedBy, finalHp, maxHp, defeatedOnLevel, defeatedOnRoom, mostDamageDealtWithSingleAttack,
           totalDamageNegated, totalDamageDealt, pegsHit, pegsHitRefresh, pegsHitCrit, pegsRefreshed, bombsThrown,
           bombsThrownRigged, bombsCreated, bombsCreatedRigged, mostPegsHitInOneTurn, coinsEarned, coinsSpent,
           shotsTaken, critShotsTaken, runTimerElapsedMilliseconds, startDate, endDate, seed, vuzorivaProgress,
           zarirodeProgress, vidavezezoProgress, orbPlayData, enemyPlayData, vezudorivPlayData,
           unlimitedUpgradesPlayData, relics, challenges, visitedRooms, visitedBosses, statusEffects, slimePegs,
           vampireDealTaken)

public:
    static constexpr const char* KEY = "RunStats";
    RunStatsSaveData();
    explicit RunStatsSaveData(const RunStats& live);
    std::string Name() const override { return KEY; }

    std::vector<std::shared_ptr<OrbPlayData>> orbPlayData;
    std::vector<EnemyPlayData> enemyPlayData;
    std::vector<std::shared_ptr<VezudorivPlayData>> vezudorivPlayData;
    std::vector<std::shared_ptr<UnlimitedUpgradesPlayData>> unlimitedUpgradesPlayData;
    std::vector<int> statusEffects, slimePegs; // by the numbers of their kinds
};

// The last runs, oldest first.
class RunStats::RunStatsHistory : public SaveObjectData {
    FIELDS(RunStatsHistory, SaveObjectData, runsHistory)

public:
    static constexpr const char* KEY = "RunStatsHistory";
    RunStatsHistory() : SaveObjectData(false, DataSerializer::SaveType::STATS) {}
    std::string Name() const override { return KEY; }

    std::vector<std::shared_ptr<RunStatsSaveData>> runsHistory;
};
