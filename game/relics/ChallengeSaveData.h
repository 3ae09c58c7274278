#pragma once

#include "game/map/SeededBattleNodeData.h"
#include "game/relics/ChallengeEffect.h"
#include "game/save/SaveObjectData.h"

// The challenges of a saved run.
class ChallengeSaveData : public SaveObjectData {
    FIELDS(ChallengeSaveData, SaveObjectData, ForestChallenge, CastleChallenge, MinesChallenge, CoreChallenge,
           ForestChallengeComplete, CastleChallengeComplete, MinesChallengeComplete, CoreChallengeComplete,
           RandomChallengesQueue, AvailableChallenges, BeatenMinesBossAndCanGoToCore, MimicChallengeQueue,
           MinibossesForEachAct, MinibossForEachActRoll, BossesForEachAct, BossForEachActRoll,
           PainbowSlimeCurrentHealth, PainbowSlimeCoinsStolen)

public:
    static constexpr const char* KEY = "ChallengeManager";
    ChallengeSaveData() : SaveObjectData(true, DataSerializer::SaveType::RUN) {}
    std::string Name() const override { return KEY; }

    ChallengeEffect ForestChallenge{}, CastleChallenge{}, MinesChallenge{}, CoreChallenge{};
    bool ForestChallengeComplete = false, CastleChallengeComplete = false, MinesChallengeComplete = false,
         CoreChallengeComplete = false;
    std::vector<ChallengeEffect> RandomChallengesQueue; // the front first
    std::vector<ChallengeEffect> AvailableChallenges;
    bool BeatenMinesBossAndCanGoToCore = false;
    std::vector<std::shared_ptr<SeededBattleNodeSaveData>> MimicChallengeQueue; // the next first
    std::vector<std::shared_ptr<SeededBattleNodeSaveData>> MinibossesForEachAct, BossesForEachAct;
    std::vector<float> MinibossForEachActRoll, BossForEachActRoll;
    int PainbowSlimeCurrentHealth = -1, PainbowSlimeCoinsStolen = -1;
};
