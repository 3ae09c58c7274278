#include "game/map/SeededTreasureNodeData.h"

REGISTER(SeededTreasureNodeSaveData);

void SeededTreasureNodeData::GenerateData(const Ref<MapController>&) {
    rareRelicChanceRoll = Random.Value();
    mimicChallengeChanceRoll = Random.Value();
}

std::shared_ptr<SeededMapNodeSaveData> SeededTreasureNodeData::GetSaveData() const {
    auto saved = std::make_shared<SeededTreasureNodeSaveData>();
    saved->rareRelicChanceRoll = rareRelicChanceRoll;
    saved->mimicChallengeChanceRoll = mimicChallengeChanceRoll;
    return saved;
}

void SeededTreasureNodeData::LoadSaveData(const SeededMapNodeSaveData& data, const Ref<MapController>&) {
    auto saved = dynamic_cast<const SeededTreasureNodeSaveData*>(&data);
    if (!saved) return;
    rareRelicChanceRoll = saved->rareRelicChanceRoll;
    mimicChallengeChanceRoll = saved->mimicChallengeChanceRoll;
}

void SeededTreasureNodeData::PrintSeededData() const {
    Log::Info("\n- SeededTreasureNodeData -");
    Print("rareRelicChanceRoll", rareRelicChanceRoll);
    Print("mimicChanceRoll", mimicChallengeChanceRoll);
    Log::Info("\t See the seeded relic queue for what relics will be inside.");
}
