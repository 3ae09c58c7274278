#pragma once

#include "game/map/SeededMapNodeData.h"

class SeededTreasureNodeData : public SeededMapNodeData {
public:
    float rareRelicChanceRoll = 0;
    float mimicChallengeChanceRoll = 0; // whether the chest bites, while mimics are common

    void GenerateData(const Ref<MapController>& mapController) override;
    std::shared_ptr<SeededMapNodeSaveData> GetSaveData() const override;
    void LoadSaveData(const SeededMapNodeSaveData& data, const Ref<MapController>& mapController) override;
    void PrintSeededData() const override;
};

class SeededTreasureNodeSaveData : public SeededMapNodeSaveData {
    FIELDS(SeededTreasureNodeSaveData, SeededMapNodeSaveData, rareRelicChanceRoll, mimicChallengeChanceRoll)

public:
    float rareRelicChanceRoll = 0, mimicChallengeChanceRoll = 0;

    std::shared_ptr<SeededMapNodeData> NewNodeData() const override {
        return std::make_shared<SeededTreasureNodeData>();
    }
};
