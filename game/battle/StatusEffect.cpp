#include "game/battle/StatusEffect.h"

#include "game/foundation/ListExtensions.h"

namespace {

bool IsOneOf(StatusEffectType type, std::initializer_list<StatusEffectType> kinds) { return Contains(kinds, type); }

}

using enum StatusEffectType;

StatusEffect::StatusEffect(StatusEffectType type, int intensity)
    : EffectType(type), Intensity(std::min(intensity, GetMaxIntensityForEffect(type))) {}

int StatusEffect::GetMaxIntensityForEffect(StatusEffectType type) {
    if (type == Blind) return 100;
    if (type == Poison || type == Intangiball) return 99000;
    return MAX_INTENSITY;
}

bool StatusEffect::IsStatusEffectBuff(StatusEffectType type) {
    return IsOneOf(type, {Strength, Finesse, Balance, Dexterity, Ballwark, Ballusion, Lifelink});
}

bool StatusEffect::IsStatusEffectDebuff(StatusEffectType type) {
    return IsOneOf(
        type, {Thorned, Stunned, Blind, Confusion, Slimed, Webbed, Poison, FlamePegs, Exploitaball, Transpherency});
}

bool StatusEffect::IsStatusEffectPerishable(StatusEffectType type) {
    return IsOneOf(type, {Thorned, Stunned, Confusion, Poison});
}

bool StatusEffect::IsStatusEffectEphemeral(StatusEffectType type) { return IsOneOf(type, {Slimed, Webbed}); }
