#include "game/map/SeededBattleNodeData.h"

#include "game/deck/DeckManager.h"
#include "game/foundation/MapDataBattle.h"
#include "game/map/MapController.h"

#include <limits>

REGISTER(SeededBattleNodeSaveData);

using State = std::shared_ptr<SerializableRandomState>;

static constexpr int OrbsAfterBattle = 5, ExtraEnemyRolls = 50, Acts = 4;

static State DrawState() {
    int seed = Random.Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
    return std::make_shared<SerializableRandomState>(seed, 0);
}

void SeededBattleNodeData::GenerateData(const Ref<MapController>& mapController) {
    easyBattle = mapController->GetSeededRandomBattleOfType(MapDataType::EASY_BATTLE, false);
    regularBattle = mapController->GetSeededRandomBattleOfType(MapDataType::RANDOM_BATTLE, false);
    minibossBattle = mapController->GetSeededRandomBattleOfType(MapDataType::ELITE_BATTLE, false);
    rainbowSlimeRoll = Random.Value();
    DrawRewards();
    c19ExtraEnemyRolls = MapController::GetMultipleSeededRolls(ExtraEnemyRolls);
    DrawStates();
}

void SeededBattleNodeData::GenerateMinibossData(const Ref<MapController>& mapController, bool allowMimic,
                                                bool forceMimic) {
    minibossBattle = mapController->GetSeededRandomBattleOfType(MapDataType::ELITE_BATTLE, allowMimic);
    if (forceMimic) minibossBattle = mapController->MimicBattleData;
    rainbowSlimeRoll = Random.Value();
    DrawRewards();
    DrawStates();
}

void SeededBattleNodeData::GenerateBossData() {
    DrawRewards();
    DrawStates();
    for (int act = 0; act < Acts; act++) bossMechanicsRandomStatesPerAct.push_back(DrawState());
}

void SeededBattleNodeData::DrawRewards() {
    postBattleOrbs = Content::Only<DeckManager>()->GetMultipleSeededRandomOrbs(OrbsAfterBattle);
    orbUpgradeRolls = MapController::GetMultipleSeededRolls(2 * OrbsAfterBattle);
}

void SeededBattleNodeData::DrawStates() {
    randomNavRoll = Random.Value();
    deckOrderRandomState = DrawState();
    specialPegShufflingRandomState = DrawState();
}

static std::string NameOfBattle(const Ref<MapDataBattle>& battle) { return battle ? battle->name : ""; }

// A record and a battle must not draw from the same state.
static State Copy(const State& state) { return std::make_shared<SerializableRandomState>(*state); }

std::shared_ptr<SeededMapNodeSaveData> SeededBattleNodeData::GetSaveData() const {
    auto saved = std::make_shared<SeededBattleNodeSaveData>();
    saved->rainbowSlimeRoll = rainbowSlimeRoll;
    saved->orbUpgradeRolls = orbUpgradeRolls;
    saved->easyBattleSaveData = NameOfBattle(easyBattle);
    saved->regularBattleSaveData = NameOfBattle(regularBattle);
    saved->minibossBattleSaveData = NameOfBattle(minibossBattle);
    for (auto& [orb, rarity] : postBattleOrbs) {
        saved->postBattleOrbNamesSaveData.push_back(orb->name);
        saved->postBattleOrbRaritiesSaveData.push_back(rarity);
    }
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
    auto battle = [&](const std::string& name, MapDataType type) -> Ref<MapDataBattle> {
        return name.empty() ? nullptr : As<MapDataBattle>(mapController->LoadMapDataByNameFromAllData(name, type));
    };
    auto state = [](const State& stored) { return stored ? Copy(stored) : DrawState(); };

    rainbowSlimeRoll = saved->rainbowSlimeRoll;
    orbUpgradeRolls = saved->orbUpgradeRolls;
    easyBattle = battle(saved->easyBattleSaveData, MapDataType::EASY_BATTLE);
    regularBattle = battle(saved->regularBattleSaveData, MapDataType::RANDOM_BATTLE);
    minibossBattle = battle(saved->minibossBattleSaveData, MapDataType::ELITE_BATTLE);
    postBattleOrbs.clear();
    for (size_t i = 0; i < saved->postBattleOrbNamesSaveData.size(); i++)
        if (auto orb = DeckManager::GetOrbPrefabFromName(saved->postBattleOrbNamesSaveData[i]))
            postBattleOrbs.push_back({orb, saved->postBattleOrbRaritiesSaveData.at(i)});
    c19ExtraEnemyRolls = saved->c19ExtraEnemyRolls;
    randomNavRoll = saved->randomNavRoll;
    deckOrderRandomState = state(saved->deckOrderRandomState);
    specialPegShufflingRandomState = state(saved->specialPegShufflingRandomState);
    bossMechanicsRandomStatesPerAct.clear();
    for (size_t act = 0; act < Acts; act++)
        bossMechanicsRandomStatesPerAct.push_back(act < saved->bossMechanicsRandomStatesPerAct.size()
                                                      ? state(saved->bossMechanicsRandomStatesPerAct[act])
                                                      : DrawState());
}

static std::string List(const auto& items, const auto& text) {
    std::string list;
    for (auto& item : items) list += text(item) + ", ";
    return list;
}

void SeededBattleNodeData::PrintSeededData() const {
    auto battle = [](const Ref<MapDataBattle>& chosen) { return chosen ? chosen->name : "None"; };
    auto number = [](float roll) { return std::to_string(roll); };
    Log::Info("\n- SeededBattleNodeData -");
    Log::Info("\t easyBattle: " + battle(easyBattle));
    Log::Info("\t regularBattle: " + battle(regularBattle));
    Log::Info("\t minibossBattle: " + battle(minibossBattle));
    Log::Info("\t rainbowSlimeRoll: " + number(rainbowSlimeRoll));
    Log::Info("\t postBattleOrbs: " + List(postBattleOrbs, [](auto& offer) { return offer.orb->name; }));
    Log::Info("\t orbUpgradeRolls: " + List(orbUpgradeRolls, number));
    Log::Info("\t c19ExtraEnemyRolls: " + List(c19ExtraEnemyRolls, number));
    Log::Info("\t randomNavRoll: " + number(randomNavRoll));
    Log::Info("\t See the seeded relic queue for what the relic rewards will be.");
}
