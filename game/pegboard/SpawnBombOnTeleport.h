#pragma once

#include "engine/Engine.h"

class PegSpawnPosition;
class TeleportEnemy;

// Leaves a bomb on the board whenever its enemy has vanished back, at one of the places that the board has for it.
class SpawnBombOnTeleport : public Component {
    FIELDS(SpawnBombOnTeleport, Component, _bombPrefab, lerpAnimTime)

public:
    void CheckForBombSpawn(int);
    void Created() override;
    void Enabled() override;
    void Started() override;

private:
    Ref<Object> _bombPrefab;
    float lerpAnimTime = 0.65f;
    std::vector<Ref<PegSpawnPosition>> possibleSpawnPositions;
    Ref<TeleportEnemy> _teleportEnemy;
};
