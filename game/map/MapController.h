#pragma once

#include "engine/Engine.h"
#include "game/map/MapDataType.h"
#include "game/relics/Class.h"

class MapData;
class MapDataBattle;

// The map of the act that is being played. It lives on in the rooms.
class MapController : public Component {
    FIELDS(MapController, Component, Act, debugClass, _potentialEasyBattles, _potentialRandomBattles,
           _potentialEliteBattles, MimicBattleData)

public:
    static inline Ref<MapController> instance;                       // none in the menus and the run's summary
    static inline Event<std::string, int, int> OnNodeSelectionEvent; // the map's name, the floor, the difficulty

    int Act = 1;                        // 1 is the forest, 4 the core
    Class debugClass{};                 // when a developer starts in the middle of the game
    Ref<MapDataBattle> MimicBattleData; // not among the elite battles

    void CreateMapDataLists(); // at the act's start: shuffles with the global generator

    // For what is drawn in advance
    static std::vector<float> GetMultipleSeededRolls(int numberOfRolls);
    Ref<MapDataBattle> GetSeededRandomBattleOfType(MapDataType type, bool allowMimic) const;
    Ref<MapData> LoadMapDataByNameFromAllData(const std::string& name, MapDataType type) const;

private:
    const std::vector<Ref<MapDataBattle>>& BattlesOf(MapDataType type) const;

    std::vector<Ref<MapDataBattle>> _potentialEasyBattles, _potentialRandomBattles, _potentialEliteBattles;
    std::vector<Ref<MapDataBattle>> _allEasyBattles, _allRandomBattles; // in the act's order
};
