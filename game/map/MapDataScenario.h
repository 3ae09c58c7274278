#pragma once

#include "game/map/MapData.h"

class MapController;
class MapNode;
class PegLayout;

// What must hold for a dialogue event to be offered.
ENUM(ScenarioPreReq, None = 0, OneUpgradableOrb = 10, TwoUpgradableOrbs = 11, TwoUpgradableAndRemovableOrbs = 12,
     OneOrMoreRemovableOrbs = 18, OneOrMoreOrbs = 19, TwoOrMoreOrbs = 20, ThreeOrMoreOrbs = 21,
     ThreeOrMoreRemovableOrbs = 22, FiveOrMoreOrbs = 23, OneOrMoreUpgradeableStones = 25, TwoOrMoreStones = 30,
     FourOrMoreStones = 32, OneOrMoreOrbelisk = 35, TenPlusDamage = 40, LessThan35PercentHP = 45,
     PreviousBossFightsAvailable = 50, SecretTunnelAvailable = 60, OneOrMoreLevelOneOrbs = 70,
     OneOrMoreRemovableLevelOneOrbs = 71, OneOrMoreLevelTwoOrbs = 80, OneOrMoreLevelThreeOrbs = 90,
     NoRelicPokerChip = 100, NoRelicInfernalIngot = 101, NoRelicCake = 102, NoRelicSmelter = 103, NoRelicIOU = 104,
     RelicIOUHasValue = 105, OneOrMoreGold = 200, MoreThan1Gold = 201, MoreThan15Gold = 203, MoreThan30Gold = 205,
     LessThan300Gold = 310)

class MapDataScenario : public MapData {
    FIELDS(MapDataScenario, MapData, scenarioPreReqs, scenarioName, scenarioDoodads, navigationPegLayout,
           forceNavigation)

public:
    std::vector<ScenarioPreReq> scenarioPreReqs;
    std::string scenarioName; // the conversation "Scenario/" + name
    std::vector<Ref<Object>> scenarioDoodads;
    Ref<PegLayout> navigationPegLayout;
    bool forceNavigation = false;

    SceneType GetSceneType() const override { return SceneType::SCENARIO; }
    virtual void Init() {} // when the map picks it
    bool ValidatePreReqs(const MapController& map, const Ref<MapNode>& node, float currentHealth,
                         float maxHealth) const;
};
