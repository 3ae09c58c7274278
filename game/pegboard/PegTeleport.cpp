#include "game/pegboard/PegTeleport.h"

#include "engine/motion/Tween.h"
#include "game/battle/BattleController.h"

REGISTER(PegTeleport);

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
