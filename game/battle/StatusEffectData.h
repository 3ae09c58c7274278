#pragma once

#include "engine/view/SpriteValue.h"
#include "game/battle/StatusEffect.h"

// How status effects look and what they are called, and the numbers of their rules.
class StatusEffectData : public Asset {
    FIELDS(StatusEffectData, Asset, StunnedStatusIcon, StunnedLocKey, ReflectStatusIcon, ReflectLocKey, PoisonIcon,
           PoisonLocKey, PlayerPoisonLocKey, ExploitaballIcon, ExploitaballLocKey, TranspherencyIcon,
           TranspherencyLocKey, ConfusionStatusIcon, ConfusionLocKey, BalanceIcon, BalanceLocKey, FinesseIcon,
           FinesseLocKey, DexterityIcon, DexterityLocKey, BallwarkIcon, BallwarkLocKey, StrengthIcon, StrengthLocKey,
           BallusionIcon, BallusionLocKey, IntangiballIcon, IntangiballLocKey, ThornedStatusIcon, ThornedLocKey,
           PlayerThornedLocKey, BlindStatusIcon, BlindLocKey, PlayerBlindLocKey, LifelinkIcon, LifelinkLocKey,
           PlayerLifelinkLocKey, BalltiplierIcon, BalltiplierLocKey)

public:
    static constexpr float BLIND_BASE_MISS_CHANCE = 0, BLIND_ADDITIONAL_PER_STAT = 0.01f;
    static constexpr float POISON_DAMAGE_MULTIPLIER = 10; // on enemies
    static constexpr float BALLUSION_EVASION_PER_STACK = 0.01f;
    static constexpr float BALLUSION_REDUCTION_PERCENTAGE = 0.5f; // lost with a dodge
    static constexpr float EXPLOITABALL_BONUS_DAMAGE_PER_STACK = 0.1f;
    static constexpr const char *NAME_SUFFIX = "_name", *DESC_SUFFIX = "_desc";

    // Keys of texts below "Statuses/". Empty where there is none.
    const Sprite* GetStatusEffectIcon(StatusEffectType type) const;
    std::string GetStatusEffectName(StatusEffectType type) const;
    std::string GetStatusEffectDesc(StatusEffectType type, bool isOnPlayer) const;
    std::string GetStatusEffectDescOnEnemy(StatusEffectType type) const;
    std::string GetStatusEffectDescOnPlayer(StatusEffectType type) const;

    const Sprite *StunnedStatusIcon = nullptr, *ReflectStatusIcon = nullptr, *PoisonIcon = nullptr,
                 *ExploitaballIcon = nullptr, *TranspherencyIcon = nullptr, *ConfusionStatusIcon = nullptr,
                 *BalanceIcon = nullptr, *FinesseIcon = nullptr, *DexterityIcon = nullptr, *BallwarkIcon = nullptr,
                 *StrengthIcon = nullptr, *BallusionIcon = nullptr, *IntangiballIcon = nullptr,
                 *ThornedStatusIcon = nullptr, *BlindStatusIcon = nullptr, *LifelinkIcon = nullptr,
                 *BalltiplierIcon = nullptr;
    std::string StunnedLocKey, ReflectLocKey, PoisonLocKey, PlayerPoisonLocKey, ExploitaballLocKey, TranspherencyLocKey,
        ConfusionLocKey, BalanceLocKey, FinesseLocKey, DexterityLocKey, BallwarkLocKey, StrengthLocKey, BallusionLocKey,
        IntangiballLocKey, ThornedLocKey, PlayerThornedLocKey, BlindLocKey, PlayerBlindLocKey, LifelinkLocKey,
        PlayerLifelinkLocKey, BalltiplierLocKey = "balltiplier";

private:
    struct Row;
    static const Row* Find(StatusEffectType type);
};

// What an enemy is immune to.
class StatusEffectImmunity : public Asset {
    FIELDS(StatusEffectImmunity, Asset, Immunities)

public:
    std::vector<StatusEffectType> Immunities;
};
