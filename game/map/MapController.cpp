#include "game/map/MapController.h"

#include "engine/motion/AnimatorController.h"
#include "game/foundation/BackgroundData.h"
#include "game/foundation/ListExtensions.h"
#include "game/foundation/MapDataBattle.h"
#include "game/foundation/MapDataScenario.h"
#include "game/map/MapNode.h"
#include "game/relics/ChallengeData.h"

REGISTER(MapController);

void MapController::CreateMapDataLists() {
    _allEasyBattles = _potentialEasyBattles;
    ListExtensions::Shuffle(_allEasyBattles);
    _allRandomBattles = _potentialRandomBattles;
    ListExtensions::Shuffle(_allRandomBattles);
}

std::vector<float> MapController::GetMultipleSeededRolls(int numberOfRolls) {
    std::vector<float> rolls;
    for (int i = 0; i < numberOfRolls; i++) rolls.push_back(Random.Value());
    return rolls;
}

const std::vector<Ref<MapDataBattle>>& MapController::BattlesOf(MapDataType type) const {
    switch (type) {
    case MapDataType::EASY_BATTLE:
        return _allEasyBattles;
    case MapDataType::RANDOM_BATTLE:
        return _allRandomBattles;
    case MapDataType::ELITE_BATTLE:
        return _potentialEliteBattles;
    default:
        static const std::vector<Ref<MapDataBattle>> none;
        return none;
    }
}

Ref<MapDataBattle> MapController::GetSeededRandomBattleOfType(MapDataType type, bool allowMimic) const {
    auto battles = BattlesOf(type);
    if (allowMimic) battles.push_back(MimicBattleData);
    return battles.empty() ? nullptr : Random.Pick(battles);
}

Ref<MapData> MapController::LoadMapDataByNameFromAllData(const std::string& name, MapDataType type) const {
    for (auto& battle : BattlesOf(type))
        if (battle->name == name) return battle;
    if (type == MapDataType::ELITE_BATTLE && MimicBattleData && MimicBattleData->name == name) return MimicBattleData;
    Log::Warning("Did not find MapData by name: " + name);
    return nullptr;
}
