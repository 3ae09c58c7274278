#pragma once

#include "engine/Engine.h"

// Conditions of the player and of enemies. Statistics are stored by these numbers.
ENUM(StatusEffectType, None = 0, Thorned = 1, Stunned = 2, Blind = 3, Confusion = 4, Slimed = 5, Webbed = 6,
     Reflect = 7, Strength = 8, Finesse = 9, Balance = 10, Dexterity = 11, Ballwark = 12, Rigged = 13, ShieldPegs = 14,
     Poison = 15, FlamePegs = 20, Ballusion = 30, Intangiball = 31, Exploitaball = 32, Transpherency = 33,
     Lifelink = 34, Multiattack = 35)

// Who caused it, as some relics only strengthen what the player does.
ENUM(StatusEffectSource, PLAYER = 0, ENEMY = 1)

// A condition and how many stacks of it there are. A plain value: players and enemies keep their own copies.
class StatusEffect {
public:
    RECORD(EffectType, Intensity)
    static constexpr int MAX_INTENSITY = 999;

    StatusEffectType EffectType = StatusEffectType::None;
    int Intensity = 0;

    StatusEffect() = default;
    StatusEffect(StatusEffectType type, int intensity); // up to what the kind allows
    bool operator==(const StatusEffect&) const = default;

    static int GetMaxIntensityForEffect(StatusEffectType type);
    static bool IsStatusEffectBuff(StatusEffectType type);
    static bool IsStatusEffectDebuff(StatusEffectType type);
    static bool IsStatusEffectPerishable(StatusEffectType type); // runs down over the turns
    static bool IsStatusEffectEphemeral(StatusEffectType type);  // is spent on the board at once

    // Equal when they are of one kind, however strong.
    struct EffectTypeComparer {
        bool operator()(const StatusEffect& a, const StatusEffect& b) const { return a.EffectType == b.EffectType; }
        size_t operator()(const StatusEffect& effect) const { return size_t(effect.EffectType); }
    };
};
