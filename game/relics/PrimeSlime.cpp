#include "game/relics/PrimeSlime.h"

#include "engine/core/Random.h"
#include "game/pegboard/Peg.h"

Peg::SlimeType GetRandomPrimeSlimeType() {
    using Slime = Peg::SlimeType;
    constexpr std::array slimes = {Slime::LightningSlime, Slime::BouncySlime,          Slime::DoubleDamageSlime,
                                   Slime::PoisonSlime,    Slime::DamageReductionSlime, Slime::HealSlime};
    return Random.Pick(slimes);
}
