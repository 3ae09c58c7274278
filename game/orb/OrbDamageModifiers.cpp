#include "game/orb/OrbDamageModifiers.h"

#include "game/attacks/Attack.h"
#include "game/orb/PachinkoBall.h"
#include "game/pegboard/Peg.h"

REGISTER(SnowballDmgAndSize, UnlimitedUpgrades);

void SnowballDmgAndSize::ResetStaticVariables() {
    allSnowballsCurrentSizeIndex = allSnowballsCurrentBaseDmgIncrease = allSnowballsCurrentCritDmgIncrease = 0;
    currentHitsToNextSize = 0;
    currentHitsForDamageScalingLvl1 = currentHitsForDamageScalingLvl2 = currentHitsForDamageScalingLvl3 = 0;
}

void SnowballDmgAndSize::OnValidate() {
    OrbBehaviour::PublishOn(*object, "SNOWBALL_BASE_DAMAGE_INCREASE", NumberText(baseDamageIncrease));
    OrbBehaviour::PublishOn(*object, "SNOWBALL_CRIT_DAMAGE_INCREASE", NumberText(critDamageIncrease));
    OrbBehaviour::PublishOn(*object, "SNOWBALL_DAMAGE_HITS_NEEDED", NumberText(hitsPerDamageIncrease));
}

void SnowballDmgAndSize::Created() {
    _pachinkoBall = Get<PachinkoBall>();
    UpdateSize();
}

void SnowballDmgAndSize::Enabled() {
    if (_pachinkoBall) Listen(_pachinkoBall->OnPachinkoBallPegHit, &SnowballDmgAndSize::PegHit);
    Listen(OnSnowballSizeIncreased, &SnowballDmgAndSize::OnGlobalSnowballSizeIncrease);
    UpdateSize();
}

void SnowballDmgAndSize::PegHit(Ref<Peg> peg, Ref<PachinkoBall> orb) {
    if (orb != _pachinkoBall || orb->IsDummy || !peg || peg->pegType != Peg::PegType::REGULAR) return;
    if (allSnowballsCurrentSizeIndex < int(hitsToIncreaseToTheNextSize.size()) &&
        ++currentHitsToNextSize >= hitsToIncreaseToTheNextSize[allSnowballsCurrentSizeIndex]) {
        IncreaseSize();
        currentHitsToNextSize = 0;
    }
    int* counters[] = {&currentHitsForDamageScalingLvl1, &currentHitsForDamageScalingLvl2,
                       &currentHitsForDamageScalingLvl3};
    int level = Get<Attack>()->Level;
    if (level < 1 || level > 3 || ++*counters[level - 1] < hitsPerDamageIncrease) return;
    ScaleDamage();
    *counters[level - 1] = 0;
}

void SnowballDmgAndSize::ScaleDamage() {
    allSnowballsCurrentBaseDmgIncrease += baseDamageIncrease;
    allSnowballsCurrentCritDmgIncrease += critDamageIncrease;
}

void SnowballDmgAndSize::IncreaseSize() {
    if (allSnowballsCurrentSizeIndex + 1 >= int(orbSizeSprites.size())) return;
    allSnowballsCurrentSizeIndex++;
    UpdateSize();
    OnSnowballSizeIncreased(pachickoSpriteRenderer);
}

void SnowballDmgAndSize::UpdateSize() {
    int index = allSnowballsCurrentSizeIndex;
    pachickoSpriteRenderer->sprite = orbSizeSprites[index];
    pachinkoCircleCollider->SetRadius(orbColliderRadius[index]);
    float scale = MultiballsGetSmaller::SPRITE_SCALE_FOR_SIZES[std::max(Number(_startingOrbSize) - index, 0)];
    Object& shown = *pachickoSpriteRenderer->object;
    shown.SetLocalScale({scale, scale, shown.LocalScale().z});
}

int SnowballDmgAndSize::GetDamageMod(const Attack&, bool critical) {
    return critical ? allSnowballsCurrentCritDmgIncrease : allSnowballsCurrentBaseDmgIncrease;
}

void UnlimitedUpgrades::OnValidate() {
    OrbBehaviour::PublishOn(*object, "UPG_DMG", NumberText(damageIncrease));
    OrbBehaviour::PublishOn(*object, "UPG_CRIT", NumberText(critIncrease));
}

int UnlimitedUpgrades::GetStaticDamageMod(const Attack&, bool critical) {
    return (critical ? critIncrease : damageIncrease) * timesUpgraded;
}
