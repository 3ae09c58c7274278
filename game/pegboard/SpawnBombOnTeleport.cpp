#include "game/pegboard/SpawnBombOnTeleport.h"

#include "game/battle/BattleController.h"
#include "game/enemies/TeleportEnemy.h"
#include "game/orb/PredictionManager.h"
#include "game/pegboard/Bomb.h"
#include "game/pegboard/PegManager.h"
#include "game/pegboard/PegMarkers.h"

REGISTER(SpawnBombOnTeleport);

void SpawnBombOnTeleport::Created() { _teleportEnemy = Get<TeleportEnemy>(); }

void SpawnBombOnTeleport::Enabled() {
    Listen(_teleportEnemy->TeleportingBack, &SpawnBombOnTeleport::CheckForBombSpawn);
}

void SpawnBombOnTeleport::Started() { possibleSpawnPositions = World::FindAll<PegSpawnPosition>(); }

void SpawnBombOnTeleport::CheckForBombSpawn(int) {
    auto battle = World::Find<BattleController>();
    auto manager = battle ? battle->pegManager() : nullptr;
    size_t count = possibleSpawnPositions.size();
    if (!manager || count == 0) return;
    auto drawn = size_t(manager->bossMechanicsRandomStatesPerAct.at(0)->GetRandomRangeValue(0, int(count)));
    for (size_t i = 0; i < count; i++) {
        const auto& place = possibleSpawnPositions[(drawn + i) % count];
        if (!place || place->object->GetInChildren<Bomb>()) continue;
        Ref<Bomb> bomb = place->object->GetInChildren<Bomb>(true);
        if (bomb) {
            bomb->object->SetActive(true);
            bomb->CompletelyResetBomb();
        } else {
            bomb = _bombPrefab->Copy(place->object)->Get<Bomb>();
            Peg::OnPegAdded(bomb->object, nullptr); // while it has its size, which the aim line's copy keeps
        }
        bomb->object->SetLocalScale({0, 0, 0});
        Tween::Scale(bomb->object, 1, lerpAnimTime).OnComplete([] {
            PredictionManager::RequestSimulationPegboardUpdate();
        });
        return;
    }
}
