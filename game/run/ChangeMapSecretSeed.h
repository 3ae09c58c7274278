#pragma once

#include "game/map/MapNode.h"
#include "game/run/SecretSeed.h"

// Deals the rooms of every map anew, with chances of its own.
class ChangeMapSecretSeed : public SecretSeed {
    FIELDS(ChangeMapSecretSeed, SecretSeed, unknownChance, scenrioChance, minibossChance, battleChance, treasureChance,
           storeChance, pegMinigameChance, setFixedChestMidLineTo, overrideCantBeMiniboss)

public:
    float unknownChance = MapNode::UNKNOWN_NODE_CHANCE, scenrioChance = MapNode::SCENARIO_NODE_CHANCE,
          minibossChance = MapNode::MINIBOSS_NODE_CHANCE, battleChance = MapNode::BATTLE_NODE_CHANCE,
          treasureChance = MapNode::TREASURE_NODE_CHANCE, storeChance = MapNode::STORE_NODE_CHANCE,
          pegMinigameChance = 0.025f;
    RoomType setFixedChestMidLineTo = RoomType::TREASURE; // what the row of chests becomes; none: dealt like the others
    bool overrideCantBeMiniboss = false;

    // Once the act's rooms are dealt. Draws from the global generator.
    void ChangeMap(const Ref<MapController>&, const std::vector<Ref<MapNode>>& nodes) const;
    void OnValidate() override;
};
