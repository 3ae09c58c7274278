#include "game/pegboard/PegTeleport.h"

#include "engine/motion/Tween.h"
#include "game/battle/BattleController.h"
#include "game/enemies/TeleportEnemy.h"
#include "game/orb/PredictionManager.h"
#include "game/pegboard/Bomb.h"
#include "game/pegboard/PegManager.h"
#include "game/run/SerializableRandomState.h"

REGISTER(PegTeleport, SpawnBombOnTeleport);

void PegTeleport::Enabled() { Listen(BattleController::OnTurnComplete, &PegTeleport::StartTeleport); }

void PegTeleport::Started() {
    Super::Started();
    _initialPos = object->Position();
    _initialScale = object->LocalScale();
}

void PegTeleport::StartTeleport() {
    if (_isDummy || Random.Value() >= percentMovement) return;
    Vec2 target = _atInitial ? _initialPos + teleportOffset : _initialPos;
    _atInitial = !_atInitial;
    Tween::Scale(object, Vec3(disappearVector), disappearTime).BoundTo(this).OnComplete([this, target] {
        DisappearComplete(target);
    });
}

void PegTeleport::DisappearComplete(Vec2 target) {
    object->SetPosition(target);
    Tween::Scale(object, _initialScale, disappearTime);
}

void SpawnBombOnTeleport::Created() { _teleportEnemy = Get<TeleportEnemy>(); }

void SpawnBombOnTeleport::Enabled() {
    Listen(_teleportEnemy->TeleportingBack, &SpawnBombOnTeleport::CheckForBombSpawn);
}

void SpawnBombOnTeleport::Started() { possibleSpawnPositions = World::FindAll<PegSpawnPosition>(); }

void SpawnBombOnTeleport::CheckForBombSpawn(int) {
    auto battle = World::Find<BattleController>();
    int count = int(possibleSpawnPositions.size());
    if (!battle || count == 0) return;
    int first = battle->pegManager()->bossMechanicsRandomStatesPerAct.at(0)->GetRandomRangeValue(0, count);
    for (int i = 0; i < count; i++) {
        auto place = possibleSpawnPositions[size_t((first + i) % count)]->object;
        if (place->GetInChildren<Bomb>()) continue;
        auto bomb = place->GetInChildren<Bomb>(true);
        if (bomb) {
            bomb->object->SetActive(true);
            bomb->CompletelyResetBomb();
        } else {
            bomb = _bombPrefab->CopyAt(place->Position(), place)->Get<Bomb>();
            Peg::OnPegAdded(bomb->object, nullptr); // as large as it will be, for the aim line's copy
        }
        Tween::Scale(bomb->object, 1, lerpAnimTime).From(Vec3()).OnComplete([] {
            PredictionManager::RequestSimulationPegboardUpdate();
        });
        return;
    }
}
