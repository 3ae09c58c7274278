#pragma once

#include "engine/Engine.h"

// One enemy to come, and how its spawn point shows it.
class SpawnData : public Asset {
    FIELDS(SpawnData, Asset, enemyAssetReference, randomizedAssets, spawnSlot, SpawnPointInitialAnimationTrigger,
           SpawnPointFinalAnimationTrigger)

public:
    std::string enemyAssetReference;           // name of the enemy's template
    std::vector<std::string> randomizedAssets; // one of these instead, when there are any
    int spawnSlot = -1;                        // -1: any
    std::string SpawnPointInitialAnimationTrigger = "spawn";
    std::string SpawnPointFinalAnimationTrigger = "endSpawn";

    void OnValidate() override {
        if (enemyAssetReference.empty()) enemyAssetReference = name;
    }
};
