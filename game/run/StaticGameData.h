#pragma once

#include "game/pegboard/PegLayoutLoader.h"
#include "game/run/KobbinSceneLoader.h"

class MapData;
class MapNode;
class Relic;
class RunStats;
class SeededMapNodeData;
enum class Class : int;
enum class RelicRarity : int;

// What one scene hands to the next. Saved games hold the parts of it that the map stores.
struct StaticGameData {
    static inline Ref<MapNode> currentNode;
    static inline int chosenNextNodeIndex = 0;       // among the current node's children
    static inline Ref<MapNode> specificNodeOverride; // goes there next, wherever the orb fell
    static inline Ref<MapData> dataToLoad;           // of the node whose scene comes next
    static inline KobbinSceneLoader::Scene activeMapScene{};
    static inline bool loadNextScene = false; // after this boss the next act follows
    static inline KobbinSceneLoader::Scene battleVictorySceneOverride{};
    static inline RelicRarity relicRarityOverride{};
    static inline int totalFloorCount = 0;
    static inline int mimicsBattled = 0; // in this act
    static inline bool hasReachedBoss = false;
    static inline PegLayoutLoader::Prebuilt preInstancedPegboardData; // the next battle's board, built ahead

    static inline bool seedSet = false;
    static inline std::string currentSeed; // empty: none chosen
    static inline RandomGenerator::State nextMapSeedState{};
    static inline std::shared_ptr<SeededMapNodeData> seededNodeData;

    static inline std::optional<std::vector<Ref<Relic>>> StartingRelics;
    static inline std::optional<std::vector<Ref<Object>>> StartingOrbs;
    static inline Class chosenClass{};
    static inline int StoreNumberOfOrbsRemoved = 0;
    static inline std::shared_ptr<RunStats> CurrentRunStats; // none outside a run

    // The playfield: least and greatest value.
    static constexpr Vec2 battleXBounds{-8, 8};
    static constexpr Vec2 battleYBounds{-9.5f, 5};
    static constexpr Vec2 act4BossPhase2TallerYBounds{-9.5f, 11.25f};

    // As when the program starts, for tests.
    static void Reset();
};
