#pragma once

#include "game/attacks/Attack.h"

class Peg;
class TargetingManager;

// Strikes with every peg that it hits, so that nothing is left for an attack.
class DealsDamageImmediatlyOnPegHit : public Attack {
    FIELDS(DealsDamageImmediatlyOnPegHit, Attack, attackEffectObject, spawnOffset, spawnRandomXMin, spawnRandomXMax,
           spawnRandomYMin, spawnRandomYMax, flipYScaleForEveryOtherAttack)

public:
    using DirectDamageDealt = Event<Vec3, Vec3, Ref<Object>>;
    static inline DirectDamageDealt OnDirectDamageDealt; // where, how large, with which effect

    Ref<Object> attackEffectObject; // template
    Vec3 spawnOffset;
    float spawnRandomXMin = -0.2f, spawnRandomXMax = 0.2f, spawnRandomYMin = -0.8f, spawnRandomYMax = 0.8f;
    bool flipYScaleForEveryOtherAttack = true;

    void Fire(Ref<AttackManager> attackManager, const AttackData& shot) override;
    int64_t GetDamage(const AttackData&, bool) override { return 0; }
    int64_t DealtSoFar(const AttackData& shot) { return Attack::GetDamage(shot, false); }
    void PegHit(Ref<Peg> peg, Ref<PachinkoBall> orb);
    void Created() override;
    void Enabled() override;

private:
    Ref<PachinkoBall> _pachinkoBall;
    Ref<TargetingManager> _targetingManager;
    bool _isYScaleFlipped = false;
};
