#include "game/map/SeededPegMinigameNodeData.h"

#include "game/deck/DeckManager.h"

REGISTER(SeededPegMinigameNodeSaveData);

static constexpr int Orbs = 3;

void SeededPegMinigameNodeData::GenerateData(const Ref<MapController>&) {
    pegMinigameChoiceRoll = Random.Value();
    orbRewards = Deck()->pools.GetMultipleSeededRandomOrbs(Orbs);
    mimicChallengeChanceRoll = Random.Value();
}

std::shared_ptr<SeededMapNodeSaveData> SeededPegMinigameNodeData::GetSaveData() const {
    auto saved = std::make_shared<SeededPegMinigameNodeSaveData>();
    saved->pegMinigameChoiceRoll = pegMinigameChoiceRoll;
    GetOrbNameAndRaritySave(orbRewards, saved->orbRewardsNamesSaveData, saved->orbRewardsRaritiesSaveData);
    saved->mimicChallengeChanceRoll = mimicChallengeChanceRoll;
    return saved;
}

void SeededPegMinigameNodeData::LoadSaveData(const SeededMapNodeSaveData& data, const Ref<MapController>&) {
    auto saved = dynamic_cast<const SeededPegMinigameNodeSaveData*>(&data);
    if (!saved) return;
    pegMinigameChoiceRoll = saved->pegMinigameChoiceRoll;
    orbRewards = LoadOrbsSaveData(saved->orbRewardsNamesSaveData, saved->orbRewardsRaritiesSaveData);
    mimicChallengeChanceRoll = saved->mimicChallengeChanceRoll;
}

void SeededPegMinigameNodeData::PrintSeededData() const {
    Log::Info("\n- SeededPegMinigameNodeData -");
    Print("pegMinigameChoiceRoll", pegMinigameChoiceRoll);
    Print("mimicChanceRoll", mimicChallengeChanceRoll);
    Print("orbRewards", orbRewards);
    Log::Info("\t See the seeded relic queue for what the relic rewards will be.");
}
