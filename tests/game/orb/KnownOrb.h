#pragma once

#include "game/attacks/ProjectileAttackKinds.h"

// The template of one of the game's orbs, with damage and status effects that tests can rely on however the game is
// balanced. Harmless orbs stay harmless.
inline Ref<Object> KnownOrb(std::string_view name, int perPeg = 2, int perPegAfterCrit = 4) {
    auto orb = Content::Template(name);
    auto attack = orb->Get<Attack>();
    if (attack->DamagePerPeg > 0) {
        attack->DamagePerPeg = perPeg;
        attack->CritDamagePerPeg = perPegAfterCrit;
    }
    if (auto poison = orb->Get<PoisonAttack>()) poison->PoisonIntensity = 5;
    if (auto blind = orb->Get<BlindAttack>()) blind->BlindIntensity = 10;
    return orb;
}
