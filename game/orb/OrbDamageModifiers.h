#pragma once

#include "engine/view/SpriteRenderer.h"
#include "game/attacks/AttackBaseDamageModifier.h"
#include "game/orb/MultiballOrbBehaviours.h"
#include "game/orb/UnlimitedUpgrades.h"

class Attack;
class PachinkoBall;
class Peg;

// All snowballs of a battle grow together, in size and in damage, with the regular pegs that they hit.
class SnowballDmgAndSize : public AttackBaseDamageModifier {
    FIELDS(SnowballDmgAndSize, AttackBaseDamageModifier, hitsToIncreaseToTheNextSize, hitsPerDamageIncrease,
           baseDamageIncrease, critDamageIncrease, pachickoSpriteRenderer, pachinkoCircleCollider, _startingOrbSize,
           orbSizeSprites, orbColliderRadius, orbSpritePositionOffsetsForSizes)

public:
    using SnowballSizeIncreased = Event<Ref<SpriteRenderer>>;
    static inline SnowballSizeIncreased OnSnowballSizeIncreased;
    static inline int allSnowballsCurrentSizeIndex = 0, allSnowballsCurrentBaseDmgIncrease = 0,
                      allSnowballsCurrentCritDmgIncrease = 0, currentHitsToNextSize = 0,
                      currentHitsForDamageScalingLvl1 = 0, currentHitsForDamageScalingLvl2 = 0,
                      currentHitsForDamageScalingLvl3 = 0;
    static void ResetStaticVariables();

    std::vector<int> hitsToIncreaseToTheNextSize{10, 20, 40, 80};
    int hitsPerDamageIncrease = 10, baseDamageIncrease = 1, critDamageIncrease = 2;
    MultiballsGetSmaller::OrbSizes _startingOrbSize = MultiballsGetSmaller::OrbSizes::BIG; // it grows from here
    Ref<SpriteRenderer> pachickoSpriteRenderer;
    Ref<CircleCollider> pachinkoCircleCollider;
    std::vector<const Sprite*> orbSizeSprites;
    std::vector<float> orbColliderRadius;
    std::vector<Vec3> orbSpritePositionOffsetsForSizes;

    int GetDamageMod(const Attack& orb, bool critical) override;
    void PegHit(Ref<Peg> peg, Ref<PachinkoBall> orb);
    void IncreaseSize();
    void ScaleDamage();
    void UpdateSize();
    void OnGlobalSnowballSizeIncrease(Ref<SpriteRenderer>) { UpdateSize(); }

    void OnValidate() override;
    void Created() override;
    void Enabled() override;

private:
    Ref<PachinkoBall> _pachinkoBall;
};
