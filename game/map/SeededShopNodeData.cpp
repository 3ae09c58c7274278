#include "game/map/SeededShopNodeData.h"

#include "game/deck/DeckManager.h"

REGISTER(SeededShopNodeSaveData);

void SeededShopNodeData::GenerateData(const Ref<MapController>&) {
    rareRelicChanceRoll = Random.Value();
    shopRelicChanceRoll = Random.Value();
    shopOrbs = Deck()->pools.GetMultipleSeededRandomOrbs(NUMBER_OF_ORBS);
}

std::shared_ptr<SeededMapNodeSaveData> SeededShopNodeData::GetSaveData() const {
    auto saved = std::make_shared<SeededShopNodeSaveData>();
    saved->rareRelicChanceRoll = rareRelicChanceRoll;
    saved->shopRelicChanceRoll = shopRelicChanceRoll;
    GetOrbNameAndRaritySave(shopOrbs, saved->shopOrbsSaveData, saved->shopOrbsRaritySaveData);
    return saved;
}

void SeededShopNodeData::LoadSaveData(const SeededMapNodeSaveData& data, const Ref<MapController>&) {
    auto saved = dynamic_cast<const SeededShopNodeSaveData*>(&data);
    if (!saved) return;
    rareRelicChanceRoll = saved->rareRelicChanceRoll;
    shopRelicChanceRoll = saved->shopRelicChanceRoll;
    shopOrbs = LoadOrbsSaveData(saved->shopOrbsSaveData, saved->shopOrbsRaritySaveData);
    // The first one fills the places of those that no longer exist.
    if (!shopOrbs.empty() && shopOrbs.size() < NUMBER_OF_ORBS)
        shopOrbs.resize(NUMBER_OF_ORBS, SeededOrbAndRarity(shopOrbs.front()));
}

void SeededShopNodeData::PrintSeededData() const {
    Log::Info("\n- SeededShopNodeData -");
    Print("rareRelicChanceRoll", rareRelicChanceRoll);
    Print("shopRelicChanceRoll", shopRelicChanceRoll);
    Print("shopOrbs", shopOrbs);
    Log::Info("\t See the seeded relic queue for what relics will be inside.");
}
