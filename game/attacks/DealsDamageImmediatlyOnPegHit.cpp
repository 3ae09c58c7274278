#include "game/attacks/DealsDamageImmediatlyOnPegHit.h"

#include "game/attacks/AttackManager.h"
#include "game/battle/TargetingManager.h"
#include "game/orb/PachinkoBall.h"

REGISTER(DealsDamageImmediatlyOnPegHit);

void DealsDamageImmediatlyOnPegHit::Created() {
    _pachinkoBall = Get<PachinkoBall>();
    _targetingManager = World::Find<TargetingManager>();
}

void DealsDamageImmediatlyOnPegHit::Enabled() {
    if (_pachinkoBall) Listen(_pachinkoBall->OnPachinkoBallPegHit, &DealsDamageImmediatlyOnPegHit::PegHit);
}

void DealsDamageImmediatlyOnPegHit::PegHit(Ref<Peg>, Ref<PachinkoBall> orb) {
    auto target = _targetingManager ? _targetingManager->currentTarget() : nullptr;
    if (!target || !orb || orb->IsDummy) return;
    float x = Random.Range(spawnRandomXMin, spawnRandomXMax);
    float y = Random.Range(spawnRandomYMin, spawnRandomYMax);
    OnDirectDamageDealt(target->GetCenterPosition() + spawnOffset + Vec3(x, y), {1, _isYScaleFlipped ? -1.0f : 1.0f, 1},
                        attackEffectObject);
    if (flipYScaleForEveryOtherAttack) _isYScaleFlipped = !_isYScaleFlipped;
}

void DealsDamageImmediatlyOnPegHit::Fire(Ref<AttackManager> attackManager, const AttackData&) {
    attackManager->AttackAnimationEnded();
}
