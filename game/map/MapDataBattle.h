#pragma once

#include "engine/view/SpriteValue.h"
#include "game/map/MapData.h"
#include "game/profile/BossKinds.h"
#include "game/relics/RelicRarity.h"

class PegLayout;
class SpawnData;

struct WaveData {
    RECORD(turnNumber, spawnData)
    int turnNumber = 0; // when it arrives
    Ref<SpawnData> spawnData;
};

// The waves of one row of the enemies' lane.
struct WaveGroup {
    RECORD(waveType, waveData, spawnPoint)
    NESTED_ENUM(WaveType, GROUND = 0, STATIONARY = 1, FLYING = 2)
    WaveType waveType = WaveType::GROUND;
    std::vector<WaveData> waveData;
    Ref<Object> spawnPoint;
};

// There when the battle begins.
struct StarterSpawn {
    RECORD(spawnerType, spawnData, slot)
    WaveGroup::WaveType spawnerType = WaveGroup::WaveType::GROUND;
    Ref<SpawnData> spawnData;
    int slot = 0;
};

// The extra enemies of the highest difficulties. -1 leaves a limit to the act.
struct C19BattleData {
    RECORD(canAddEnemiesFromOutsideBattle, maxExtraEnemies, maxDifficulty)
    bool canAddEnemiesFromOutsideBattle = true;
    int maxExtraEnemies = -1;
    int maxDifficulty = -1;
};

class MapDataBattle : public MapData {
    FIELDS(MapDataBattle, MapData, grantedRelicRarity, availableGoldModifier, grantChallenge, mapIconOverride,
           pegLayout, waveGroups, starterSpawns, battleDoodads, NumberOfSlots, bossType, c19BattleData)

public:
    RelicRarity grantedRelicRarity{}; // RARE marks an elite battle, BOSS a boss battle
    int availableGoldModifier = 0;    // coins on the board
    bool grantChallenge = false;
    const Sprite* mapIconOverride = nullptr;
    Ref<PegLayout> pegLayout;
    std::vector<WaveGroup> waveGroups;
    std::vector<StarterSpawn> starterSpawns;
    std::vector<Ref<Object>> battleDoodads;
    int NumberOfSlots = 7;
    BossKinds::BossType bossType{};
    C19BattleData c19BattleData;

    SceneType GetSceneType() const override { return SceneType::BATTLE; }
};
