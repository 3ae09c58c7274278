#pragma once

#include "game/attacks/ProjectileAttack.h"

// Adds a part of the previous attack's damage.
class EchoAttack : public ProjectileAttack {
    FIELDS(EchoAttack, ProjectileAttack, prevAttackDmgMod)

public:
    float prevAttackDmgMod = 0.5f;
    int Bonus() const;
    void UpdateBattleParameters() override;
    void ClearBattleParameters() override;
};

class PoisonAttack : public ProjectileAttack {
    FIELDS(PoisonAttack, ProjectileAttack, PoisonIntensity)

public:
    int PoisonIntensity = 5;
    std::vector<StatusEffect> GetStatusEffects(int critCount) override;
    void SetParameters() override;
};

class BlindAttack : public ProjectileAttack {
    FIELDS(BlindAttack, ProjectileAttack, BlindIntensity)

public:
    int BlindIntensity = 1;
    std::vector<StatusEffect> GetStatusEffects(int critCount) override;
    void SetParameters() override;
};

class ThornAttack : public ProjectileAttack {
    FIELDS(ThornAttack, ProjectileAttack, ThornIntensity)

public:
    int ThornIntensity = 1;
    std::vector<StatusEffect> GetStatusEffects(int critCount) override;
    void SetParameters() override;
};

// Gives the player a status for the pegs hit.
class ApplyStatusEffectPerPegOnSelf : public ProjectileAttack {
    FIELDS(ApplyStatusEffectPerPegOnSelf, ProjectileAttack, effectToApply, pegCountPerStack, shouldAlsoShoot)

public:
    StatusEffectType effectToApply = StatusEffectType::None;
    int pegCountPerStack = 8;
    bool shouldAlsoShoot = false;
    void Fire(Ref<AttackManager> attackManager, const AttackData& shot) override;
    void SetParameters() override;
};
