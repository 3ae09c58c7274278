#include "game/map/SeededBattleNodeData.h"

#include "game/deck/DeckManager.h"
#include "game/map/MapController.h"
#include "game/map/MapDataBattle.h"

REGISTER(SeededBattleNodeSaveData);

static constexpr int ExtraEnemyRolls = 50, Acts = 4;

void SeededBattleNodeData::GenerateData(const Ref<MapController>& mapController) {
    easyBattle = mapController->rooms.GetSeededRandomBattleOfType(MapDataType::EASY_BATTLE, false);
    regularBattle = mapController->rooms.GetSeededRandomBattleOfType(MapDataType::RANDOM_BATTLE, false);
    minibossBattle = mapController->rooms.GetSeededRandomBattleOfType(MapDataType::ELITE_BATTLE, false);
    rainbowSlimeRoll = Random.Value();
    DrawRewards();
    c19ExtraEnemyRolls = MapController::GetMultipleSeededRolls(ExtraEnemyRolls);
    DrawStates();
}

void SeededBattleNodeData::GenerateMinibossData(const Ref<MapController>& mapController, bool allowMimic,
                                                bool forceMimic) {
    minibossBattle = mapController->rooms.GetSeededRandomBattleOfType(MapDataType::ELITE_BATTLE, allowMimic);
    if (forceMimic) minibossBattle = mapController->rooms.MimicBattleData;
    rainbowSlimeRoll = Random.Value();
    DrawRewards();
    DrawStates();
}

void SeededBattleNodeData::GenerateBossData() {
    DrawRewards();
    DrawStates();
    for (int act = 0; act < Acts; act++) bossMechanicsRandomStatesPerAct.push_back(SerializableRandomState::Fresh());
}

void SeededBattleNodeData::DrawRewards() {
    postBattleOrbs = Deck()->pools.GetMultipleSeededRandomOrbs(MapController::MAX_ORBS_PER_BATTLE);
    orbUpgradeRolls = MapController::GetMultipleSeededRolls(2 * MapController::MAX_ORBS_PER_BATTLE);
}

void SeededBattleNodeData::DrawStates() {
    randomNavRoll = Random.Value();
    deckOrderRandomState = SerializableRandomState::Fresh();
    specialPegShufflingRandomState = SerializableRandomState::Fresh();
}

std::shared_ptr<SeededMapNodeSaveData> SeededBattleNodeData::GetSaveData() const {
    auto saved = std::make_shared<SeededBattleNodeSaveData>();
    saved->rainbowSlimeRoll = rainbowSlimeRoll;
    saved->orbUpgradeRolls = orbUpgradeRolls;
    saved->easyBattleSaveData = GetMapDataNameSave(easyBattle);
    saved->regularBattleSaveData = GetMapDataNameSave(regularBattle);
    saved->minibossBattleSaveData = GetMapDataNameSave(minibossBattle);
    GetOrbNameAndRaritySave(postBattleOrbs, saved->postBattleOrbNamesSaveData, saved->postBattleOrbRaritiesSaveData);
    saved->c19ExtraEnemyRolls = c19ExtraEnemyRolls;
    saved->randomNavRoll = randomNavRoll;
    saved->deckOrderRandomState = Copy(deckOrderRandomState);
    saved->specialPegShufflingRandomState = Copy(specialPegShufflingRandomState);
    for (auto& state : bossMechanicsRandomStatesPerAct) saved->bossMechanicsRandomStatesPerAct.push_back(Copy(state));
    return saved;
}

void SeededBattleNodeData::LoadSaveData(const SeededMapNodeSaveData& data, const Ref<MapController>& mapController) {
    auto saved = dynamic_cast<const SeededBattleNodeSaveData*>(&data);
    if (!saved) return;
    auto battle = [&](const std::string& name, MapDataType type) {
        return As<MapDataBattle>(LoadMapDataName(name, type, mapController));
    };

    rainbowSlimeRoll = saved->rainbowSlimeRoll;
    orbUpgradeRolls = saved->orbUpgradeRolls;
    easyBattle = battle(saved->easyBattleSaveData, MapDataType::EASY_BATTLE);
    regularBattle = battle(saved->regularBattleSaveData, MapDataType::RANDOM_BATTLE);
    minibossBattle = battle(saved->minibossBattleSaveData, MapDataType::ELITE_BATTLE);
    postBattleOrbs = LoadOrbsSaveData(saved->postBattleOrbNamesSaveData, saved->postBattleOrbRaritiesSaveData);
    c19ExtraEnemyRolls = saved->c19ExtraEnemyRolls;
    randomNavRoll = saved->randomNavRoll;
    deckOrderRandomState = CopyOrFresh(saved->deckOrderRandomState);
    specialPegShufflingRandomState = CopyOrFresh(saved->specialPegShufflingRandomState);
    bossMechanicsRandomStatesPerAct.clear();
    for (auto& state : saved->bossMechanicsRandomStatesPerAct)
        bossMechanicsRandomStatesPerAct.push_back(CopyOrFresh(state));
}

void SeededBattleNodeData::PrintSeededData() const {
    Log::Info("\n- SeededBattleNodeData -");
    Print("easyBattle", easyBattle);
    Print("regularBattle", regularBattle);
    Print("minibossBattle", minibossBattle);
    Print("rainbowSlimeRoll", rainbowSlimeRoll);
    Print("postBattleOrbs", postBattleOrbs);
    Print("orbUpgradeRolls", orbUpgradeRolls);
    Print("c19ExtraEnemyRolls", c19ExtraEnemyRolls);
    Print("randomNavRoll", randomNavRoll);
    Log::Info("\t See the seeded relic queue for what the relic rewards will be.");
}
