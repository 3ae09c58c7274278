#pragma once

#include "game/map/MapData.h"
#include "game/relics/Relic.h"

// Its slots give orbs.
class MapDataPegMinigameOrbs : public MapDataPegMinigame {
    FIELDS(MapDataPegMinigameOrbs, MapDataPegMinigame, numberOfRewards)

public:
    int numberOfRewards = 3; // where nothing was rolled before
    void PopulateRewards(const std::shared_ptr<SeededPegMinigameNodeData>& seeded) override;
};

// Its slots give relics.
class MapDataPegMinigameRelics : public MapDataPegMinigame {
    FIELDS(MapDataPegMinigameRelics, MapDataPegMinigame, rarity, numberOfRewards)

public:
    RelicRarity rarity{};
    int numberOfRewards = 3;
    void PopulateRewards(const std::shared_ptr<SeededPegMinigameNodeData>& seeded) override;
};
