#include "game/map/SeededUnknownNodeData.h"

#include "game/map/SeededBattleNodeData.h"
#include "game/map/SeededPegMinigameNodeData.h"
#include "game/map/SeededShopNodeData.h"
#include "game/map/SeededTextScenarioNodeData.h"
#include "game/map/SeededTreasureNodeData.h"
#include "game/relics/RiredavurManager.h"

REGISTER(SeededUnknownNodeSaveData);

void SeededUnknownNodeData::GenerateData(const Ref<MapController>& mapController) {
    auto draw = [&](auto& part, auto... settings) {
        part = std::make_shared<typename std::decay_t<decltype(part)>::element_type>(settings...);
        part->GenerateData(mapController);
    };
    typeRoll = Random.Value();
    mimicChallengeChanceRoll = Random.Value();
    draw(treasureData);
    draw(shopData);
    draw(battleData);
    minibossData = std::make_shared<SeededBattleNodeData>();
    minibossData->GenerateMinibossData(mapController, true);
    draw(pegMinigameData);
    if (generateTextData) draw(textScenerioData, false);
}

std::shared_ptr<SeededMapNodeSaveData> SeededUnknownNodeData::GetSaveData() const {
    auto form = [](const auto& part) { return part ? part->GetSaveData() : nullptr; };
    auto saved = std::make_shared<SeededUnknownNodeSaveData>();
    saved->typeRoll = typeRoll;
    saved->mimicChallengeChanceRoll = mimicChallengeChanceRoll;
    saved->treasureData = form(treasureData);
    saved->textScenerioData = form(textScenerioData);
    saved->shopData = form(shopData);
    saved->battleData = form(battleData);
    saved->minibossData = form(minibossData);
    saved->pegMinigameData = form(pegMinigameData);
    saved->generateTextData = generateTextData;
    return saved;
}

void SeededUnknownNodeData::LoadSaveData(const SeededMapNodeSaveData& data, const Ref<MapController>& mapController) {
    auto saved = dynamic_cast<const SeededUnknownNodeSaveData*>(&data);
    if (!saved) return;
    typeRoll = saved->typeRoll;
    mimicChallengeChanceRoll = saved->mimicChallengeChanceRoll;
    treasureData = Restored<SeededTreasureNodeData>(saved->treasureData, mapController);
    shopData = Restored<SeededShopNodeData>(saved->shopData, mapController);
    battleData = Restored<SeededBattleNodeData>(saved->battleData, mapController);
    minibossData = Restored<SeededBattleNodeData>(saved->minibossData, mapController);
    pegMinigameData = Restored<SeededPegMinigameNodeData>(saved->pegMinigameData, mapController);
    generateTextData = saved->generateTextData;
    textScenerioData = Restored<SeededTextScenarioNodeData>(saved->textScenerioData, mapController);
}

void SeededUnknownNodeData::PrintSeededData() const {
    constexpr float elite = RiredavurManager::ELITE_BATTLE_CHANCE, event = EventChance(elite);
    Log::Info("\n- SeededUnknownNodeData -");
    Print("typeRoll", typeRoll);
    Print("mimicChanceRoll", mimicChallengeChanceRoll);
    Log::Info("Printing what this node will be...");
    auto print = [](const auto& part) {
        if (part) part->PrintSeededData();
    };
    if (typeRoll < TreasureChance) {
        print(treasureData);
    } else if (typeRoll < event + TreasureChance) {
        print(textScenerioData);
    } else if (typeRoll < elite + event + TreasureChance) {
        Log::Info("Miniboss battle");
        print(minibossData);
    } else {
        Log::Info("Could be either an easy or regular battle.");
        print(battleData);
    }
}
