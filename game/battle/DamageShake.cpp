#include "game/battle/DamageShake.h"

#include "game/battle/ScreenShaker.h"

DamageShake::Shake DamageShake::ShakeFor(float damage, float setting) const {
    float relative = setting * damage / screenShakeIntensityReference;
    return {Lerp(screenShakeDurationMin, screenShakeDurationMax, relative),
            std::min(relative * screenShakeIntensityBase, screenShakeIntensityMax)};
}

Tween DamageShake::Start(const Ref<Object>& camera, float damage) const {
    Shake shake = ShakeFor(damage, ScreenShaker::Setting().value_or(1));
    return Tween::ShakePosition(camera, shake.duration, {shake.strength, shake.strength});
}
