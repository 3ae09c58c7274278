#pragma once

#include "game/map/SeededMapNodeData.h"

class SeededPegMinigameNodeData : public SeededMapNodeData {
public:
    float pegMinigameChoiceRoll = 0;
    std::vector<SeededOrbAndRarity> orbRewards;
    float mimicChallengeChanceRoll = 0; // whether there is a mimic instead, while they are common

    void GenerateData(const Ref<MapController>& mapController) override;
    std::shared_ptr<SeededMapNodeSaveData> GetSaveData() const override;
    void LoadSaveData(const SeededMapNodeSaveData& data, const Ref<MapController>& mapController) override;
    void PrintSeededData() const override;
};

class SeededPegMinigameNodeSaveData : public SeededMapNodeSaveData {
    FIELDS(SeededPegMinigameNodeSaveData, SeededMapNodeSaveData, pegMinigameChoiceRoll, orbRewardsNamesSaveData,
           orbRewardsRaritiesSaveData, mimicChallengeChanceRoll)

public:
    float pegMinigameChoiceRoll = 0;
    std::vector<std::string> orbRewardsNamesSaveData;
    std::vector<OrbKinds::OrbRarity> orbRewardsRaritiesSaveData;
    float mimicChallengeChanceRoll = 0;

    std::shared_ptr<SeededMapNodeData> NewNodeData() const override {
        return std::make_shared<SeededPegMinigameNodeData>();
    }
};
