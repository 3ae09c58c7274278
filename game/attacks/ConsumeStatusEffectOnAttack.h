#pragma once

#include "game/attacks/PostAttackOperation.h"
#include "game/battle/StatusEffect.h"

class ConsumeStatusEffectOnAttack : public Component, public PostAttackOperation {
    FIELDS(ConsumeStatusEffectOnAttack, Component, effect)

public:
    using StatusEffectConsumed = Event<StatusEffectType>;
    static inline StatusEffectConsumed OnStatusEffectConsumed;

    StatusEffectType effect = StatusEffectType::None;
    void HandleAttackFinished(Ref<PlayerStatusEffectController> statusController) override;
};
