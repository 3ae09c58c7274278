#include "game/run/StaticGameData.h"

#include "game/profile/RunStats.h"

void StaticGameData::Reset() {
    currentNode = {};
    chosenNextNodeIndex = {};
    specificNodeOverride = {};
    dataToLoad = {};
    activeMapScene = {};
    loadNextScene = {};
    battleVictorySceneOverride = {};
    relicRarityOverride = {};
    totalFloorCount = {};
    mimicsBattled = {};
    hasReachedBoss = {};
    preInstancedPegboardData = {};
    seedSet = {};
    currentSeed = {};
    nextMapSeedState = {};
    seededNodeData = {};
    StartingRelics = {};
    StartingOrbs = {};
    chosenClass = {};
    StoreNumberOfOrbsRemoved = {};
    CurrentRunStats = {};
}
